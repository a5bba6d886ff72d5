/*
 * Shows a form filled for the current selection, and prints it singly, grouped or in batches. Two
 * choices meet in FillChosenReport(): the combo box sets ReportCode_, while the tree or the list
 * of found records sets the current unit, department and person. showCategory() starts over for a
 * category by dropping the chosen form, loading the forms and then calling ShowQuery(), which
 * decides between tree and list. Batch printing doesn't use the selected record but gathers all
 * records that shown() covers and lets a dialog pass on the keys to print.
 */
#include "staff/frmRegistry.h"

#include <QActionGroup>
#include <QMenu>
#include <QPrintDialog>
#include <QPrinter>
#include <QPrinterInfo>
#include <QToolButton>

#include "cards/PersonInfoViewer.h"
#include "reports/FrmPD.h"
#include "reports/VqxReport.h"
#include "staff/MainForm.h"
#include "tree/VQXAddTree.h"
#include "ui_frmRegistry.h"

namespace staff {

using desktop::Icon;
using desktop::MsgBox;
using tree::TreeNode;

namespace {

// keyRole keeps the unit's and the person's code in a list item, in this order; noProgram is the
// number of the message that the design commands show.
constexpr int keyRole = Qt::UserRole, noProgram = 106;
constexpr auto unitItself = "UUUUUUUUUU";  // in place of a person's code
constexpr auto programOfForms = "报表设计";

// A choice among several, such as the kind of names.
void addChoice(QMenu& menu, const QStringList& captions, int chosen, const std::function<void(int)>& choose) {
    auto* group = new QActionGroup(&menu);
    for (int kind = 0; kind < captions.size(); ++kind) {
        QAction* action = menu.addAction(captions[kind], &menu, [choose, kind] { choose(kind); });
        action->setCheckable(true);
        // Ticking by code doesn't emit triggered, so building the menu doesn't call choose. The
        // group is exclusive by Qt's default, which unticks the former choice when the user picks
        // another.
        action->setChecked(kind == chosen);
        group->addAction(action);
    }
}

}  // namespace

// The order matters: setupUi() creates the widgets that the commands and connections use, and
// showCategory() comes last because it loads forms and tree into them.
frmRegistry::frmRegistry(MainForm& main, ReportType type)
    : ChildWindow(main),
      type_(type),
      ui_(std::make_unique<Ui::frmRegistry>()),
      commands_(this, type == Registration ? "登记表" : "高级花名册"),
      cboRegistry_(new QComboBox) {
    ui_->setupUi(this);
    setWindowTitle(type == Registration ? "登记表" : "高级花名册");
    ui_->picSplitter->setSizes({265, 900});
    ui_->picSplitter->setStretchFactor(1, 1);
    cboRegistry_->setObjectName("cboRegistry");
    cboRegistry_->setMinimumContentsLength(18);
    cboRegistry_->setPlaceholderText("请选择");
    addCommands();
    ui_->VQXReport1->SetConnection(session_.StandardCn);
    ui_->VQXReport1->SetInteractive(true);
    // The signal activated comes from the user's choice alone, so clearing and refilling the box
    // in loadForms() doesn't fill a form.
    connect(cboRegistry_, &QComboBox::activated, this, [this] { commands_.run([this] { chooseForm(); }); });
    connect(ui_->AddTree1, &tree::VQXAddTree::NodeSelected, this, &frmRegistry::nodeSelected);
    connect(ui_->List1, &QListWidget::currentItemChanged, this, [this](const QListWidgetItem* item) {
        // The current item may be null, for instance when the list becomes empty; the last
        // selection then stays.
        if (!item) return;
        const QStringList key = item->data(keyRole).toStringList();
        curB0110_ = key.value(0);
        curA0100_ = key.value(1);
        FillChosenReport();
    });
    showCategory();
}

// Defined here because the unique_ptr needs the complete Ui::frmRegistry to delete it, and the
// header merely declares that class.
frmRegistry::~frmRegistry() = default;

bool frmRegistry::isOfPersons() const {
    return !session_.isForUnits();
}

// Commands are registered first, then given their rights, then placed on the bar. The print menu
// for rosters offers grouping by unit or department if the category is one of persons;
// registration forms get the plain print command instead, with batch and overlay printing beside
// it.
void frmRegistry::addCommands() {
    using reports::VqxReport;
    VqxReport* report = ui_->VQXReport1;
    const auto design = [this] { session_.SysCommon.ShowMessage(noProgram, this, programOfForms); };
    const QString designer = "SYST_REPT";
    commands_.add({"new", "新建", design, "add", "", "新建花名册或登记表", designer});
    commands_.add({"edit", "编辑", design, "edit", "", "编辑花名册或登记表", designer});
    commands_.add({"refreshForms", "刷新", [this] { RefreshView(); }, "refresh", "", "刷新"});
    commands_.add({"btnML", "目录", [this] { toggleTree(); }, "structure", "", "目录显示"});
    commands_.add({"output", "导出", [report] { report->ExportReport(); }, "output", "", "导出文件"});
    commands_.add({"printview", "预览", [report] { report->PrintPreview(); }, "search", "", "打印预览"});
    commands_.add({"Pprint", "打印", [report] { report->PrintReport(true); }, "print", "Ctrl+P", "打印"});
    commands_.add({"TaoDa", "套打", [report] { report->OverlayPrint(); }, "", "", "只打印数据，用于印好的表格"});
    commands_.add({"setup", "批打", [this] { batchPrint(); }, "roster", "", "批打"});
    commands_.add({"PersonInfor", "信息", [this] { showDetails(); }, "person", "", "信息显示"});
    commands_.add({"exit", "退出", [this] { parentWidget()->close(); }, "exit", "", "退出"});
    commands_.add({"UPrint", "按单位", [this] { printGrouped(1); }});
    commands_.add({"DPrint", "按部门", [this] { printGrouped(2); }});
    auto* print = new QMenu(this);
    commands_.place(print, {"Pprint=正常打印", isOfPersons() ? "UPrint" : "", isOfPersons() ? "DPrint" : ""});
    commands_.add({"print", "打印", {}, "print"})->setMenu(print);
    addNames();
    commands_.setRights(session_.rights());
    ui_->formBar->addWidget(new QLabel("表格："));
    ui_->formBar->addWidget(cboRegistry_);
    commands_.place(ui_->formBar, type_ == Registration
                                      ? QStringList{"new", "refreshForms", "btnML", "edit", "output",
                                                    "printview", "Pprint", "setup", "TaoDa", "PersonInfor",
                                                    "btnjc", "codejc", "exit"}
                                      : QStringList{"new", "refreshForms", "btnML", "edit", "output",
                                                    "printview", "print", "btnjc", "codejc", "exit"});
    // The commands that own a menu have no action of their own, so their buttons must open the
    // menu at a plain click. This has to run after place(), which puts the buttons there.
    for (auto* button : ui_->formBar->findChildren<QToolButton*>())
        if (const QAction* action = button->defaultAction(); action && action->menu())
            button->setPopupMode(QToolButton::InstantPopup);
}

// How units and codes are named in the forms.
void frmRegistry::addNames() {
    // The position in the captions is the kind passed on: 0 is the full name, 1 the short one, and
    // 2 to 6 the five aliases. Inserting a caption would shift the meaning of those after it. The
    // form is filled again at once, since its names are written while it is filled.
    auto* units = new QMenu(this);
    addChoice(*units, {"机构全称", "机构简称", "机构别称1", "机构别称2", "机构别称3", "机构别称4", "机构别称5"}, 0,
              [this](int kind) {
                  ReportPrinter_.setUnitNameKind(kind);
                  FillChosenReport();
              });
    commands_.add({"btnjc", "机构", {}, "unit", "", "机构名称的写法"})->setMenu(units);
    auto* codes = new QMenu(this);
    addChoice(*codes, {"代码全称", "代码简称"}, 0, [this](int kind) {
        ReportPrinter_.setUseShortCodeNames(kind == 1);
        FillChosenReport();
    });
    commands_.add({"codejc", "代码", {}, "", "", "代码名称的写法"})->setMenu(codes);
}

// --- forms and persons to choose ---

void frmRegistry::showCategory() {
    ReportPrinter_.Init(session_.StandardCn, session_.rights());
    commands_.setRights(session_.rights());
    // With -1 no form counts as chosen, so the selection made in ShowQuery() below fills nothing
    // until the user picks one of the new category's forms.
    ReportCode_ = -1;
    ui_->VQXReport1->setSheet({});
    loadForms();
    ShowQuery();
}

// Those of the category that are meant for the user or one of the user's groups.
void frmRegistry::loadForms() {
    cboRegistry_->clear();
    // The lists of users and groups are wrapped in commas before matching: ",li,wang," contains
    // ",li,", but a list with just "wangli" doesn't match the user "li". The user SA gets the
    // forms without this test. The parameters must keep the order of the question marks;
    // CurrentUser is needed three times.
    for (const ado::Row row : session_.StandardCn.Execute(
             "select c.rptcode,c.description from rpt_class c inner join rpt_table t on t.rptcode=c.rptcode "
             "where t.datatype=? and t.rpttype=? and c.applytype like ? and c.filter like ? and (?='SA' or "
             "','+c.username+',' like ? or exists(select 1 from SM_UserGroup g where g.UserName=? and "
             "','+c.groupname+',' like '%,'+g.UserGroup_Name+',%')) order by c.rptcode",
             {isOfPersons() ? 0 : 1, int(type_), "%" + session_.CurrentTypeId + "%",
              "%" + session_.function("") + "%", session_.CurrentUser, "%," + session_.CurrentUser + ",%",
              session_.CurrentUser}))
        cboRegistry_->addItem(row.text("description"), int(row.integer("rptcode")));
    // Looks up the former form among the reloaded ones, so a refresh keeps the choice; if it isn't
    // found, the index is -1 and the box shows its placeholder.
    cboRegistry_->setCurrentIndex(cboRegistry_->findData(ReportCode_));
    if (cboRegistry_->count() == 0) cboRegistry_->setPlaceholderText("这个类别没有表格");
    enableCommands();
}

// All properties are set before LoadTree(), which builds the tree from them. The category goes
// into TypeID for persons and into UnitType for units, with the other one left empty. Persons
// appear as nodes for registration forms alone, as a roster is filled for a whole unit or
// department.
void frmRegistry::loadTree() {
    tree::VQXAddTree& tree = *ui_->AddTree1;
    tree.Cn = &session_.StandardCn;
    tree.UserName = session_.CurrentUser;
    tree.rights = session_.rights();
    tree.TypeID = isOfPersons() ? session_.CurrentTypeId : QString();
    tree.UnitType = isOfPersons() ? QString() : session_.CurrentTypeId;
    tree.CurrentUnit = session_.UserUnitCode;
    tree.ShowPeo = type_ == Registration && isOfPersons();
    tree.ShowStation = isOfPersons() ? type_ == Registration && main_.options().showstation
                                     : session_.CurrentTypeId.startsWith("C9");
    tree.DepHaveChild = main_.options().dephavechild;
    tree.LoadTree();
}

void frmRegistry::ShowQuery() {
    // A roster keeps the tree even after a query, and its fill is narrowed through shown(). A
    // registration form is for one record, so the found ones are listed, and the form is filled
    // again when one of them is picked.
    const bool isFound = !result.isEverybody() && type_ == Registration;
    ui_->choice->setCurrentWidget(isFound ? static_cast<QWidget*>(ui_->List1) : ui_->AddTree1);
    if (isFound) return LoadList();
    loadTree();
    nodeSelected();
}

// Whom the last query found, in the list that stands in the tree's place.
void frmRegistry::LoadList() {
    const QString table = session_.mainSet().name();
    // Keeps the list from reporting a change of its current item while it is rebuilt, which would
    // fill a form for a row that nobody picked.
    const QSignalBlocker quiet(ui_->List1);
    ui_->List1->clear();
    // Units are read with an empty A0100, so that list items have the same two keys for both kinds
    // of category.
    for (const ado::Row row : session_.StandardCn.Execute(
             isOfPersons() ? "select B0110,A0100,A0101 name from " + table + " where B0110+A0100 in (" +
                                 shown() + ") order by B0110,E0122,ID"
                           : "select B0110,'' A0100,B0105 name from " + table + " where B0110 in (" +
                                 shown() + ") order by B0110")) {
        auto* item = new QListWidgetItem(row.text("name").trimmed(), ui_->List1);
        item->setData(keyRole, QStringList{row.text("B0110"), row.text("A0100")});
    }
}

void frmRegistry::nodeSelected() {
    const tree::VQXAddTree& tree = *ui_->AddTree1;
    const TreeNode* node = tree.SelectedNode();
    const QString condition = tree.NodeCondition();
    // The node's condition begins with a column name, so the table is put before it; an empty
    // condition becomes 1=1 to stay valid within a larger where clause.
    treelocal_ = condition.isEmpty() ? "1=1" : session_.mainSet().name() + "." + condition;
    // The root and a missing selection leave the unit empty, which gives a blank registration
    // form. A unit node supplies its own code; a department or person node supplies the unit it
    // belongs to, and its own code goes into the matching field below.
    curB0110_ = !node || node->kind == TreeNode::Root ? QString()
                : node->kind == TreeNode::Unit        ? node->code
                                                      : node->unit;
    curA0100_ = node && node->kind == TreeNode::Person ? node->code : QString();
    curE0122_ = node && node->kind == TreeNode::Department ? node->code : QString();
    FillChosenReport();
}

// --- the form ---

void frmRegistry::chooseForm() {
    ReportCode_ = cboRegistry_->currentData().toInt();
    enableCommands();
    FillChosenReport();
}

void frmRegistry::FillChosenReport() {
    // Selections also arrive while no form is chosen, so this guard makes it harmless to call the
    // method after each of them.
    if (ReportCode_ < 0) return;
    const desktop::BusyPointer busy;
    reports::VqxReport& report = *ui_->VQXReport1;
    // A roster takes the unit, the condition of the records shown and the department. A
    // registration form takes unit and person, where an empty person code means the unit itself;
    // without a unit the form is just prepared, with nobody's data.
    if (type_ == Roster)
        ReportPrinter_.FillRoster(ReportCode_, session_.CurrentTypeId, report, curB0110_, shown(), curE0122_);
    else if (curB0110_.isEmpty())
        ReportPrinter_.PrepareReport(report, ReportCode_);
    else
        ReportPrinter_.FillRegistrationForm(ReportCode_, session_.CurrentTypeId, report, curB0110_, curA0100_);
    enableCommands();
    emit stateChanged();
}

void frmRegistry::enableCommands() {
    const bool isChosen = ReportCode_ >= 0;
    for (const char* key : {"edit", "output", "printview", "Pprint", "print", "setup", "TaoDa", "UPrint", "DPrint"})
        commands_.enable(key, isChosen);
    // Details depend on the selected unit and not on a form, so they are available before one is
    // chosen.
    commands_.enable("PersonInfor", !curB0110_.isEmpty());
}

void frmRegistry::batchPrint() {
    const QString table = session_.mainSet().name();
    std::vector<reports::FrmPD::Entry> entries;
    common::CodeBook& codes = session_.SysCommon.codes();
    for (const ado::Row row : session_.StandardCn.Execute(
             isOfPersons() ? "select B0110,A0100,A0101 name from " + table + " where B0110+A0100 in (" +
                                 shown() + ") order by B0110,E0122,ID"
                           : "select B0110,'' A0100,B0105 name from " + table + " where B0110 in (" +
                                 shown() + ") order by B0110")) {
        const QString unit = row.text("B0110");
        // The second text shows the unit's name for persons. For units the name already stands
        // first, so the code is shown there, and the column is renamed below to match.
        entries.push_back({{unit, row.text("A0100")}, row.text("name").trimmed(),
                           isOfPersons() ? codes.description("UN", unit) : unit});
    }
    if (entries.empty()) {
        MsgBox(this, "所选的机构中没有可打印的记录。", windowTitle());
        return;
    }
    // The dialog calls this with the keys to print. False tells it that nothing was printed, as
    // when no printer is installed.
    const auto print = [this](const std::vector<common::PersonKey>& keys) {
        if (QPrinterInfo::availablePrinterNames().isEmpty()) {
            MsgBox(this, "请先安装好打印机", windowTitle(), Icon::Critical);
            return false;
        }
        QPrinter printer(QPrinter::HighResolution);
        return ReportPrinter_.PrintForms(ReportCode_, session_.CurrentTypeId, keys, printer, {}, this);
    };
    reports::FrmPD dialog(std::move(entries), print, this);
    if (!isOfPersons()) dialog.nameSecondColumn("代码");
    dialog.exec();
}

void frmRegistry::printGrouped(int grouping) {
    ReportPrinter_.PrintRosterGrouped(grouping, ReportCode_, session_.CurrentTypeId, *ui_->VQXReport1,
                                      curB0110_);
}

// A person's category is the current one, while that of a unit is looked up by its code, since the
// tree can hold units of several types. The type then tells which B001 table must have a row for
// the unit; without one there is nothing to show.
void frmRegistry::showDetails() {
    const bool isPerson = isOfPersons() && !curA0100_.isEmpty();
    const QString category =
        isPerson ? session_.CurrentTypeId
                 : session_.StandardCn.value("select DType from sr_department where code=?", {curB0110_})
                       .toString();
    if (!isPerson &&
        !session_.StandardCn
             .value("select B0110 from " + common::SetTable("B001", category).name() + " where B0110=?",
                    {curB0110_})
             .isValid()) {
        MsgBox(this, "此单位没有详细信息!", windowTitle());
        return;
    }
    cards::PersonInfoViewer viewer(this);
    viewer.ShowDetails(session_.StandardCn, category, session_.CurrentUser, curB0110_,
                       isPerson ? curA0100_ : unitItself);
}

void frmRegistry::toggleTree() {
    // isVisibleTo() tells whether the pane itself was hidden, regardless of whether this window is
    // on screen just now.
    ui_->choice->setVisible(!ui_->choice->isVisibleTo(this));
}

// Whatever part is asked for, everything is reloaded. The session comes first because forms and
// tree are read with its user, rights and category.
void frmRegistry::RefreshView(Refresh) {
    session_.refresh();
    loadForms();
    ShowQuery();
}

void frmRegistry::follow(const ViewOptions&) {
    // The exact opposite of isFound in ShowQuery(): the view options affect the tree, so a list of
    // found records is left alone and keeps its current row.
    if (result.isEverybody() || type_ == Roster) ShowQuery();
}

}  // namespace staff
