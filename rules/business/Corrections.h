#pragma once

#include "business/BusinessSettings.h"
#include "business/Remark.h"
#include "common/PersonKeys.h"

namespace business {

// What somebody typed into the rows of a business, where its standards and formulas would write something
// else. It stays, and what depends on it follows, until somebody agrees to lose it.
class Corrections {
  public:
    // mark: of the business's rows.
    Corrections(ado::Connection& cn, const BusinessSettings& settings, const QString& mark);

    // Looks for new ones since the last settle. Answers those among the persons whose rows have changed in
    // whatever way.
    common::PersonKeys collect(const common::PersonKeys& among);
    // Those among them whose rows have changed beside the order and its wage.
    common::PersonKeys entered(const common::PersonKeys& among) const;
    // Rows that were saved earlier: what differs from the standards was typed.
    void findSaved(const common::PersonKeys& persons);
    void settle(const common::PersonKeys& persons);   // the rows as they are now
    void restore(const common::PersonKeys& persons);  // typed values as they were at the last settle
    void forget(const common::PersonKeys& persons);
    void empty();  // nobody is at work any more

    // What comes of a slip, among the persons of a query: a start in another month than the calculated one, a
    // grade that the post of a civil servant doesn't have, a rise that lowers the wage, and one that more
    // than doubles it.
    std::vector<Remark> otherStarts(const QString& persons) const;
    std::vector<Remark> strangeGrades(const QString& persons) const;
    std::vector<Remark> losses(const QString& persons) const;
    std::vector<Remark> leaps(const QString& persons) const;

    QString table() const { return fields_; }  // for StandardRunner
    QString persons() const { return "select B0110A0100 from " + fields_; }

  private:
    QString both(const QString& set) const;
    QString changedIn(const QString& set, const common::PersonKeys& among) const;
    std::vector<Remark> remarks(const QString& text, const QString& beside, const QString& persons) const;
    static QString known(const common::PersonKeys& persons);
    ado::Connection& cn_;
    const BusinessSettings& settings_;
    const QString mark_;
    const common::WorkTable fields_;  // B0110A0100, Field such as "A058.E5804"
    std::vector<common::WorkTable> tables_;
    QMap<QString, QString> known_;  // tables with the rows of the last settle, by set
};

}  // namespace business
