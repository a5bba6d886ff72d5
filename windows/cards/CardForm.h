#pragma once

#include "cards/CardRecord.h"
#include "reports/FormFill.h"

namespace cards {

// A card template, filled for one person or unit after the other: the sheet as it's printed, and the record
// of those cells that are one field and nothing else.
class CardForm {
  public:
    CardForm(ado::Connection& cn, int templateId, const QString& category, const reports::Reading& reading);

    // Without the right to see somebody, or without a row, the card is empty. The line behind the rows of a
    // sub-set is a row that isn't stored yet.
    void read(const common::PersonKey& key, bool isLocked, CardRecord& record);
    bool isFilled() const { return isFilled_; }
    const reports::Sheet& sheet() const { return sheet_; }
    const std::vector<reports::Sheet::Place>& places() const { return places_; }  // of the entries

  private:
    ado::Connection& cn_;
    common::Rights rights_;
    QString category_;
    reports::FormFill fill_;
    QHash<QString, QVector<common::Field>> fields_;  // by set
    reports::Sheet sheet_;
    bool isFilled_ = false;
    std::vector<reports::Sheet::Place> places_;
};

}  // namespace cards
