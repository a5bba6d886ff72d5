/*
 * Builds a roster or a summary from a workbook template, saves it as a new document and opens it.
 * Both entry functions give present a lambda that writes the file and returns its path; present
 * runs it through made, which shows the progress and rewords some errors. Failures leave the
 * lambda as exceptions, up to desktop::attempt. The year comes from the server's clock.
 */
#include "sheetroll/OpenRoster.h"

#include <functional>
#include <stdexcept>

#include "ado/Steps.h"
#include "ado/Turn.h"
#include "desktop/Messages.h"
#include "desktop/Programs.h"
#include "files/Files.h"
#include "sheetroll/RosterRows.h"
#include "sheetroll/Summaries.h"
#include "start/dlgProgress.h"
#include "workbook/Workbook.h"

namespace sheetroll {

namespace {

workbook::Workbook opened(const Settings& settings, const QString& form) {
    const QString path = files::findFile(settings.AppPath, form + ".xlsx");
    if (path.isEmpty())
        throw workbook::Error(workbook::Error::Unreadable, "程序目录中没有模板：" + form + ".xlsx");
    return workbook::Workbook(path);
}

// Says what went wrong in the words of the roster window.
QString made(QWidget* window, const QString& name, const std::function<QString()>& make) {
    try {
        return start::withProgress("正在生成“" + name + "”...", window, make);
    } catch (const ado::Error& error) {
        const QString text =
            QString("错误号：%1\r\n错误描述：%2").arg(error.number()).arg(desktop::wordsOf(error));
        throw std::runtime_error(text.toStdString());
    } catch (const workbook::Error& error) {
        // Other workbook errors, such as the missing template reported by opened, go on unchanged.
        if (error.kind() != workbook::Error::InUse) throw;
        throw std::runtime_error("该表已打开，请先关闭该表！");
    }
}

// Makes a workbook and opens it.
void present(QWidget* window, const QString& name, const std::function<QString()>& make) {
    desktop::attempt(window, name, [&] {
        const QString path = made(window, name, make);
        // The file is already saved here, so when it can't be opened the user at least learns
        // where it is.
        if (!desktop::openDocument(path)) desktop::MsgBox(window, "已保存到：" + path, name);
    });
}

}  // namespace

void OpenRoster(const Settings& settings, RosterType type, QWidget* window) {
    const int year = ado::serverTime().date().year();
    const Roster roster = rosterOf(type, year);
    const QString name = withYears(roster.name, year);
    // Lives outside the lambda because it is shown after present. It is filled before the check
    // for an empty roster, so the names are kept even if that check throws.
    QStringList unplaced;
    present(window, name, [&] {
        settings.rights.requireWages();
        workbook::Workbook sheet = opened(settings, roster.form);
        // Reading takes the first half of the progress; writing goes on from 0.5 to 0.9.
        const RosterRows rows = ado::asPart(0, 0.5, [&] { return RosterRows(settings, roster, year); });
        unplaced = rows.unplaced();
        if (rows.count() == 0) throw std::runtime_error("没有符合条件人员！");
        for (const Caption& caption : roster.captions)
            sheet.setCell(caption.row, caption.column, withYears(caption.text, year));
        sheet.setCell(roster.unitRow, 1,
                      "填报单位（盖章）：" + reportingUnit(settings, roster.category).name);
        const QString path = files::newDocument(name + ".xlsx");
        const ado::Turn::Part writing(0.5, 0.9);
        // The rows are fetched line by line through the callback, so rows must live until saveAs
        // returns.
        sheet.saveAs(path, {roster.firstRow, rows.count(), [&](int line) { return rows.values(line); }});
        return path;
    });
    if (unplaced.isEmpty()) return;
    // Of 25 names the first 20 are shown, followed by the total of 25, not the 5 left out.
    constexpr int most = 20;
    QString text = "下列人员的工资记录没有列入花名册，请核对：\r\n" + unplaced.mid(0, most).join("\r\n");
    if (unplaced.size() > most) text += QString("\r\n……共%1人").arg(unplaced.size());
    desktop::MsgBox(window, text, name, desktop::Icon::Warning);
}

void OpenSummary(const Settings& settings, SummaryType type, QWidget* window) {
    const int year = ado::serverTime().date().year();
    const bool organ = type == OrganSummary;
    const QString name = organ ? "机关审批汇总表" : withYears("{Y}年事业单位工作人员考核晋升汇总表", year);
    present(window, name, [&] {
        settings.rights.requireWages();
        // Offered to other categories too, which have nobody in these sheets.
        Settings chosen = settings;
        // The institution summary always uses A002. The organ summary keeps A021 and turns any
        // other category into A001. A copy is changed because the caller's settings are const.
        chosen.TypeID = !organ ? "A002" : settings.TypeID == "A021" ? "A021" : "A001";
        const Unit unit = reportingUnit(chosen, chosen.TypeID);
        workbook::Workbook sheet = opened(settings, organ ? "JGHZB" : "SYHZB");
        (organ ? WriteOrganSummary : WriteInstitutionSummary)(sheet, chosen, unit, year);
        const QString path = files::newDocument(name + ".xlsx");
        sheet.saveAs(path);
        return path;
    });
}

}  // namespace sheetroll
