/*
 * Counts the hits of a query on the server and, once the user agrees, pushes the query onto the
 * window's history. find changes nothing and hands its outcome over as a Found, so a caller may
 * count first and ask later with offer.
 */
#include "queries/QueryResult.h"

#include "desktop/Messages.h"
#include "start/dlgProgress.h"

namespace queries {

std::optional<Found> QueryResult::find(const Scope& scope, const Asked& asked, QWidget* window, Kind kind,
                                       const Counting& counting) const {
    const QString& query = asked.query;
    if (query.trimmed().isEmpty()) return std::nullopt;
    // A second query is combined with the one now shown, so wanted holds the whole narrowed query.
    const QString wanted =
        kind == Second ? keyQuery(scope.TypeID, {among(scope.TypeID, query), among(scope.TypeID, cxstring())})
                       : query;
    const int count = start::withProgress("正在查询...", window, [&] {
        const ado::Turn::Part search(0, 1, ado::Turn::Part::OneStatement);
        return scope.Cn->value("select count(*) from (" + scope.keyQuery(wanted) + ") found").toInt();
    });
    // The mark of current rows stands in the query.
    const QString hint =
        count == 0 && query.contains("Status,1)='1'", Qt::CaseInsensitive)
            ? "\n\n只查找了当前记录。要连以前的记录一起查找，请在查询窗口勾选“包含历史数据”。"
            : "";
    if (count == 0 && !counting.asksForNone) {
        desktop::MsgBox(window, "没有符合这种条件的记录" + hint, "提示");
        return std::nullopt;
    }
    return Found{wanted, asked.text, kind, count, counting.unit, hint};
}

bool QueryResult::offer(const Found& found, QWidget* window) {
    if (desktop::MsgBox(
            window, QString("共查询出%1%2,要显示查询结果吗？").arg(found.count).arg(found.unit) + found.hint,
            window ? window->window()->windowTitle() : QString(), desktop::Icon::Question,
            desktop::Buttons::OkCancel) != desktop::Answer::Ok)
        return false;
    // A second query appends its text, so that text() reads as a chain; the other kinds start
    // anew.
    if (found.kind != Second) {
        cxhistory_.clear();
        texts_.clear();
    }
    cxhistory_ << found.wanted;
    texts_ << found.text;
    // Once true, this stays true: a Photo after a First keeps the second query on offer, though
    // the history was just cleared.
    mayNarrow_ = mayNarrow_ || found.kind != Photo;
    return true;
}

}  // namespace queries
