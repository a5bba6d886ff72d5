#pragma once

#include <optional>
#include <vector>

#include "cards/CardChecks.h"
#include "common/Changes.h"
#include "common/Records.h"

namespace cards {

// One field on a card: what is stored, and what the user has made of it. Unit and name in front of the fields
// of the set belong to none.
struct CardEntry {
    common::Field field;
    int row = 0;   // of the record
    int line = 0;  // of a table on the card, from 1; 0 = the field stands alone
    bool isRequired = false;
    QVariant stored = {}, value = {};
    std::optional<QString> wrong = {};  // a refused text, which waits in its box for correction

    QString box() const { return line ? field.name + "." + QString::number(line) : field.name; }
    bool isTyped() const { return wrong || value != stored; }  // and not saved yet
};

// The record on a card. Nothing is written here.
class CardRecord {
  public:
    CardRecord(const common::FieldValues& texts, const clsViewParameters& view)
        : texts_(texts), view_(view) {}

    void setEntries(std::vector<CardEntry> entries);
    const std::vector<CardEntry>& entries() const { return entries_; }
    const CardEntry& operator[](int entry) const { return entries_[size_t(entry)]; }
    int count() const { return int(entries_.size()); }
    int find(const QString& field) const;  // -1: not on the card

    // Where the values stand. Rows of several sets can share a card; one that isn't stored has ID 0.
    void setRows(std::vector<common::RowKey> rows) { rows_ = std::move(rows); }
    const common::RowKey& row(int number = 0) const { return rows_[size_t(number)]; }
    int rowCount() const { return int(rows_.size()); }
    void setRow(int number, const common::RowKey& row) { rows_[size_t(number)] = row; }

    void setStored(int entry, const QVariant& value);  // the database holds this now
    void setValue(int entry, const QVariant& value);   // as if it had been typed
    void refuse(int entry, const QString& typed);      // it waits in its box
    // The database holds another value now than was read; True when the user has changed the same field.
    bool rebase(int entry, const QVariant& stored);
    void keepTyped(const CardRecord& former);  // what wasn't saved of the same record
    void becomeNew();                          // its row is gone, its values are to be saved again
    // Takes over what was typed into a box: a text, or the code of a coded field.
    std::optional<Refusal> enter(int entry, const QString& typed);

    bool isChanged() const;
    // What is still wrong before a save. A value may have become right or wrong by another one, such as a
    // department by its unit.
    std::optional<Refusal> recheck();
    QVector<common::Change> changes(int row = 0) const;
    common::Values filled(int row = 0) const;  // what a new row has

  private:
    const common::FieldValues& texts_;
    const clsViewParameters& view_;
    std::vector<CardEntry> entries_;
    std::vector<common::RowKey> rows_ = std::vector<common::RowKey>(1);
};

}  // namespace cards
