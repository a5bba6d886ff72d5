/*
 * Works out which fields a card has and reads the rows that fill them. The entries of cardEntries
 * go to open, which selects one column for each in the same order; fill then hands column i to
 * entry i, so the record must hold the same entries as were given to open. All reading is done in
 * open, and moving between rows only changes place_.
 */
#include "cards/CardRows.h"

#include <algorithm>

namespace cards {

using common::Field;

namespace {

// The rights say whether a set may be changed; in a new row those to add count.
QVector<Field> fieldsOf(const CardSettings& settings) {
    const bool isNew = settings.InputType == Batch || settings.InputType == Adding;
    const common::Granted& sets = isNew ? settings.rights.T_Priv3 : settings.rights.T_Priv2;
    QVector<Field> out;
    for (Field& field : common::readFields(*settings.Cn, settings.table(), settings.rights)) {
        if (field.isHidden || common::listHas(settings.ReadFieldsFilter, field.name)) continue;
        // A field that fails here stays on the card but is locked, unlike those skipped above.
        field.editable = settings.InputType != Viewing && sets.has(field.set) &&
                         settings.rights.changesField(field.set, field.name) &&
                         !common::listHas(settings.UpdateFieldsFilter, field.name) && !isOnlyShown(field);
        out << field;
    }
    return out;
}

}  // namespace

std::vector<CardEntry> cardEntries(const CardSettings& settings, const clsViewParameters& view) {
    // The names of set and type become part of the query's text, so they are checked before
    // anything is read. An empty list makes open read nothing.
    if (!common::isId(settings.SetID.toUpper()) || !common::isId(settings.TypeID.toUpper()) ||
        !settings.rights.T_Priv.has(settings.SetID))
        return {};
    QVector<Field> fields = fieldsOf(settings);
    if (fields.isEmpty()) return {};
    if (!view.ItemID.isEmpty() && !view.ItemID.contains(':')) {  // that would be no list of fields
        QVector<Field> shown;
        // The view's order wins over that of the set. With fields A0101, A0107, A0141 and a view
        // of A0141, A0101 the card shows A0141, A0101; NeedsAllFields puts A0107 behind them.
        for (const QString& name : view.shownFields())
            for (const Field& field : fields)
                if (field.name == name) shown << field;
        for (const Field& field : fields)
            if (settings.NeedsAllFields && !view.shownFields().contains(field.name)) shown << field;
        fields = shown;
    }

    std::vector<CardEntry> out;
    // These fields get no set, and by that CardRecord::filled leaves them out of a new row.
    const auto lead = [&](const char* name, const QString& caption, const char* codes, bool isEditable) {
        Field field;
        field.name = name;
        field.caption = caption;
        field.codeClass = codes;
        field.editable = isEditable;
        out.push_back({.field = field});
    };
    if (settings.InputType != Batch) {
        const bool isNewPerson = settings.InputType == Adding && settings.isMainSet() &&
                                 settings.rights.T_Priv3.has(settings.SetID);
        lead("B0110", settings.PostCaption.isEmpty() ? "单位" : settings.PostCaption, "UN", isNewPerson);
        if (!settings.isForUnits() && !settings.isMainSet()) lead("A0101", "姓名", "", false);
    }
    // A field may be listed with its set or without, as "A001.A0101" or "A0101".
    const common::Granted required = common::listEntries(settings.ForbidFieldsEmpty);
    for (const Field& field : fields)
        out.push_back({.field = field,
                       .isRequired = required.has(field.set + "." + field.name) || required.has(field.name)});
    return out;
}

// The first column is a bare name: hosts put another one in its place.
void CardRows::open(const CardSettings& settings, const std::vector<CardEntry>& entries) {
    close();
    // Set before the return below, so that fill can name the person even when no row was read.
    person_ = settings.person();
    if (entries.empty() || settings.InputType == Batch) return;
    const common::SetTable table = settings.table(), main = table.main();
    const QString samePerson = table.same(main.name(), table.name());
    QStringList columns;
    for (const CardEntry& entry : entries)
        columns << (entry.field.set.isEmpty() && entry.field.name == "A0101"
                        ? "(select A0101 from " + main.name() + " where " + samePerson + ") A0101"
                        : common::bracketed(entry.field.name));
    columns[0] = entries[0].field.name;

    QString where = table.keyIs();
    QVariantList values = table.valuesOf(person_);
    if (settings.ChildSetID != 0 && !table.isMain()) {
        where += " and ID=?";
        // Values must be added in the order of their placeholders in where.
        values << settings.ChildSetID;
    }
    // The rights are a condition on the main table, so a sub-set asks through the main row of the
    // same person.
    if (const QString allowed = settings.rights.clause(main); !allowed.isEmpty())
        where += table.isMain() ? " and " + allowed
                                : " and exists(select 1 from " + main.name() + " where " + samePerson +
                                      " and " + allowed + ")";
    const QString from = " from " + table.name() + " where " + where + " order by ID";
    statement_ = "select " + columns.join(',') + from;
    for (const QVariant& value : values)
        statement_.replace(statement_.indexOf('?'), 1, common::quoted(value.toString()));
    // ID and Now stand behind the fields, which keeps column numbers equal to entry numbers. A new
    // row reads nothing, but its statement_ is already built.
    if (settings.InputType != Adding)
        rows_ = settings.Cn->Execute("select " + columns.join(',') + ",ID,left(Status,1) Now" + from, values);
    // 0 stands for no stored row, so this ends at the current one.
    goToId(0);
}

void CardRows::close() {
    rows_ = {};
    statement_.clear();
    place_ = 0;
}

void CardRows::goToId(int id) {
    int current = 0;
    // The loop moves place_ itself because id() reads it. With IDs 1, 2, 3 and the third current,
    // 2 gives place 1, while 9 runs to the end and falls back to place 2. Without a current row it
    // falls back to the first.
    for (place_ = 0; place_ < count() && this->id() != id; ++place_)
        if (rows_.at(place_).text("Now") == "1") current = place_;
    if (place_ == count()) place_ = current;
}

void CardRows::fill(CardRecord& record) const {
    // Without a row each value is invalid and the ID is 0, which empties the record and makes its
    // row a new one. Typed and refused texts are lost here; keepTyped can bring them back from a
    // former record.
    for (int i = 0; i < record.count(); ++i) record.setStored(i, value(i));
    record.setRows({{person_, id()}});
}

}  // namespace cards
