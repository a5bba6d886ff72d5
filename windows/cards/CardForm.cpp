/*
 * Fills a card template for one person or unit and derives from it the entries that can be edited.
 * read asks the form filler for the sheet and its sources, matches them with the field definitions
 * and the user's rights, and hands entries and rows to the record. The places are collected in
 * step with the entries, so one index serves both.
 */
#include "cards/CardForm.h"

#include <algorithm>

#include "forms/Catalogue.h"

namespace cards {

using common::Field;

// fill_ is built from category_, which therefore has to stay declared before it.
CardForm::CardForm(ado::Connection& cn, int templateId, const QString& category,
                   const reports::Reading& reading)
    : cn_(cn),
      rights_(reading.rights),
      category_(category.toUpper()),
      fill_(cn, forms::cardOf(cn, templateId), category_, reading) {}

void CardForm::read(const common::PersonKey& key, bool isLocked, CardRecord& record) {
    std::vector<reports::Sheet::Place> places;
    std::vector<CardEntry> entries;
    std::vector<common::RowKey> rows;
    QMap<std::pair<QString, int>, int> numbers;  // of the rows, by set and ID
    fill_.read({key});
    const std::optional<reports::Sheet> filled = fill_.registration(key);
    for (const reports::FormFill::Source& source : fill_.sources()) {
        QVector<Field>& fields = fields_[source.set];
        // The definitions are read once per set and then kept, so a later change of them isn't
        // seen by this form.
        if (fields.isEmpty()) fields = common::readFields(cn_, {source.set, category_}, rights_);
        const auto field = std::ranges::find(fields, source.field, &Field::name);
        // A source without a known field gets no entry, and no place either, which keeps the two
        // lists in step.
        if (field == fields.end()) continue;
        // Cells with the same set and ID share one row: two cells of row 7 and one of row 8 in a
        // set give the row numbers 0, 0 and 1.
        auto row = numbers.constFind({source.set, source.id});
        if (row == numbers.constEnd()) {
            row = numbers.insert({source.set, source.id}, int(rows.size()));
            rows.push_back({key, source.id});
        }
        CardEntry entry{.field = *field, .row = *row, .line = source.record + 1};
        entry.stored = entry.value = source.value;
        // An ID of 0 stands for a row that isn't stored yet, where the right to add to the set
        // counts along with the right to change the field.
        const bool mayAdd = rights_.T_Priv3.has(source.set) && rights_.changesField(source.set, field->name);
        entry.field.editable =
            !isLocked && !isOnlyShown(*field) && (source.id != 0 ? field->editable : mayAdd);
        entries.push_back(entry);
        places.push_back(source.cell);
    }
    // Nothing changes when something couldn't be read.
    sheet_ = filled ? *filled : fill_.empty();
    isFilled_ = filled.has_value();
    places_ = std::move(places);
    record.setEntries(std::move(entries));
    record.setRows(std::move(rows));
}

}  // namespace cards
