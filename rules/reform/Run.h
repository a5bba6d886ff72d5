#pragma once

#include <memory>

#include "ado/Replaced.h"
#include "common/PersonKeys.h"
#include "reform/Reform.h"
#include "reform/Remarks.h"
#include "standards/Standards.h"

namespace reform {

// The persons that a run would take, as a query of joined keys.
QString keyQuery(const Request& request, const QString& whom);

// What the steps of a run work with. All they do concerns the persons of the run only.
class Run {
  public:
    Run(ado::Connection& cn, const Request& request, const QString& whom);

    ado::Connection& cn() const { return cn_; }
    const Request& request() const { return request_; }
    const Options& options() const { return request_.options; }
    const common::SetTable& main() const { return main_; }
    common::SetTable set(const char* id) const { return {id, main_.category()}; }
    standards::Standards& standards();

    // The main records are copies, of the persons of the run alone. In other sets they are found by this
    // condition, and in a table (column B0110A0100).
    QString persons() const { return persons_; }
    const QString& personTable() const { return keys_.table(); }
    bool isEmpty() const { return keys_.isEmpty(); }

    // "C0108=null", "C0108<=0": in the main records.
    void change(const QString& values, const QString& where = {}) { change(main_, values, where); }
    void change(const common::SetTable& table, const QString& values, const QString& where = {},
                const QVariantList& parameters = {});
    // Computes a name by the standards of the database: a field, a reform table or a set.
    void compute(const QString& name);

    // Person by person, but read and written at once: what is read, of whom, the values to write ("E0106=?,
    // E0104=?"), and what each person gets. An empty list lets him be; an exception leaves him out
    // with its text as the reason, as a code that is no number does.
    using Judge = std::function<QVariantList(const ado::Row& person)>;
    void judge(const QString& read, const QString& where, const QString& written, const Judge& each);

    // They keep what they had when the run began. Only before other sets than the main one are written.
    void leaveOut(const QString& where, const QString& reason);

    // The main records as they were when the run began.
    QString former() const { return cn_.DefaultDatabase() + ".." + main_.name(); }

    // Before a step, and inside a long one. Here the run may be stopped.
    void tell(const QString& caption, int done, int steps);
    void pause();
    bool isStopped() const { return isStopped_; }
    // Writes the main records. Those who are left out keep theirs.
    Outcome finish();

  private:
    ado::Connection& cn_;
    const Request& request_;
    common::SetTable main_;
    common::PersonKeys keys_;
    QString persons_;
    // The steps change the main records again and again, so they work on copies, which have no other readers.
    const common::WorkTable records_;
    std::optional<ado::Replaced> inPlace_;
    std::shared_ptr<standards::Standards> standards_;
    QVector<LeftOut> leftOut_;
    QString caption_;
    int done_ = 0, steps_ = 0;
    bool isStopped_ = false;
};

// A remark joins those that a record has.
QString remark(const QString& text);  // "G0127=…"
QString withRemark(const ado::Row& person, const QString& text);
// Only what the officer wrote stays.
void dropRemarks(Run& run, const QString& where = {});

}  // namespace reform
