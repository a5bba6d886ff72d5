/*
 * Registers the query commands of the main window and hands their conditions to the active child
 * window. Each condition for persons goes through offer(), where the window's result takes it in
 * and the window then shows it; filterRows() instead narrows rows in the main list. update() runs
 * at each stateChanged of the main window and matches the commands to the active window.
 */
#include "staff/QueryCommands.h"

#include "staff/MainForm.h"
#include "staff/frmListInput.h"

namespace staff {

using queries::QueryCenter;
using queries::QueryResult;

QueryCommands::QueryCommands(MainForm& main) : QObject(&main), main_(main) {
    start::Commands& commands = main.commands();
    Session& session = main.session();
    // Makes the handler for one kind of query. The centre is built at the click, not here, so it
    // takes the type, rights and unit class that hold at that moment.
    const auto asked = [this](QueryResult::Kind kind) {
        return [this, kind] {
            QueryCenter center = this->center();
            if (center.ShowCompoundQuery(&main_)) offer(center.Condition(), kind);
        };
    };
    commands.add(
        {"mnuQuery", "复合查询(&Q)", asked(QueryResult::First), "", "", "", session.function("_STAT_QUERY")});
    commands.add({"mnuQuerySec", "二次查询(&S)", asked(QueryResult::Second), "", "", "",
                  session.function("_STAT_QUERYSEC")});
    commands.add({"mnuhavephoto", "有照片查询", [this] { showPhotos(true); }});
    commands.add({"mnunonphoto", "无照片查询", [this] { showPhotos(false); }});
    commands.add({"mnuAllRecord", "所有记录(&A)", [this] { showEverybody(); }})->setCheckable(true);
    commands.add({"MnuHistoryQuery", "子集过滤(&H)", [this] { filterRows(); }});
    connect(&main, &MainForm::stateChanged, this, &QueryCommands::update);
}

QueryCenter QueryCommands::center() const {
    QueryCenter center;
    center.Cn = &main_.session().StandardCn;
    center.TypeId = main_.session().CurrentTypeId;
    center.rights = main_.session().rights();
    center.CodeId = main_.session().category().unitClass;
    return center;
}

void QueryCommands::offer(const QString& query, QueryResult::Kind kind) {
    ChildWindow* child = main_.active();
    // Pending input is committed first; if that fails, the result and the view stay as they were.
    if (!child || !child->commit()) return;
    if (child->result.offer(main_.session().StandardCn, child->scope(), query, &main_, kind))
        child->ShowQuery();
}

void QueryCommands::showEverybody() {
    ChildWindow* child = main_.active();
    if (!child || !child->commit()) return;
    child->result.showEverybody();
    child->ShowQuery();
}

void QueryCommands::showPhotos(bool withPhoto) {
    offer(queries::photoQuery(main_.session().CurrentTypeId, withPhoto), QueryResult::Photo);
}

// Rows of the sub-set in the upper list, until it is loaded again.
void QueryCommands::filterRows() {
    QueryCenter center = this->center();
    center.HistorySet = main_.list().mainSet();
    const QString condition = center.Condition();
    // Keeps what follows the first "WHERE", whose five letters are skipped: "... WHERE A=1" leaves
    // " A=1". The search is case-sensitive, and a condition without the word leaves the present
    // filter alone.
    const qsizetype where = condition.indexOf("WHERE");
    if (where >= 0) main_.list().filter(condition.mid(where + 5));
}

void QueryCommands::update() {
    const ChildWindow* child = main_.active();
    start::Commands& commands = main_.commands();
    // Without a child window the item is ticked, though the loop below disables it.
    const bool isEverybody = !child || child->result.isEverybody();
    commands["mnuAllRecord"]->setChecked(isEverybody);
    for (const char* key : {"mnuQuery", "mnuhavephoto", "mnunonphoto", "mnuAllRecord"})
        commands.enable(key, child);
    commands.enable("mnuQuerySec", child && child->result.mayNarrow());
    const QString set = main_.list().mainSet();
    // Needs the main list itself to be the active window, and a set other than one ending in 001.
    commands.enable("MnuHistoryQuery", child == &main_.list() && !set.endsWith("001"));
}

}  // namespace staff
