/*
 * Fills a report on the screen with a form's data, or prints the forms of many persons or groups
 * as one job. On the screen, fill() gets a FormFill from prepared(), lets a lambda make a Sheet
 * from it and hands that to the report. Printing goes through print(), which runs the work behind
 * a progress dialog and turns start::Stopped into False; other exceptions go on to PrintGroups or
 * PrintForms, which answer False. Both ways share the connection and the reading settings, so Init
 * must come first.
 */
#include "reports/FormPrinter.h"

#include "common/PersonKeys.h"
#include "common/Refuse.h"
#include "common/Tables.h"
#include "desktop/Messages.h"
#include "forms/Catalogue.h"
#include "reports/VqxReport.h"
#include "start/dlgProgress.h"

namespace reports {

namespace {

constexpr int chunk = 100;  // persons that are read at once

// One wording for a missing record and a forbidden one, so that the message doesn't tell which it
// was.
constexpr const char* unseen = "没有这条记录，或者您没有查看它的权限。";

// As one job, beside the window. A run that stops prints nothing.
bool print(start::PrintJob& job, const FormPrinter::Progress& progress, QWidget* parent,
           const std::function<void(const FormPrinter::Progress&)>& work) {
    start::dlgProgress dialog("正在打印...", parent);
    // The work needn't look at the answer of tell: a stop comes as an exception, which passes
    // through the work, the job and the dialog to the catch below.
    const auto tell = [&](int done, int count) {
        if (progress && !progress(done, count)) throw start::Stopped();
        dialog.advance(done, count);
        return true;
    };
    try {
        dialog.run([&] { job.print([&] { work(tell); }); });
        return true;
    } catch (const start::Stopped&) {
        desktop::MsgBox(parent, "已停止，整批都没有打印。", {});
        return false;
    }
}

}  // namespace

void FormPrinter::Init(ado::Connection& cn, const common::Rights& rights) {
    // Only the address is kept, so the connection must outlive this printer.
    cn_ = &cn;
    reading_.rights = rights;
}

std::unique_ptr<FormFill> FormPrinter::prepared(int code, const QString& category) const {
    const forms::Form form = forms::formOf(*cn_, code);
    if (!form.categories.contains(category, Qt::CaseInsensitive))
        common::refuse("“" + form.name + "”不适用于类别" + category + "。");
    return std::make_unique<FormFill>(*cn_, form, category, reading_);
}

bool FormPrinter::PrepareReport(VqxReport& report, int code) {
    return report.OpenReport(code);
}

bool FormPrinter::fill(VqxReport& report, int code, const QString& category,
                       const std::function<Sheet(FormFill&)>& make) {
    const bool isFilled = desktop::attempt(&report, {}, [&] {
        // The FormFill is a temporary that lives only while make runs, so the Sheet has to stand
        // by itself. When make throws, setSheet isn't reached.
        report.setSheet(
            start::withProgress("正在生成表格...", &report, [&] { return make(*prepared(code, category)); }));
    });
    if (!isFilled) PrepareReport(report, code);  // the former one told of others
    return isFilled;
}

bool FormPrinter::FillRegistrationForm(int code, const QString& category, VqxReport& report,
                                       const QString& unit, const QString& person) {
    return fill(report, code, category, [&](FormFill& form) {
        // Category "A001" without a person gives the empty form of the unit. With "C001" the key
        // keeps its empty person code and stands for the unit itself.
        if (person.isEmpty() && category.startsWith('A', Qt::CaseInsensitive)) return form.empty(unit);
        form.read({{unit, person}});
        std::optional<Sheet> sheet = form.registration({unit, person});
        if (!sheet) common::refuse(unseen);
        return std::move(*sheet);
    });
}

bool FormPrinter::FillRoster(int code, const QString& category, VqxReport& report, const QString& unit,
                             const QString& condition, const QString& department) {
    return fill(report, code, category, [&](FormFill& form) {
        return form.table({unit, department, condition});
    });
}

bool FormPrinter::FillSummaryTable(VqxReport& report, int code, const QString& categories,
                                   const QString& date, const QString& unit, const QString& condition,
                                   const QString& department) {
    // Only the first category goes on to prepared(): "A001,C001" gives "A001".
    return fill(report, code, categories.section(',', 0, 0).trimmed(), [&](FormFill& form) {
        return form.table({unit, department, condition}, QDate::fromString(date, Qt::ISODate));
    });
}

bool FormPrinter::PrintRosterGrouped(const Groups& groups, int code, const QString& category,
                                     VqxReport& report) {
    start::PrintJob job = printJobFor(report.sheet());
    return job.ask(&report) && PrintGroups(groups, code, category, job, {}, &report);
}

// Groups without persons whom the user may see have no roster.
bool FormPrinter::PrintGroups(const Groups& groups, int code, const QString& category, start::PrintJob& job,
                              const Progress& progress, QWidget* parent) {
    bool isPrinted = false;
    desktop::attempt(parent, {}, [&] {
        isPrinted = print(job, progress, parent, [&](const Progress& tell) {
            const std::unique_ptr<FormFill> form = prepared(code, category);
            // Grouping 1 puts a constant in place of the department, so distinct leaves one row
            // for each unit. Otherwise null and '' fall into one group of their unit. The where
            // clause below needs the same expression, since a null department would equal nothing
            // there.
            const QString table = common::SetTable("A001", category).name(),
                          department = groups.grouping == 1 ? "''" : "isnull(E0122,'')";
            const common::PersonKeys persons(
                *cn_, groups.persons.isEmpty() ? "select B0110+A0100 from " + table : groups.persons);
            const ado::Recordset places =
                cn_->Execute("select distinct B0110," + department + " from " + table + " where " +
                             persons.condition() + " order by 1,2");
            for (int i = 0; i < places.RecordCount(); ++i) {
                const QString place = places.at(i).text(0), part = places.at(i).text(1);
                const QString these = "select B0110+A0100 from " + table +
                                      " where B0110=" + common::quoted(place) + " and " + department + "=" +
                                      common::quoted(part) + " and " + persons.condition();
                // count() is asked after table(), as it tells of the sheet just made. Progress
                // counts skipped sheets too: of 12 places with 2 empty ones, the last call is
                // still 12 of 12.
                Sheet sheet = form->table({place, part, these});
                if (groups.complete) groups.complete(sheet);
                if (form->count() > 0) reports::print(job, sheet);
                tell(i + 1, places.RecordCount());
            }
        });
    });
    return isPrinted;
}

QString FormPrinter::nameOf(const QString& category, const common::PersonKey& key) const {
    const common::SetTable main = common::SetTable::mainOf(category);
    if (key.person.isEmpty()) return common::CodeBook(*cn_).description("UN", key.unit);
    // The name is searched under the user's rights. If that yields no name, the message falls back
    // to the last ten characters of the person code.
    const QString seen = reading_.rights.clause(main);
    const QString name = cn_->value("select A0101 from " + main.name() + " where B0110+A0100=?" +
                                        (seen.isEmpty() ? QString() : " and " + seen),
                                    {key.joined()})
                             .toString();
    return name.isEmpty() ? "人员编码" + key.person.right(10) : name;
}

bool FormPrinter::PrintForms(int code, const QString& category, const std::vector<common::PersonKey>& keys,
                             start::PrintJob& job, const Progress& progress, QWidget* parent) {
    const int count = int(keys.size());
    // Declared outside the try so that the catch knows at which key the run broke off. After the
    // last form it equals count, and a failure from then on names nobody.
    int done = 0;
    try {
        return print(job, progress, parent, [&](const Progress& tell) {
            const std::unique_ptr<FormFill> form = prepared(code, category);
            for (; done < count; ++done) {
                // With 250 keys the reads take 0 to 99, 100 to 199 and 200 to 249, each just
                // before the first form that needs it.
                if (done % chunk == 0)
                    form->read({keys.begin() + done, keys.begin() + std::min(count, done + chunk)});
                const std::optional<Sheet> sheet = form->registration(keys[size_t(done)]);
                if (!sheet) common::refuse(unseen);
                reports::print(job, *sheet);
                tell(done + 1, count);
            }
        });
    } catch (const std::exception& error) {
        const QString whose =
            done < count ? nameOf(category, keys[size_t(done)]) + "的表不能打印，" : QString();
        desktop::MsgBox(parent, whose + "整批都没有打印。\n" + desktop::wordsOf(error), {},
                        desktop::Icon::Critical);
        return false;
    }
}

}  // namespace reports
