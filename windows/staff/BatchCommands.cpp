/*
 * Registers four menu commands that copy, change or delete rows for everybody the list shows, and
 * enables them by the main window's state. Each runs through one wrapper in the constructor, which
 * notes the list's rows in noted_, stops if the chosen set has no records and then calls the step.
 * The step checks its right on the set, and a box or dialog has to be accepted before anything is
 * written. rows() and the helpers built on it read noted_, so they work only while a command runs.
 */
#include "staff/BatchCommands.h"

#include "common/ApprovalMark.h"
#include "common/PersonKeys.h"
#include "common/Records.h"
#include "common/SavedOrders.h"
#include "desktop/Messages.h"
#include "lists/DAfrmBatModify.h"
#include "persons/Deletion.h"
#include "staff/FrmDelHistory.h"
#include "staff/MainForm.h"
#include "staff/frmListInput.h"
#include "start/dlgProgress.h"

namespace staff {

using desktop::Answer;
using desktop::Buttons;
using desktop::Icon;
using desktop::MsgBox;

BatchCommands::BatchCommands(MainForm& main) : QObject(&main), main_(main) {
    start::Commands& commands = main.commands();
    // The function named by right is looked up once, when the command is added. The right on the
    // set is tested by each step when it runs, since the user may have chosen another set by then.
    const auto add = [&](const char* key, const char* caption, void (BatchCommands::*step)(),
                         const char* right) {
        commands.add({key, caption,
                      [this, step] {
                          // Has to come first: hasRecords() and the steps reach noted_ through
                          // rows(), which dereferences it without a test.
                          noted_.emplace(main_.session().StandardCn, main_.list().ActiveRowpad());
                          // Runs on every way out, a refusal included, so no condition of one
                          // command is left over for the next.
                          const auto forget = qScopeGuard([this] { noted_.reset(); });
                          if (!hasRecords())
                              return refuse("当前显示的人员（单位）没有子集[" + setName() + "]的记录。");
                          (this->*step)();
                      },
                      "", "", "", main_.session().function(right)});
    };
    add("menu_BatCopy", "批量复制(&F)", &BatchCommands::copyRows, "_EDIT_BAT_COPY");
    add("mnuBathModify", "批量修改(&B)", &BatchCommands::modify, "_EDIT_BAT_MOD");
    add("mnuBathDelete", "批量删除(&E)", &BatchCommands::remove, "_EDIT_BAT_DEL");
    add("mnuDelHistory", "批量删除历史记录(&H)", &BatchCommands::removeHistory, "_EDIT_BAT_HISDEL");
    Menus& menus = main.menus();
    // The submenu is added before its entries are placed. They begin at 1.2 here, because
    // CardCommands puts menu_BatAdd at 1.1.
    menus.add({"mnuBathUnit", "批量处理(&U)", {}, "", "", "", main.session().function("_EDIT_BAT")});
    menus.place("mnuEdit", {{6.1, "mnuBathUnit"}});
    menus.place(
        "mnuBathUnit",
        {{1.2, "menu_BatCopy"}, {1.3, "mnuBathModify"}, {1.4, "mnuBathDelete"}, {1.5, "mnuDelHistory"}});
    connect(&main, &MainForm::stateChanged, this, &BatchCommands::enable);
}

void BatchCommands::enable() {
    const frmListInput& list = main_.list();
    // One missing condition disables all four commands, for instance a list that shows nobody or
    // another window in front.
    const bool isPossible =
        main_.active() == &list && list.isEditable() && main_.isEditing() && list.shownCount() > 0;
    for (const char* key : {"menu_BatCopy", "mnuBathModify", "mnuDelHistory"})
        main_.commands().enable(key, isPossible);
    // Units come and go in the organisation program.
    main_.commands().enable("mnuBathDelete", isPossible && table().name().left(4) != "B001");
}

common::SetTable BatchCommands::table() const {
    return main_.list().ActiveRowpad().ShownTable();
}

QString BatchCommands::setName() const {
    const auto& sets = main_.list().sets();
    // A set that the list doesn't name appears in messages under its bare id.
    const auto set = std::ranges::find(sets, table().set(), &common::NamedSet::id);
    return set == sets.end() ? table().set() : set->name;
}

QString BatchCommands::countText(int count) const {
    return QString("%1 %2").arg(count).arg(main_.session().isForUnits() ? "个单位" : "人");
}

// Whom a command concerns is asked first, which takes a while for many.
template <class Work>
auto BatchCommands::look(Work work) const {
    // Hands back whatever the work returns, so the same helper serves a yes or no, a number, a
    // pair of counts or a set of keys.
    return start::withProgress("正在查找记录...", &main_, [&] { return ado::asPart(0, 1, work); });
}

bool BatchCommands::hasRecords() const {
    // The query text is built in the capture, before the progress wrapper starts. Nothing is
    // counted: it's enough that a value comes back at all.
    return look([&, query = persons(rows())] { return main_.session().StandardCn.value(query).isValid(); });
}

// The steps that use this hold the result in a local until they end, so the question and the
// change concern the same people even when the rows that led to them are gone.
common::PersonKeys BatchCommands::keysOf(const QString& query) const {
    return look([&] { return common::PersonKeys(main_.session().StandardCn, query); });
}

// Only text, so it can be run more than once: remove() asks it before the deletion for the
// question and again afterwards for what is left. With empty rows() it counts all records these
// people have in the table.
QString BatchCommands::countQuery(const common::PersonKeys& persons) const {
    return "select count(*) from " + table().name() + " where " + table().key() + " in (" + persons.query() +
           ")" + (rows().isEmpty() ? "" : " and " + rows());
}

QString BatchCommands::rowText(const common::PersonKeys& persons) const {
    const QString count = countQuery(persons);
    return QString("子集[%1]的 %2 条记录").arg(setName()).arg(look([&] {
        return main_.session().StandardCn.value(count).toInt();
    }));
}

QString BatchCommands::rows() const {
    return noted_->condition();
}

// Joins two conditions on the key: being shown, and having a record in the table that meets rows.
// If rows is empty, the second has no where part and any record will do. For the main set the
// shown people are returned as they are and rows plays no part.
QString BatchCommands::persons(const QString& rows) const {
    const common::SetTable table = this->table();
    const QString category = table.category(), shown = main_.list().shown();
    if (table.isMain()) return shown;
    return queries::keyQuery(
        category, {queries::among(category, shown),
                   queries::among(category, "select " + table.key(table.name()) + " from " + table.name() +
                                                (rows.isEmpty() ? "" : " where " + rows))});
}

void BatchCommands::refuse(const QString& why) const {
    MsgBox(&main_, why, main_.windowTitle(), Icon::Warning);
}

void BatchCommands::copyRows() {
    const common::SetTable table = this->table();
    Session& session = main_.session();
    if (!session.rights().T_Priv3.has(table.set())) return refuse("您没有该子集的增权限！");
    if (table.isMain()) return refuse("基本情况子集不能进行批量复制!");
    // Narrower than rows(): a status beginning with 1, and not awaiting approval. If rows() is
    // "X=1", this gives "X=1 and left(Status,1)='1' and not ...". The wrapper has only tested
    // rows(), so nobody may be left here although records were found.
    const QString current =
        (rows().isEmpty() ? "" : rows() + " and ") + "left(Status,1)='1' and not " + common::awaitsApproval();
    const common::PersonKeys persons = keysOf(this->persons(current));
    if (persons.isEmpty())
        return refuse("当前显示的记录都是历史记录，或者正在审批，没有可以复制的当前记录。");
    if (MsgBox(&main_, {.text = QString("批量复制将成批地复制当前显示的子集[%1]的上一条记录! \n共 %2。"
                                        "您是否确实要进行此项操作? ")
                                    .arg(setName(), countText(persons.count())),
                        .title = "信息提示!",
                        .icon = Icon::Question,
                        .buttons = Buttons::YesNo,
                        .loses = true}) != Answer::Yes)
        return;
    // The work gets rows() and not the narrower condition, which has already served to choose the
    // people.
    start::withProgress("正在复制记录...", &main_, [&, rows = rows()] {
        common::Records(session.StandardCn, table).copyForAll(persons.query(), rows);
    });
    main_.list().showChanged();
}

void BatchCommands::modify() {
    Session& session = main_.session();
    if (!session.rights().T_Priv2.has(table().set())) return refuse("你没此项权限");
    // Unlike the other steps this passes the key query itself, not kept keys. The dialog does the
    // rest, and the list is shown anew only if it was accepted.
    lists::BatchModify change(session.StandardCn, table(), persons(rows()), session.viewer().rights);
    change.condition = rows();
    change.hasHistory = !main_.list().ActiveRowpad().CurrentRecordsOnly;
    if (lists::DAfrmBatModify(change, &main_).exec() == QDialog::Accepted) main_.list().showChanged();
}

// The people are fixed first, then described, then confirmed, then deleted. For the main set the
// question speaks of all sets and photos and adds what was found about wage businesses; for
// another set it gives the number of records.
void BatchCommands::remove() {
    const common::SetTable table = this->table();
    Session& session = main_.session();
    if (!session.rights().T_Priv4.has(table.set())) return refuse("您没有批量删除的权限！");
    const common::PersonKeys persons = keysOf(this->persons(rows()));
    const QString what = table.isMain() ? "全部子集和照片" : rowText(persons);
    QString orders;
    if (table.isMain())
        orders = start::withProgress("正在查找工资业务...", &main_, [&] {
            return common::ordersOfDeleted(session.StandardCn, table.category(), persons.condition());
        });
    // Two questions in a row, the second a plain warning that this can't be undone. Any answer but
    // OK to either ends the command with nothing deleted.
    for (
        const QString& question :
        {QString(
             "批量删除将删除所有当前子集、当前显示的人员（单位）的所有相关记录！\n共 %1，%2。您确实要删除这些记录吗？")
                 .arg(countText(persons.count()), what) +
             orders,
         QString("您将删除当前显示的所有记录!\n此操作不可恢复!!\n确定要删除吗?")})
        if (MsgBox(&main_, {.text = question,
                            .title = "人员管理-[列表管理]",
                            .icon = Icon::Question,
                            .buttons = Buttons::OkCancel,
                            .loses = true}) != Answer::Ok)
            return;
    // The counting query was built from the kept keys and runs after the deletion, so its result
    // is the number of rows that are still there.
    const int left = start::withProgress(
        "正在删除...", &main_,
        [&, rights = session.viewer().rights, rows = rows(), count = countQuery(persons)] {
            persons::remove(session.StandardCn, table, persons, rights, rows);
            return session.StandardCn.value(count).toInt();
        });
    main_.list().showChanged();
    // In the main set the remainder is worded as people or units, elsewhere as records: 3 left
    // gives "3 人" in a list of persons, but "3 条记录" in another set.
    if (left > 0)
        refuse(QString("正在审批的 %1 没有删除。")
                   .arg(table.isMain() ? countText(left) : QString("%1 条记录").arg(left)));
}

void BatchCommands::removeHistory() {
    const common::SetTable table = this->table();
    Session& session = main_.session();
    if (!session.rights().T_Priv4.has(table.set())) return refuse("您没有该子集的删除的权限！");
    if (table.isMain()) return refuse("基本情况子集没有历史记录!");
    const common::PersonKeys persons = keysOf(this->persons(rows()));
    const QString key = table.key(), condition = key + " in (" + persons.query() + ")";
    grid::Rowpad& grid = main_.list().ActiveRowpad();
    // Given to the dialog so that it can tell what its present choices would delete. No rows give
    // an empty text instead of a sentence with a zero.
    const auto count = [&](const FrmDelHistory& asked) {
        const auto [concerned, rows] = look(
            [&] { return grid.CountHistory(asked.direction(), asked.kind(), asked.number(), condition); });
        return rows == 0 ? QString() : QString("%1的 %2 条记录").arg(countText(concerned)).arg(rows);
    };
    FrmDelHistory dialog(QString("当前显示 %1，%2").arg(countText(persons.count()), rowText(persons)), count,
                         &main_);
    if (dialog.exec() != QDialog::Accepted) return;
    // Takes the same direction, kind, number and condition as the count above. They have to stay
    // alike, or the user would confirm one number and lose another.
    grid.DeleteHistory(dialog.direction(), dialog.kind(), dialog.number(), condition);
    main_.list().showChanged();
}

}  // namespace staff
