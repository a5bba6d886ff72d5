/*
 * Adds the commands that change many records at once or prepare entry: importing photos,
 * calculating fields, creating initials, running the linkage and setting a start number or unit.
 * Long work runs inside withProgress, and what would overwrite data is confirmed first. Commands
 * that alter what the windows show end with RefreshView, so that no old values stay on screen.
 * Several handlers use the active window without asking whether there is one; update has to keep
 * those commands disabled until a window is open.
 */
#include "staff/RecordCommands.h"

#include <QFileDialog>
#include <QInputDialog>

#include "desktop/SaveFile.h"
#include "grid/frmFieldCalc.h"
#include "linkage/LinkedTableManager.h"
#include "linkage/frmbdTableChoice.h"
#include "persons/NameInitials.h"
#include "persons/PhotoImporter.h"
#include "persons/StartNumber.h"
#include "queries/CodeBox.h"
#include "staff/MainForm.h"
#include "staff/frmListInput.h"
#include "start/SuiteConfig.h"
#include "start/dlgProgress.h"

namespace staff {

using desktop::Icon;
using desktop::MsgBox;

RecordCommands::RecordCommands(MainForm& main) : QObject(&main), main_(main) {
    start::Commands& commands = main.commands();
    const auto right = [&](const char* suffix) { return main.session().function(suffix); };
    commands.add({"mnubatchphoto", "批量导入照片", [this] { importPhotos(); }, "picture", "", "",
                  right("_EDIT_PHOTOBATCH")});
    commands.add({"mnuFieldCal", "指标计算(&J)", [this] { calculateFields(); }, "calculator", "", "",
                  right("_EDIT_CAL")});
    if (!main.session().isForUnits()) {
        // The right is stored under this spelling.
        commands.add(
            {"mnucreateJP", "生成姓名简拼", [this] { createInitials(); }, "", "", "", "FUNC_WORK_EIDT_SCJP"});
        commands.add(
            {"mnuPrimaryKey", "人员起始编码", [this] { setStartNumber(); }, "", "", "", right("_EDIT")});
        commands.add({"mnushowdep", "设置当前单位", [this] { chooseUnit(); }});
    }
    addLinkage();
    // The order of these calls doesn't matter, nor does a key declared only in some cases: the
    // menus are put together later and pass over what is missing.
    main.menus().place("mnuInformation", {{4.1, "mnushowdep"}});
    main.menus().place(
        "mnuEdit",
        {{4.2, "mnubatchphoto"}, {5.2, "mnuFieldCal"}, {5.3, "mnucreateJP"}, {5.4, "mnuPrimaryKey"}});
    connect(&main, &MainForm::stateChanged, this, &RecordCommands::update);
}

// Wraps a step so that it runs only once organisation units exist. The test is made when the
// command is chosen, not when it is declared, so units created meanwhile count at once. The step
// is copied into the handler, as the caller's temporary is gone by then.
std::function<void()> RecordCommands::whenBuilt(const std::function<void()>& step) {
    return [this, step] {
        if (main_.session().HasOrganisationUnits()) return step();
        MsgBox(&main_, "请先构库以后再进行业务操作", "系统提示");
    };
}

void RecordCommands::addLinkage() {
    start::Commands& commands = main_.commands();
    const auto right = [this](const char* suffix) { return main_.session().function(suffix); };
    // Returns a new manager for a command, with the viewer of that moment. The handlers below
    // capture this lambda by copy, since it is a local of addLinkage and they run long after it
    // has returned.
    const auto manager = [this] {
        linkage::LinkedTableManager manager;
        manager.setViewer(main_.session().viewer());
        return manager;
    };
    commands.add({"mnumodiyld", "设置(&S)", whenBuilt([=, this] { manager().ShowLinkageSettings(&main_); }),
                  "", "", "", right("_LDSZ")});
    commands.add({"mnurunld", "执行(&E)", whenBuilt([=, this] {
                      linkage::LinkedTableManager totals = manager();
                      // The period is stored in the manager, so the same object must ask, run and
                      // supply the text of the message; another call of manager() would not know
                      // the answer.
                      if (!totals.AskPeriod(&main_)) return;
                      QStringList sets;
                      start::withProgress("正在执行数据联动...", &main_, [&] { sets = totals.RunLinkage(); });
                      main_.active()->RefreshView();
                      MsgBox(&main_,
                             totals.Period.toString("yyyy年M月的数据联动执行完毕。\n") +
                                 "结果在“机构/岗位管理”中：" + sets.join("、"),
                             {});
                  }),
                  "", "", "", right("_LDEX")});
    if (main_.session().isForUnits())
        commands.add({"mnuDispResult", "按年月变化数据联动结果(&D)", whenBuilt([this] {
                          linkage::frmbdTableChoice choice(main_.list().mainList(), &main_);
                          choice.load();
                          choice.exec();
                      }),
                      "", "", "", right("_SJLD")});
    // Read while the commands are declared, so a changed setting shows at the next start.
    if (start::SuiteConfig().number("LinkedTableMode") == 1)
        commands.add({"mnucontract", "生成关联目的表",
                      [=, this] {
                          manager().CreateTargetTables();
                          main_.active()->RefreshView();
                      },
                      "", "", "", right("_LDSZ")});
    main_.menus().add({"mnuData", "数据联动(&U)", {}, "", "", "", right("_SJLD")});
    main_.menus().place("mnuData", {{1.1, "mnumodiyld"}, {1.2, "mnurunld"}});
    main_.menus().place("mnuInformation", {{2.1, "mnucontract"}, {3.1, "mnuData"}, {3.2, "mnuDispResult"}});
}

void RecordCommands::importPhotos() {
    const QString folder = QFileDialog::getExistingDirectory(&main_, "打开文件夹", desktop::documents());
    if (folder.isEmpty()) return;
    // One importer serves both passes, so its rights and filter are set before the first. The
    // filter limits it to the persons that the active window shows.
    persons::PhotoImporter importer(main_.session().StandardCn);
    importer.rights = main_.session().viewer().rights;
    importer.PersonFilter = main_.active()->shown();
    const QString category = main_.session().CurrentTypeId;
    // The first pass only finds out whose photos would be replaced, so that the user can see their
    // names before anything is overwritten. If there are none, the import begins without a
    // question. Any answer but Ok ends here, with nothing imported.
    const QStringList replaced =
        start::withProgress("正在查找照片...", &main_, [&] { return importer.replaced(category, folder); });
    if (!replaced.isEmpty() &&
        MsgBox(&main_, {.text = "　　下列人员（单位）已有照片，将由文件夹中的照片替换，不能恢复。是否继续？",
                        .title = {},
                        .icon = Icon::Question,
                        .buttons = desktop::Buttons::OkCancel,
                        .loses = true,
                        .names = replaced,
                        .counter = main_.session().isForUnits() ? "个单位" : "人"}) != desktop::Answer::Ok)
        return;
    const persons::PhotoImporter::Result result = start::withProgress(
        "正在导入照片...", &main_, [&] { return importer.ImportFolder(category, folder); });
    MsgBox(&main_, {.text = result.text(), .title = {}, .names = result.details(), .counter = "项"});
}

void RecordCommands::createInitials() {
    const common::Category& category = main_.session().category();
    const common::Rights rights = main_.session().viewer().rights;
    const common::SetTable table("A001", category.id);
    // An empty clause means that the rights set no limit, and then the word where must be left out
    // too. With a clause X the statement ends in “where X”. The same rights go to createInitials
    // below, so the number in the question covers the persons whom the user may see.
    const QString seen = rights.clause(table),
                  counted = "select count(*) from " + table.name() + (seen.isEmpty() ? "" : " where " + seen);
    const int all = start::withProgress("正在查找人员...", &main_,
                                        [&] { return main_.session().StandardCn.value(counted).toInt(); });
    if (MsgBox(&main_,
               {.text =
                    QString("将按姓名重新生成所有%1的简拼，共 %2 人。是否继续？").arg(category.name).arg(all),
                .title = {},
                .icon = Icon::Question,
                .buttons = desktop::Buttons::OkCancel,
                .loses = true}) != desktop::Answer::Ok)
        return;
    const int count = start::withProgress("正在生成简拼...", &main_, [&] {
        return persons::createInitials(main_.session().StandardCn, category.id, rights);
    });
    main_.active()->RefreshView();
    MsgBox(&main_, QString("生成简拼完毕，共 %1 人。").arg(count), {});
}

void RecordCommands::calculateFields() {
    ChildWindow* child = main_.active();
    const bool isList = child == &main_.list();
    // A copy, so the conditions changed below don't touch the list itself.
    grid::RowpadSource persons = main_.list().mainList();
    persons.DeptCondition.clear();
    // From the list, the calculation covers all persons it shows, and its HistoryCondition stays
    // in force. From another window it covers the current person alone, and the condition is
    // cleared because it belongs to the list's rows. update makes sure that there is a current
    // person.
    persons.Condition = isList ? child->shown() : queries::onlyOf(persons.TypeID, child->current());
    if (!isList) persons.HistoryCondition.clear();
    grid::frmFieldCalc dialog(persons, &main_);
    dialog.load();
    dialog.exec();
    child->RefreshView();
}

// Asks until a number is stored or the user gives up. The box first offers the least number, then
// whatever was typed before. Declining the confirmation, or a false from attempt, leaves isStored
// false and brings the box back with that text.
void RecordCommands::setStartNumber() {
    ado::Connection& cn = main_.session().StandardCn;
    const QString least = persons::MinimumPersonNumber(cn);
    QString typed = least;
    bool isStored = false;
    while (!isStored) {  // what was typed stays until it can be stored
        bool isGiven = false;
        typed = QInputDialog::getText(
                    &main_, "新进人员起始编码",
                    "最小编码：" + (least.isEmpty() ? "无" : least) +
                        "\n\n说明：建议各个单位采集人员数据时分别设定新进人员起始编码，防止人员编码重复。"
                        "\n\n新进人员起始编码：",
                    QLineEdit::Normal, typed, &isGiven)
                    .trimmed();
        // Cancelling and an empty entry both end the loop without storing; trimming makes an entry
        // of mere spaces empty.
        if (!isGiven || typed.isEmpty()) return;
        if (MsgBox(&main_, "确定将新进人员起始编码为" + typed + "？", {}, Icon::Question,
                   desktop::Buttons::OkCancel) == desktop::Answer::Ok)
            isStored = desktop::attempt(&main_, {}, [&] { persons::setStartNumber(cn, typed); });
    }
    MsgBox(&main_, "保存成功。", {});
}

// The list opens there at the next start.
void RecordCommands::chooseUnit() {
    const common::CodeBook& codes = main_.session().SysCommon.codes();
    const auto code = queries::pickCode(codes, "UN", &main_);
    // Without a choice, the unit stored before remains.
    if (!code) return;
    start::SuiteConfig().setCurrentUnitCode(main_.session().CurrentUser, *code);
    MsgBox(&main_, "下次打开时，列表从“" + codes.description("UN", *code) + "”开始。", {});
}

void RecordCommands::update() {
    start::Commands& commands = main_.commands();
    // Editing counts only with a window open, since the handlers of the three commands below use
    // it. For units two of these keys aren't declared, so enable has to put up with unknown ones.
    const bool isEditing = main_.active() && main_.isEditing();
    for (const char* key : {"mnubatchphoto", "mnucreateJP", "mnuPrimaryKey"}) commands.enable(key, isEditing);
    const ChildWindow* child = main_.active();
    // Without a window this is true as well, because null differs from the list; the test of child
    // in the next line is therefore needed. In the list, editing must be switched on; elsewhere a
    // current person is enough.
    const bool mayChange = isEditing || child != &main_.list();  // a card is locked by itself
    commands.enable("mnuFieldCal", child && mayChange && !child->current().isEmpty());
    commands.enable("mnurunld", main_.active());
}

}  // namespace staff
