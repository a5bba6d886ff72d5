#pragma once

#include "common/Records.h"

namespace newcomers {

// The main record of the one person who is taken in.
class MainRecord {
  public:
    MainRecord(ado::Connection& cn, const common::SetTable& table, const common::PersonKey& person)
        : cn_(cn), table_(table), person_(person) {}
    common::Values read() const;  // all but its keys
    QString text(const QString& field) const;
    void write(const common::Values& values);
    // "C0101=null", "A0141>='2005-07-01'"
    void change(const QString& values, const QString& where = {}, const QVariantList& parameters = {});
    const common::SetTable& table() const { return table_; }

  private:
    ado::Connection& cn_;
    const common::SetTable table_;
    const common::PersonKey person_;
};

// What a step made of a record. It can be taken back and put in force again; values that somebody typed
// meanwhile stay.
struct RecordChange {
    common::Values before, after;
    void takeBack(MainRecord& record) const { replace(record, after, before); }
    void redo(MainRecord& record) const { replace(record, before, after); }

  private:
    static void replace(MainRecord& record, const common::Values& present, const common::Values& wanted);
};

}  // namespace newcomers
