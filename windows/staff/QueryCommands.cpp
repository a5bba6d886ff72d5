/*
 * Runs queries and statistics on the persons of the active window. A command gets a fresh
 * QueryCenter filled from the session and that window; for a query, its dialog calls back to
 * search, and the last result is then offered to the user. If he accepts, the window's result
 * changes and ShowQuery displays it. Statistics only read through the center, while filterRows
 * narrows the rows of the list instead of its persons. update keeps the commands in step with the
 * active window.
 */
#include "staff/QueryCommands.h"

#include "queries/DateQuery.h"
#include "staff/MainForm.h"
#include "staff/frmListInput.h"

namespace staff {

using queries::QueryCenter;
using queries::QueryResult;

namespace {

// Commands that need an open window. menu_JdQuery is narrowed further in update; mnuQuerySec and
// MnuHistoryQuery aren't here, because their own conditions already include the window.
const QStringList ofAWindow{"menu_JdQuery",    "mnuQuery",       "mnuQueryResults", "mnuhavephoto",
                            "mnunonphoto",     "mnuAllRecord",   "mnudatecx",       "mnuSingleStats",
                            "mnuComplexStats", "mnuSimpleStats", "menu_TwoCount",   "mnuRoster"};

}  // namespace

QueryCommands::QueryCommands(MainForm& main) : QObject(&main), main_(main) {
    addQueries();
    addStatistics();
    placeCommands();
    connect(&main, &MainForm::stateChanged, this, &QueryCommands::update);
}

void QueryCommands::addQueries() {
    start::Commands& commands = main_.commands();
    const auto right = [this](const char* suffix) { return main_.session().function(suffix); };
    // Turns a dialog method of QueryCenter into a command handler. The parameter ask hides the
    // method of the same name, hence this->ask. Both parameters are copied into the handler, which
    // outlives this call.
    const auto asked = [this](bool (QueryCenter::*ask)(QWidget*), QueryResult::Kind kind) {
        return [=, this] { this->ask(kind, [&](QueryCenter& center) { return (center.*ask)(&main_); }); };
    };
    // No dialog is needed here, so the search runs directly and its result goes straight to offer,
    // without a QueryCenter.
    const auto photos = [this](bool withPhoto) {
        return [this, withPhoto] {
            const ChildWindow* child = main_.active();
            offer(child->result.find(child->scope(),
                                     {queries::photoQuery(main_.session().CurrentTypeId, withPhoto),
                                      withPhoto ? "有照片" : "无照片"},
                                     &main_, QueryResult::Photo));
        };
    };
    commands.add({"menu_JdQuery", "简单查询(&J)",
                  [this] {
                      ask(QueryResult::First, [this](QueryCenter& center) {
                          return center.ShowSimpleQuery(main_.list().ActiveRowpad(), &main_);
                      });
                  },
                  "", "", "", right("_STAT_JDCX")});
    commands.add({"mnuQuery", "复合查询(&Q)", asked(&QueryCenter::ShowCompoundQuery, QueryResult::First), "",
                  "", "", right("_STAT_QUERY")});
    commands.add({"mnuQuerySec", "二次查询(&S)", asked(&QueryCenter::ShowSecondQuery, QueryResult::Second),
                  "", "", "", right("_STAT_QUERYSEC")});
    commands.add({"mnuQueryResults", "查询结果(&Q)",
                  asked(&QueryCenter::ShowQueryResults, QueryResult::First), "", "", "",
                  right("_STAT_QUERY")});
    commands.add({"mnuAllRecord", "所有记录(&A)", [this] { showEverybody(); }});
    for (const char* key : {"mnuAllRecord", "mnuQueryResults"}) commands[key]->setCheckable(true);
    commands.add({"mnuhavephoto", "有照片查询", photos(true)});
    commands.add({"mnunonphoto", "无照片查询", photos(false)});
    commands.add({"MnuHistoryQuery", "子集过滤(&H)", [this] { filterRows(); }});
    if (!main_.session().isForUnits())
        commands.add({"mnudatecx", "时点查询", [this] { showDateQuery(); }, "", "", "", right("_STAT_SDCX")});
}

void QueryCommands::addStatistics() {
    struct Table {
        const char *key, *caption, *right;
        void (QueryCenter::*show)(QWidget*) const;
    };
    // The first element names its type so that the list can be deduced. The handler copies the
    // method pointer out of each, because the table is gone when the loop ends.
    for (const Table& each :
         {Table{"mnuSingleStats", "简单统计(&G)", "_STAT_simple", &QueryCenter::SingleStatistics},
          {"mnuComplexStats", "综合统计(&X)", "_STAT_ZH", &QueryCenter::ShowComplexStats},
          {"mnuSimpleStats", "一维分析(&P)", "_STAT_DX", &QueryCenter::OneDimensionalAnalysis},
          {"menu_TwoCount", "二维分析(&E)", "_STAT_TWOFX", &QueryCenter::ShowTwoDimensional},
          {"mnuRoster", "简单花名册(&S)", "_HMCE", &QueryCenter::ShowRoster}})
        main_.commands().add({each.key, each.caption, [this, show = each.show] { (center().*show)(&main_); },
                              "", "", "", main_.session().function(each.right)});
}

void QueryCommands::placeCommands() {
    Menus& menus = main_.menus();
    const auto right = [this](const char* suffix) { return main_.session().function(suffix); };
    menus.add({"mnuTools", "查询统计(&S)", {}, "", "", "", right("_STAT")});
    menus.add({"munphotocx", "照片查询", {}, "", "", "", right("_STAT_PHOTOQUERY")});
    menus.add({"query", "查询", {}, "query", "", "", right("_STAT")});
    menus.add({"count", "统计", {}, "count", "", "", right("_STAT")});
    menus.place("menuBar", {{1.6, "mnuTools"}});
    // The whole numbers make three groups, parted by lines after 1.6 and 2.2. menuFind belongs to
    // another family, and mnudatecx isn't declared for units; an entry whose command is undeclared
    // drops out when the menus are built.
    menus.place("mnuTools", {{1.1, "menu_JdQuery"},
                             {1.2, "mnuQuery"},
                             {1.3, "mnuQuerySec"},
                             {1.4, "mnudatecx"},
                             {1.5, "menuFind"},
                             {1.6, "munphotocx"},
                             {2.1, "mnuSingleStats"},
                             {2.2, "mnuComplexStats"},
                             {3.1, "mnuSimpleStats"},
                             {3.2, "menu_TwoCount"}});
    menus.place("munphotocx", {{1.1, "mnuhavephoto"}, {1.2, "mnunonphoto"}});
    menus.place("mnuView", {{4.1, "mnuAllRecord"}, {4.2, "mnuQueryResults"}, {5.1, "MnuHistoryQuery"}});
    menus.place(
        "rowpadPopup",
        {{2.1, "menu_JdQuery=简单查询(&S)"}, {3.1, "mnuQueryResults"}, {3.2, "mnuAllRecord=所有记录(&L)"}});
    menus.place("tbToolbar", {{1.1, "query"}, {1.2, "count"}});
    menus.place("query", {{1.1, "menu_JdQuery"},
                          {1.2, "mnuQuery"},
                          {1.3, "mnuQuerySec"},
                          {1.4, "menuFind"},
                          {1.5, "mnudatecx"}});
    menus.place(
        "count",
        {{1.1, "mnuSingleStats"}, {1.2, "mnuComplexStats"}, {2.1, "mnuSimpleStats"}, {2.2, "menu_TwoCount"}});
}

// Needs an active window. It is built anew for a command and not kept, so it carries the filter
// and tree place of this moment. The text of the filter is handed on only when the list shows no
// businesses.
QueryCenter QueryCommands::center() const {
    Session& session = main_.session();
    const ChildWindow* child = main_.active();
    QueryCenter center;
    center.setViewer(session.viewer());
    center.CodeId = session.category().unitClass;
    center.TreeLocation = child->treelocal();
    center.RecordFilter = child->shown();
    center.withBuffers = main_.list().showsBusinesses();
    if (!center.withBuffers) center.FilterText = child->found().text();
    return center;
}

// The dialog gets a center whose Find searches the active window's scope and puts the outcome into
// found. A repeated search overwrites it, even with nothing, so the last one counts. Find refers
// to locals of this method, so the center must not be used after it returns.
void QueryCommands::ask(QueryResult::Kind kind, const std::function<bool(QueryCenter&)>& window) {
    std::optional<queries::Found> found;
    QueryCenter center = this->center();
    center.Find = [&](const queries::Asked& query, QWidget* dialog) {
        const ChildWindow* child = main_.active();
        found = child->result.find(child->scope(), query, dialog, kind);
        return found.has_value();
    };
    if (window(center)) offer(found);
}

void QueryCommands::offer(const std::optional<queries::Found>& found) {
    ChildWindow* child = main_.active();
    // Without a result, or when offer returns false, the window keeps what it shows.
    if (!found || !child->result.offer(*found, &main_)) return;
    // Only the list keeps its tree, which goes on choosing among those found.
    if (child != &main_.list()) child->result = child->found();
    child->ShowQuery();
}

void QueryCommands::showEverybody() {
    ChildWindow* child = main_.active();
    child->result.showEverybody();
    child->ShowQuery();
}

// Rows of the sub-set in the upper list, until it is loaded again.
void QueryCommands::filterRows() {
    QueryCenter center = this->center();
    center.HistorySet = main_.list().mainSet();
    center.RecordFilter = main_.list().cxstring();  // the new filter takes the place of the former one
    // Open businesses stand beside the set.
    if (center.withBuffers) center.Find = [](const queries::Asked&, QWidget*) { return true; };
    const QString condition = center.Condition();
    // Only the part after WHERE is handed on. In “SELECT A WHERE B=1” the word begins at 9, so
    // mid(14) gives “ B=1”. Where the word is missing, for instance in an empty text, indexOf
    // gives -1 and the list keeps its rows. The search is case-sensitive and takes the first
    // match.
    const qsizetype where = condition.indexOf("WHERE");
    if (where >= 0) main_.list().filter({condition.mid(where + 5), center.asked().text});
}

void QueryCommands::showDateQuery() {
    queries::DateQuery query;
    query.setViewer(main_.session().viewer());
    // shown() stands inside the IN, so its values have to be joined in the same order: B0110
    // first, then A0100.
    query.Condition = "#$%&.B0110+#$%&.A0100 in (" + main_.active()->shown() + ")";
    query.Show(&main_);
}

void QueryCommands::update() {
    const ChildWindow* child = main_.active();
    start::Commands& commands = main_.commands();
    // With no window open, everybody counts as shown. A click has already toggled the checkable
    // command by itself, so both marks are set again from the result and exactly one stays
    // checked.
    const bool isEverybody = !child || child->result.isEverybody();
    commands["mnuAllRecord"]->setChecked(isEverybody);
    commands["mnuQueryResults"]->setChecked(!isEverybody);
    for (const QString& key : ofAWindow) commands.enable(key, child);
    // Has to follow the loop, which enabled this key for any window; the simple query reads the
    // list's active grid.
    commands.enable("menu_JdQuery", child == &main_.list());
    commands.enable("mnuQuerySec", child && child->result.mayNarrow());
    const QString set = main_.list().mainSet();
    // Rows can be filtered in the list alone, and not while its main set ends in 001: A001
    // disables the command, A004 allows it.
    commands.enable("MnuHistoryQuery", child == &main_.list() && !set.endsWith("001"));
}

}  // namespace staff
