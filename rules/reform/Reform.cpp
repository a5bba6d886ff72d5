/*
 * Carries out a reform: picks the description of the category, gathers its persons, checks that
 * the standards are there and works through the steps inside one transaction. The queries for
 * waiting persons use the same condition of the kind as a run does. The commit comes only after
 * the steps and the closing work; an exception on the way leaves before it is reached.
 */
#include "reform/Reform.h"

#include "ado/Turn.h"
#include "common/Categories.h"
#include "common/SavedOrders.h"
#include "common/Tables.h"
#include "files/Log.h"
#include "reform/Procedures.h"
#include "reform/StaffReform.h"

namespace reform {

namespace {

// Collects everything missing before it throws, so that the log names it all while the user sees
// one general message. hasTable is asked first, since a query of a table that doesn't exist would
// fail.
void requireAmounts(Run& run, const StaffReform& kind) {
    QStringList missing;
    for (const char* table : kind.tables)
        if (!common::hasTable(run.cn(), table) ||
            !run.cn().value("select top 1 1 from " + QString(table)).isValid())
            missing << table;
    for (const standards::Standard* standard : kind.standards)
        if (run.standards()[*standard].isEmpty()) missing << standard->table;
    if (missing.isEmpty()) return;
    files::log("no standards: " + missing.join(", "));
    throw std::runtime_error("还没有装入这类人员的工资标准，不能套改。请与系统管理员联系。");
}

QString whom(const Request& request, const StaffReform& kind) {
    return request.options.newcomer ? "" : kind.whom;
}

[[noreturn]] void fail(const QString& step, const char* reason) {
    throw std::runtime_error("出现错误：" + std::string(reason) + "\n步骤：" + step.toStdString() +
                             "\n所有人员的数据都没有改变。");
}

// Steps that the options don't call for are dropped first, so the progress counts only those that
// apply. An empty caption keeps the former one, which is then also the step named in an error.
void perform(Run& run, const StaffReform& kind) {
    std::vector<const Step*> steps;
    for (const Step& step : kind.steps)
        if (!step.when || step.when(run.options())) steps.push_back(&step);
    QString caption = kind.opening;
    int done = 0;
    for (const Step* const& step : steps) {
        if (*step->caption) caption = step->caption;
        run.tell(caption, done++, int(steps.size()));
        const auto part = ado::Turn::Part::of(steps, step);
        try {
            step->work(run);
        } catch (const std::exception& error) {
            // A stop passes through unchanged, without the text that fail puts around errors, so
            // the caller can tell the two apart.
            if (run.isStopped()) throw;
            fail(caption, error.what());
        }
        // Nobody is left to work on, but the caller still goes on to finish and commit.
        if (run.isEmpty()) return;
    }
    run.tell(caption, done, done);
}

}  // namespace

const StaffReform& reformOf(ado::Connection& cn, const QString& category) {
    for (const StaffReform* kind :
         {&civilServants(), &earlyRetired(), &organWorkers(), &institutionStaff(), &retired()})
        if (category == kind->category) return *kind;
    throw std::runtime_error(("“" + common::categoryName(cn, category) + "”不能套改。").toStdString());
}

QString waitingPersons(ado::Connection& cn, const Request& request) {
    return keyQuery(request, whom(request, reformOf(cn, request.category)));
}

QMap<QString, int> waiting(ado::Connection& cn, const Request& request) {
    QMap<QString, int> out;
    for (const ado::Row unit :
         cn.Execute("select B0110,count(*) from A001" + request.category + " where B0110+A0100 in (" +
                    waitingPersons(cn, request) + ") group by B0110"))
        out.insert(unit.text(0), int(unit.integer(1)));
    return out;
}

QStringList savedBusinesses(ado::Connection& cn, const Request& request) {
    const StaffReform& kind = reformOf(cn, request.category);
    if (!request.options.settles || QString(kind.whom) != whoWaits) return {};  // the retired keep theirs
    return common::savedOrders(
        cn, request.category,
        "isnull(M5504,'')<>'2' and B0110+A0100 in (" + keyQuery(request, whom(request, kind)) + ")");
}

Outcome run(ado::Connection& cn, const Request& request) {
    return run(cn, request, reformOf(cn, request.category));
}

Outcome run(ado::Connection& cn, const Request& request, const StaffReform& kind) {
    registerProcedures();
    ado::Transaction all(cn, request.category);
    Run run(cn, request, whom(request, kind));
    // Comes before the check of the standards, so an empty selection gives an empty outcome even
    // where tables are missing.
    if (run.isEmpty()) return {};
    requireAmounts(run, kind);
    {
        // The braces end this part before the next one begins at 0.9.
        const ado::Turn::Part steps(0.05, 0.9);
        perform(run, kind);
    }
    const Outcome outcome = ado::asPart(0.9, 0.95, [&] { return run.finish(); });
    ado::asPart(0.95, 1, [&] { all.commit(); });
    return outcome;
}

}  // namespace reform
