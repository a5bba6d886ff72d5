#pragma once

#include "cards/CardRecord.h"
#include "cards/CardSettings.h"

namespace cards {

// What a save has done, so that it can be taken back.
struct CardAct {
    QVector<common::Change> changes = {};      // of an edited record
    std::optional<common::RowKey> added = {};  // a new one
    QString set = {};                          // that it belongs to
    common::RowKey former = {};                // the row that was current before it
};

// Checks a card and writes it: the record, the number of a new person and the marks of the rows that it
// supersedes in one transaction.
class CardStore {
  public:
    explicit CardStore(CardSettings& settings) : settings_(settings) {}

    // Rights, mandatory fields and what is wrong in the boxes. What is still to fill stops no draft.
    std::optional<Refusal> refusal(CardRecord& record, bool isDraft = false) const;
    // Every value of the card, also those that nobody has touched.
    static std::optional<Refusal> Check(const CardRecord& record, const common::FieldValues& texts);

    // Notes what the rows of sub-sets say now: a save finds out whether they still are the same ones.
    void see(CardRecord& record) const;
    // A new person's keys go into the settings. Throws common::Outdated when somebody else changed the same
    // field or deleted the record meanwhile.
    CardAct save(const CardRecord& record);
    // One of the rows on a card; what isn't stored yet becomes the person's last row.
    CardAct saveRow(const CardRecord& record, int row);
    void takeBack(const CardAct& act);

  private:
    std::optional<Refusal> missing(const CardRecord& record) const;
    common::SetTable table(const QString& set) const { return {set, settings_.TypeID}; }
    CardAct addPerson(const CardRecord& record);
    CardAct addRow(const QString& set, const common::PersonKey& whose, const common::Values& values);
    int addForAll(const CardRecord& record);
    void report(const CardAct& act) const;

    CardSettings& settings_;
};

}  // namespace cards
