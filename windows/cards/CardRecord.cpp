/*
 * Holds for each field the stored value beside the one the user has made of it, and tells from the
 * difference what is unsaved. Typed text comes in through enter, which either sets a value or
 * leaves the refused text in the entry. Before a save, recheck sends such texts through enter
 * again; changes and filled then hand over the values of one row. Entries refer to their rows by
 * index, so the list of rows must cover each index that an entry uses.
 */
#include "cards/CardRecord.h"

#include <algorithm>

namespace cards {

void CardRecord::setEntries(std::vector<CardEntry> entries) {
    entries_ = std::move(entries);
}

int CardRecord::find(const QString& field) const {
    const auto found = std::ranges::find_if(entries_, [&](const CardEntry& entry) {
        return entry.field.name.compare(field, Qt::CaseInsensitive) == 0;
    });
    return found == entries_.end() ? -1 : int(found - entries_.begin());
}

void CardRecord::setStored(int entry, const QVariant& value) {
    CardEntry& at = entries_[size_t(entry)];
    at.stored = at.value = value;
    at.wrong.reset();
}

void CardRecord::setValue(int entry, const QVariant& value) {
    CardEntry& at = entries_[size_t(entry)];
    at.value = value;
    at.wrong.reset();
}

void CardRecord::refuse(int entry, const QString& typed) {
    // This comes first because setStored clears wrong. A value accepted earlier is dropped for the
    // stored one.
    setStored(entry, QVariant((*this)[entry].stored));
    entries_[size_t(entry)].wrong = typed;
}

bool CardRecord::rebase(int entry, const QVariant& stored) {
    CardEntry& at = entries_[size_t(entry)];
    // Both are read before stored is overwritten. With "a" stored, "b" typed and "c" now in the
    // database, stored becomes "c", value stays "b" and the result is true.
    const bool isTyped = at.isTyped(), isElsewhere = at.stored != stored;
    at.stored = stored;
    if (!isTyped) at.value = stored;
    return isTyped && isElsewhere;
}

void CardRecord::keepTyped(const CardRecord& former) {
    for (const CardEntry& typed : former.entries_) {
        if (!typed.isTyped()) continue;
        const common::RowKey& place = former.row(typed.row);
        const auto find = [&](const auto& isThere) {
            return std::ranges::find_if(entries_, [&](const CardEntry& each) {
                return each.field.name == typed.field.name && each.field.set == typed.field.set &&
                       isThere(each);
            });
        };
        // A stored row is sought by its mark first; a mark of 0 counts as none and leaves the
        // search to the ID below.
        auto same = find([&](const CardEntry& each) {  // a new row stays in its line when it's stored
            return place.id == 0 ? each.line == typed.line
                                 : place.mark != 0 && row(each.row).mark == place.mark;
        });
        if (same == entries_.end() && place.id != 0)
            same = find([&](const CardEntry& each) { return row(each.row).id == place.id; });
        // What was typed is dropped when its field has left the card or may no longer be changed.
        if (same == entries_.end() || !same->field.editable) continue;
        CardEntry& at = *same;
        if (place.id != 0) rows_[size_t(at.row)].mark = place.mark;
        at.stored = typed.stored;  // a save still finds out whether somebody else has changed it
        at.value = typed.value;
        at.wrong = typed.wrong;
    }
}

void CardRecord::becomeNew() {
    // With stored emptied, each value that is filled differs from it and so turns up in changes.
    for (CardEntry& entry : entries_) entry.stored = {};
    for (common::RowKey& row : rows_) row.id = 0;
}

std::optional<Refusal> CardRecord::enter(int entry, const QString& typed) {
    CardEntry& at = entries_[size_t(entry)];
    // A copy, since the unit filled in below serves the check alone and mustn't get into rows_.
    common::RowKey row = this->row(at.row);
    // Emptying such a field in a stored row is no error: the value stays as it was.
    if (typed.trimmed().isEmpty() && row.id != 0 && common::neverEmpty(at.field)) {
        at.wrong.reset();
        return std::nullopt;
    }
    // The unit of a new person stands on the card itself.
    if (row.id == 0 && find("B0110") >= 0) row.person.unit = (*this)[find("B0110")].value.toString();
    common::Change change{row, at.field, {}, {}};
    std::optional<Refusal> refusal = CheckFieldBox(typed, at.field, view_);
    if (!refusal)
        if (const QString reason = common::check(texts_, typed, change); !reason.isEmpty())
            refusal = refusedValue(texts_, at.field, typed, reason);
    if (refusal) {
        // The value isn't touched; only the text is kept, so isTyped holds until it's corrected.
        refusal->entry = entry;
        at.wrong = typed;
        return refusal;
    }
    setValue(entry, change.after);
    return std::nullopt;
}

bool CardRecord::isChanged() const {
    return std::ranges::any_of(entries_, &CardEntry::isTyped);
}

std::optional<Refusal> CardRecord::recheck() {
    for (int i = 0; i < count(); ++i) {
        const CardEntry& entry = (*this)[i];
        const bool isPlace = entry.field.codeClass == "UM" && entry.value.isValid() &&
                             (entry.value != entry.stored || row(entry.row).id == 0);
        if (!entry.wrong && !isPlace) continue;
        // The text is passed as a copy, because enter resets wrong while it still works with
        // typed.
        if (auto refusal = enter(i, entry.wrong ? QString(*entry.wrong) : entry.value.toString()))
            return refusal;
    }
    return std::nullopt;
}

QVector<common::Change> CardRecord::changes(int row) const {
    QVector<common::Change> out;
    // Only values are compared, so a refused text isn't among the changes.
    for (const CardEntry& entry : entries_)
        if (entry.row == row && entry.value != entry.stored)
            out.append({this->row(row), entry.field, entry.stored, entry.value});
    return out;
}

common::Values CardRecord::filled(int row) const {
    common::Values out;
    for (const CardEntry& entry : entries_)
        if (entry.row == row && entry.value.isValid() && !entry.field.set.isEmpty())
            out[entry.field.name] = entry.value;
    return out;
}

}  // namespace cards
