/*
 * Runs a wage reform for one category, from the menu command to the final message. reformWages
 * commits open edits, builds a request, lets agrees narrow it to the persons waiting for the
 * reform and ask the officer, then passes it to perform and the outcome to report, and at last
 * refreshes the views. The request carries its persons as a query text, which personsOf makes from
 * what is on screen and agrees replaces with one over a fixed set of keys.
 */
#include "staff/WageReform.h"

#include "common/Categories.h"
#include "common/PersonKeys.h"
#include "distribution/Choice.h"
#include "staff/MainForm.h"
#include "staff/frmListInput.h"
#include "start/dlgProgress.h"

namespace staff {

using desktop::Icon;
using desktop::MsgBox;

namespace {

constexpr auto retired = "A003";

// A card stands for the person on it.
QString personsOf(MainForm& main, const QString& category) {
    Session& session = main.session();
    const ChildWindow* child = main.active();
    // For the category on view, a window with a person means that person; the list, or a window
    // without one, means all that it shows.
    if (category == session.CurrentTypeId)
        return child == &main.list() || child->current().person.isEmpty()
                   ? child->shown()
                   : queries::onlyOf(category, child->current());
    // For another category the place chosen in the tree is kept and only the set changes: for A021
    // the current set's name becomes A001A021.
    const QString place = main.list().treelocal().replace(session.mainSet().name(), "A001" + category);
    return queries::Scope{session.viewer(category), place}.keyQuery();
}

// Who is set to wait while the officer reads the question isn't among those whom it tells.
bool agrees(MainForm& main, reform::Request& request, std::optional<common::PersonKeys>& asked) {
    Session& session = main.session();
    QStringList saved;
    const QMap<QString, int> units = start::withProgress("正在查找人员...", &main, [&] {
        asked.emplace(session.StandardCn, reform::waitingPersons(session.StandardCn, request));
        // From here on, saved businesses and counts rest on the same keys. The caller owns asked,
        // because this query has to stay usable until perform is done.
        request.persons = asked->query();
        saved = ado::asPart(0, 0.5, [&] { return reform::savedBusinesses(session.StandardCn, request); });
        return ado::asPart(0.5, 1, [&] { return reform::waiting(session.StandardCn, request); });
    });
    if (units.isEmpty()) {
        const QString whom = QString("\n\n套改处理“套改标志”为“待套改”、2006年7月以前%1的人员。")
                                 .arg(request.category == retired ? "离退休" : "参加工作");
        MsgBox(&main, "没有参加套改的人员！" + (request.category == "A022" ? QString() : whom), "信息提示");
        return false;
    }
    const auto name = [&](const QString& unit) { return session.SysCommon.GetCodeDescription("UN", unit); };
    // One unit is named in the question itself; several are listed with their counts. Units of 3
    // and 4 persons give "7 人" and two lines.
    const QString place = units.size() == 1 ? name(units.firstKey()) + "的 " : QString();
    int persons = 0;
    QStringList lines;
    for (const auto& [unit, count] : units.asKeyValueRange()) {
        persons += count;
        if (place.isEmpty()) lines << QString("%1：%2 人").arg(name(unit)).arg(count);
    }
    // A card has one person.
    const QString whom = persons == 1 ? session.StandardCn
                                            .value("select A0101 from A001" + request.category +
                                                   " where B0110+A0100 in (" + request.persons + ")")
                                            .toString()
                                            .trimmed()
                                      : QString("%1 人").arg(persons);
    QString text = QString("将对%1%2（%3）进行工资套改。是否继续？")
                       .arg(place.isEmpty() ? QString(" ") : place, whom,
                            common::categoryName(session.StandardCn, request.category));
    // Each addition tells of a consequence before the officer agrees: here, that only the tables
    // count and wages already there are replaced.
    if (!request.options.specialRules)
        text +=
            "\n这里只按套改表计算，不处理高低定、学历等规定，并且替换已有的2006年7月工资。正式套改请用“工资套改”程序。";
    if (!saved.isEmpty())
        text += "\n以下已保存、尚未上报的工资业务将被删除，套改后需要重新办理：\n" + saved.join("\n");
    // This warning is left out for the retired, and when nothing is to be settled.
    if (request.options.settles && request.category != retired &&
        !reform::fillsResults(request.entries, request.sets))
        text +=
            "\n没有选择套改后填充的公式和子集，套改以后没有完整的工资变动和工资记录。请先在“信息 – "
            "套改结果子集填充设置”中选择。";
    return MsgBox(&main, {.text = text,
                          .icon = Icon::Question,
                          .buttons = desktop::Buttons::OkCancel,
                          .loses = true,
                          .names = lines,
                          .counter = "个单位"}) == desktop::Answer::Ok;
}

// request is a copy, since its progress callback refers to the dialog of this call and must not
// outlive it.
reform::Outcome perform(MainForm& main, reform::Request request) {
    start::dlgProgress progress("正在准备套改...", &main);
    request.progress = [&](const QString& step, int, int) { progress.tell(step); };
    reform::Outcome outcome;
    progress.run([&] { outcome = reform::run(main.session().StandardCn, request); });
    return outcome;
}

void report(MainForm& main, const reform::Request& request, const reform::Outcome& outcome) {
    const bool isRetired = request.category == retired;
    // First those who only lack an entry.
    QStringList lines, others;
    // Reasons that contain 请 go first and the others after them, each group in the order of the
    // outcome.
    for (const reform::LeftOut& person : outcome.leftOut)
        (person.reason.contains("请") ? lines : others) << person.name + "：" + person.reason;
    lines << others;
    QString text = outcome.reformed > 0
                       ? (request.options.settles && !isRetired ? "工资套改完成！" : "计算完成。") +
                             QString("共套改 %1 人。").arg(outcome.reformed)
                       : QString("没有人员完成套改。");
    if (outcome.reformed > 0 && !isRetired)
        text += "\n这是2006年7月的工资。以后各年的变动用工资管理中的“工作调动人员工资确定”逐人计算。";
    if (!lines.isEmpty()) text += "\n以下人员没有套改，工资保持不变：";
    MsgBox(&main,
           {.text = text, .icon = lines.isEmpty() ? Icon::Information : Icon::Warning, .names = lines});
}

}  // namespace

void reformWages(MainForm& main, const QString& category, const reform::Options& options) {
    Session& session = main.session();
    ChildWindow* child = main.active();
    // Edits must be committed before persons are looked up and reformed; if that fails, nothing
    // starts.
    if (!child->commit()) return;
    session.rights().requireWages();
    reform::Request request{.category = category,
                            .persons = personsOf(main, category),
                            .rights = session.rights(),
                            .options = options,
                            .entries = distribution::chosenItems(category, 2006),
                            .sets = distribution::chosenSets(category),
                            .officer = session.RealName.isEmpty() ? session.CurrentUser : session.RealName,
                            .progress = {}};
    std::optional<common::PersonKeys> asked;
    if (!agrees(main, request, asked)) return;
    report(main, request, perform(main, request));
    // The reform may have changed the rows on view, so the window drops its edits before it reads
    // again.
    child->forgetEdits();
    child->RefreshView();
    if (child != &main.list()) main.list().RefreshView();
}

}  // namespace staff
