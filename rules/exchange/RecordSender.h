#pragma once

#include <memory>
#include <vector>

#include "common/Categories.h"
#include "common/FieldModel.h"
#include "exchange/RecordPackage.h"

namespace exchange {

// What an officer chose to send.
struct SendChoice {
    SetFields fields;
    QString persons;  // key query; empty: everybody of the category
    bool currentOnly = true;
    bool withMedia = false;
};

// Packs records of persons or units, and never more of them than its viewer may see.
class RecordSender {
  public:
    explicit RecordSender(const common::Viewer& viewer) : viewer_(viewer) {}

    struct Set : common::NamedSet {
        QVector<common::Field> fields;
    };
    const std::vector<Set>& sets();  // of the category, in the order of the dictionary
    int count(const QString& persons) const;
    std::unique_ptr<RecordPackage> pack(const SendChoice& choice);

  private:
    QString allowed(const QString& persons) const;  // key query
    common::Viewer viewer_;
    std::vector<Set> sets_;
};

}  // namespace exchange
