#pragma once

#include "cards/CardRecord.h"
#include "cards/CardSettings.h"

namespace cards {

// The fields of a card by set, rights and view, with the unit and, in sub-sets of persons, the name in front.
std::vector<CardEntry> cardEntries(const CardSettings& settings, const clsViewParameters& view);

// The rows that a card shows one after the other: one of a main set, those of the person in a sub-set.
class CardRows {
  public:
    void open(const CardSettings& settings, const std::vector<CardEntry>& entries);
    void close();
    const QString& SelectField() const { return statement_; }  // the query as a text of its own

    int count() const { return rows_.RecordCount(); }
    int place() const { return place_; }  // from 0
    void goTo(int place) { place_ = place; }
    void goToId(int id);  // to the current one when it isn't there
    int id() const { return place_ < count() ? int(rows_.at(place_).integer("ID")) : 0; }
    QVariant value(int entry) const { return place_ < count() ? rows_.at(place_).value(entry) : QVariant(); }
    void fill(CardRecord& record) const;  // nothing, when there is no row

  private:
    QString statement_;
    ado::Recordset rows_;
    common::PersonKey person_;
    int place_ = 0;
};

}  // namespace cards
