/*
 * Lets the user choose a form and a person, unit or department, fills the form for them and prints
 * it. A host calls setPapers and then serve, because serve needs the kind and the list of forms to
 * decide between tree and list and to find the usual form. Each selection is stored in curB0110_,
 * curA0100_ and curE0122_, and fill reads these together with ReportCode_ and kind_ to pick the
 * way of filling. Changes by the user first pass mayRefill or mayLeave, so that typed cells aren't
 * lost without a question.
 */
#include "papers/FormDesk.h"

#include <QActionGroup>
#include <QDate>
#include <QLabel>
#include <QMenu>
#include <QToolButton>

#include "cards/PersonInfoViewer.h"
#include "papers/FrmPD.h"
#include "papers/PersonList.h"
#include "reports/RosterColumns.h"
#include "reports/VqxReport.h"
#include "start/EmptyHint.h"
#include "start/SuiteConfig.h"
#include "start/dlgProgress.h"
#include "tree/VQXAddTree.h"
#include "ui_FormDesk.h"

namespace papers {

using desktop::Icon;
using desktop::MsgBox;
using forms::Kind;
using tree::TreeNode;

namespace {

// A choice among several, such as the kind of names. False: the former one stays.
void addChoice(QMenu& menu, const QStringList& captions, const std::function<bool(int)>& choose) {
    // The group is exclusive and has already moved the mark when triggered arrives. chosen
    // therefore remembers the last accepted action, and checking it again undoes a refused click.
    // The index passed to choose is the position in captions, which must not be empty.
    auto* group = new QActionGroup(&menu);
    for (const QString& caption : captions) group->addAction(menu.addAction(caption))->setCheckable(true);
    QAction* first = group->actions().front();
    first->setChecked(true);
    QObject::connect(group, &QActionGroup::triggered, &menu,
                     [group, choose, chosen = first](QAction* action) mutable {
                         if (choose(int(group->actions().indexOf(action)))) chosen = action;
                         chosen->setChecked(true);
                     });
}

}  // namespace

FormDesk::FormDesk(start::SysCommon& services, const QString& title)
    : services_(services),
      ui_(std::make_unique<Ui::FormDesk>()),
      commands_(this, title),
      caption_(new QLabel),
      cboRegistry_(new QComboBox) {
    ui_->setupUi(this);
    ui_->picSplitter->setSizes({265, 900});
    ui_->picSplitter->setStretchFactor(1, 1);
    cboRegistry_->setObjectName("cboRegistry");
    cboRegistry_->setMinimumContentsLength(18);
    ui_->bar->addWidget(caption_);
    ui_->bar->addWidget(cboRegistry_);
    setFocusProxy(cboRegistry_);
    addCommands();
    ui_->VQXReport1->SetInteractive(true);
    auto* hint = new start::EmptyHint(ui_->VQXReport1, "请在上方选择表格，再在左边选择人员或机构。",
                                      [this] { return cboRegistry_->currentIndex() < 0; });
    connect(cboRegistry_, &QComboBox::currentIndexChanged, hint, &start::EmptyHint::follow);
    // activated comes from the user's picks alone, so setCurrentIndex in take and setPapers
    // doesn't lead back into choose. The hint above has to follow those changes too and uses
    // currentIndexChanged.
    connect(cboRegistry_, &QComboBox::activated, this, [this] {
        commands_.run([this] {
            const int code = cboRegistry_->currentData().toInt();
            choose(code);
            // choose may have been refused, or the code may be unknown. The habit is stored just
            // when the form was really taken.
            if (ReportCode_ == code)
                start::SuiteConfig().WriteIni("Papers " + scope_.UserName, usualKey(), QString::number(code));
        });
    });
    connect(ui_->AddTree1, &tree::VQXAddTree::NodeSelected, this, [this] {
        // node_ still holds the former node here, because nodeSelected is what moves it on.
        if (!mayRefill()) return ui_->AddTree1->setCurrentIndex(node_);
        nodeSelected();
        fill();
    });
    connect(ui_->List1, &start::PersonList::currentRowChanged, this, [this] {
        if (!mayRefill()) return goBack();
        takeListed();
        fill();
    });
}

FormDesk::~FormDesk() = default;

// --- commands ---

void FormDesk::addCommands() {
    reports::VqxReport* report = ui_->VQXReport1;
    // isVisibleTo tells whether the pane would show within this desk, even while the window itself
    // is hidden; isVisible would be false then.
    commands_.add({"btnML", "目录", [this] { ui_->choice->setVisible(!ui_->choice->isVisibleTo(this)); },
                   "structure", "", "目录显示"});
    commands_.add({"Fill", "填充", [this] { FillChosenReport(); }, "edit", "", "按现在的数据重新填表"});
    commands_.add({"output", "导出", [report] { report->ExportReport(); }, "output", "", "导出文件"});
    commands_.add({"printview", "预览", [report] { report->PrintPreview(); }, "", "", "打印预览"});
    commands_.add({"Pprint", "打印", [report] { report->PrintReport(true); }, "print", "Ctrl+P", "打印"});
    commands_.add(
        {"TaoDa", "套打", [report] { report->OverlayPrint(); }, "picture", "", "只打印数据，用于印好的表格"});
    commands_.add({"setup", "批打", [this] { batchPrint(); }, "", "", "批量打印"});
    commands_.add({"PersonInfor", "信息", [this] { showDetails(); }, "person", "", "信息显示"});
    commands_.add({"UPrint", "按单位", [this] { printGrouped(1); }});
    commands_.add({"DPrint", "按部门", [this] { printGrouped(2); }});
    auto* print = new QMenu(this);
    commands_.place(print, {"Pprint=正常打印", "UPrint", "DPrint"});
    commands_.add({"print", "打印", {}, "print"})->setMenu(print);
    addNames();
}

// How units and codes are named in the forms.
void FormDesk::addNames() {
    auto* units = new QMenu(this);
    // The position is the kind given to the printer: 0 is the full name, 1 the short one, and 2 to
    // 6 are the five aliases. New captions belong at the end, or the numbers shift.
    addChoice(*units,
              {"机构全称", "机构简称", "机构别称1", "机构别称2", "机构别称3", "机构别称4", "机构别称5"},
              [this](int kind) {
                  if (!mayRefill()) return false;
                  ReportPrinter_.setUnitNameKind(kind);
                  fill();
                  return true;
              });
    commands_.add({"btnjc", "机构", {}, "unit", "", "机构名称的写法"})->setMenu(units);
    auto* codes = new QMenu(this);
    addChoice(*codes, {"代码全称", "代码简称"}, [this](int kind) {
        if (!mayRefill()) return false;
        ReportPrinter_.setUseShortCodeNames(kind == 1);
        fill();
        return true;
    });
    commands_.add({"codejc", "代码", {}, "settings", "", "代码名称的写法"})->setMenu(codes);
}

void FormDesk::placeCommands(const QStringList& keys) {
    commands_.placeAlone(ui_->bar, keys);
    // Runs after the commands are placed, since their buttons must exist by then. A click on a
    // button with a menu opens the menu at once.
    for (auto* button : ui_->bar->findChildren<QToolButton*>())
        if (const QAction* action = button->defaultAction(); action && action->menu())
            button->setPopupMode(QToolButton::InstantPopup);
}

void FormDesk::enableCommands() {
    // Batch and overlay printing need a registration form, and printing by unit or department
    // needs a roster of persons. The details need just a unit, with or without a form.
    const bool isChosen = ReportCode_ >= 0, isForm = kind_ == Kind::Registration;
    for (const char* key : {"Fill", "output", "printview", "Pprint", "print"})
        commands_.enable(key, isChosen);
    for (const char* key : {"setup", "TaoDa"}) commands_.enable(key, isChosen && isForm);
    for (const char* key : {"UPrint", "DPrint"})
        commands_.enable(key, isChosen && kind_ == Kind::Roster && !scope_.isForUnits());
    commands_.enable("PersonInfor", !curB0110_.isEmpty());
}

// --- forms, and for whom ---

void FormDesk::setPapers(Kind kind, const std::vector<Paper>& papers, const QString& caption) {
    kind_ = kind;
    caption_->setText(caption);
    cboRegistry_->clear();
    for (const Paper& paper : papers) cboRegistry_->addItem(paper.name, paper.code);
    cboRegistry_->setPlaceholderText(papers.empty() ? "没有可用的表格" : "请选择");
    // If the new list has a form with the former number, it stays chosen. Otherwise findData gives
    // -1, and both the number and the sheet are cleared, so that nothing is filled for a form that
    // can't be seen in the box.
    cboRegistry_->setCurrentIndex(cboRegistry_->findData(ReportCode_));
    if (cboRegistry_->currentIndex() < 0) {
        ReportCode_ = -1;
        ui_->VQXReport1->setSheet({});
    }
    enableCommands();
}

void FormDesk::choose(int code) {
    // The box already shows the new entry when the user picked it, so a refusal must set it back
    // to the form that is still open.
    if (!mayLeave()) return cboRegistry_->setCurrentIndex(cboRegistry_->findData(ReportCode_));
    take(code);
    fill();
}

void FormDesk::take(int code) {
    cboRegistry_->setCurrentIndex(cboRegistry_->findData(code));
    // A code that isn't in the list becomes -1, the mark for no form. A usual form that the user
    // may no longer choose thus leaves the desk empty.
    ReportCode_ = cboRegistry_->currentIndex() < 0 ? -1 : code;
    if (ReportCode_ >= 0) ReportPrinter_.PrepareReport(*ui_->VQXReport1, ReportCode_);
}

QString FormDesk::usualKey() const {
    // An empty work leaves a space at the end, which trimmed removes: with 0 for the kind and A001
    // for TypeID the key is "0 A001", and with work X it is "0 A001 X".
    return QString("%1 %2 %3").arg(int(kind_)).arg(scope_.TypeID, scope_.work).trimmed();
}

void FormDesk::takeUsual() {
    const int last = start::SuiteConfig().ReadIni("Papers " + scope_.UserName, usualKey()).toInt();
    // A single form is taken whatever was stored. Without a stored number, toInt gives 0, which
    // take turns into no form unless one has that number.
    take(cboRegistry_->count() == 1 ? cboRegistry_->itemData(0).toInt() : last);
}

void FormDesk::serve(const Scope& scope) {
    scope_ = scope;
    // Without a person in the scope the former selection stays for now, and LoadList tries to find
    // it again. loadTree replaces it with the node that is selected after loading.
    if (!scope.person.isEmpty()) {
        curB0110_ = scope.person.unit;
        curA0100_ = scope.person.person;
    }
    ReportPrinter_.Init(*scope.Cn, scope.rights);
    ReportPrinter_.setWithBuffers(scope.withBuffers);
    ReportPrinter_.setPhotos(scope.PhotoCn);
    ui_->VQXReport1->SetConnection(*scope.Cn);
    commands_.setRights(scope.rights);
    const bool isList = scope.listsPersons && kind_ == Kind::Registration;
    // The flag serves as the page number: 0 is the tree, 1 the list.
    ui_->choice->setCurrentIndex(isList);
    setFocusProxy(ui_->choice->currentWidget());
    if (isList)
        LoadList();
    else
        loadTree();
    // A form that is already chosen is kept for the new persons.
    if (!isChosen()) takeUsual();
    fill();
}

void FormDesk::loadTree() {
    tree::VQXAddTree& tree = *ui_->AddTree1;
    tree.setViewer(scope_);
    tree.CurrentUnit = scope_.CurrentUnit;
    tree.ShowPeo = kind_ == Kind::Registration && !scope_.isForUnits();
    tree.PersonQuery = scope_.query;
    tree.ShowStation = scope_.ShowStation;
    tree.DepHaveChild = scope_.DepHaveChild;
    tree.LoadTree();
    if (tree.ShowPeo && !scope_.person.isEmpty()) tree.Locate(scope_.person);
    // Called directly so that the selection matches the new tree before serve fills the form.
    nodeSelected();
}

void FormDesk::nodeSelected() {
    const tree::VQXAddTree& tree = *ui_->AddTree1;
    const TreeNode* node = tree.SelectedNode();
    node_ = tree.currentIndex();
    treelocal_ = tree.TreeLocation();
    // For a unit its own code counts, for nodes below it the unit they belong to. The root or no
    // node leaves all three empty. The department is set just when the node itself is one; a
    // person's node gives unit and person.
    curB0110_ = !node || node->kind == TreeNode::Root ? QString()
                : node->kind == TreeNode::Unit        ? node->code
                                                      : node->unit;
    curA0100_ = node && node->kind == TreeNode::Person ? node->code : QString();
    curE0122_ = node && node->kind == TreeNode::Department ? node->code : QString();
}

// Key query of those whom the place in the tree and the query leave.
QString FormDesk::persons() const {
    const common::SetTable main = scope_.mainSet();
    const QString key = main.key(main.name());
    // The place is put in brackets because it may contain "or". With "1=1", no query and no limit
    // by rights, the condition becomes ((1=1)).
    QStringList all{"(" + treelocal_ + ")"};
    if (!scope_.query.isEmpty()) all << key + " in (" + scope_.query + ")";
    if (const QString allowed = scope_.rights.clause(main); !allowed.isEmpty()) all << allowed;
    return "SELECT " + key + " FROM " + main.name() + " WHERE (" + all.join(" and ") + ")";
}

void FormDesk::LoadList() {
    // Without this, filling the list would emit currentRowChanged, and its handler would ask about
    // typed cells and fill the form in between. serve fills once at the end, and takeListed is
    // called by hand below.
    const QSignalBlocker quiet(ui_->List1);
    treelocal_ = "1=1";  // the tree belongs to other papers
    showListed(*ui_->List1, *scope_.Cn, scope_.mainSet(), persons());
    // current() is still the former selection or the person of the scope, so this must come before
    // takeListed. If that person isn't listed, the first row is taken.
    if (!ui_->List1->choose(current())) ui_->List1->setCurrentRow(0);
    takeListed();
}

void FormDesk::takeListed() {
    const common::PersonKey key = ui_->List1->current();
    curB0110_ = key.unit;
    curA0100_ = key.person;
    // Rows of the list carry no department, and one left from the tree would still be passed to
    // fill.
    curE0122_.clear();
}

// The list is still busy with the click that chose somebody else.
void FormDesk::goBack() {
    QMetaObject::invokeMethod(
        this,
        [this] {
            // takeListed was skipped, so current() is still the former person. Blocked signals
            // keep the way back from asking a second time.
            const QSignalBlocker quiet(ui_->List1);
            ui_->List1->choose(current());
        },
        Qt::QueuedConnection);
}

// --- the form ---

bool FormDesk::mayDiscard() {
    if (!mayLeave()) return false;
    // After a yes the typed cells are dropped, so that the next question finds nothing to ask
    // about.
    ui_->VQXReport1->discard();
    return true;
}

bool FormDesk::mayDiscard(reports::Sheet::Place kept) {
    // The name is looked up by ReportCode_, because the box may already show the form that the
    // user wants to change to.
    return ui_->VQXReport1->mayDiscard(cboRegistry_->itemText(cboRegistry_->findData(ReportCode_)), kept);
}

// The same form takes over the month up to which it computes.
reports::Sheet::Place FormDesk::kept() const {
    return kind_ == Kind::Roster ? computedColumn().headingCell : reports::Sheet::Place();
}

bool FormDesk::mayRefill() {
    // Unlike mayLeave, this leaves out the heading cell of a roster's computed column: a month
    // typed there goes into the next filling and isn't lost.
    return mayDiscard(kept());
}

// What is printed for many is filled from the data.
bool FormDesk::mayPrintAnew() {
    const qsizetype count = ui_->VQXReport1->typedCells(kept());
    return count == 0 ||
           MsgBox(this,
                  QString("每张表都按现在的数据重新填写，手工填写的 %1 格不会印出。是否继续？\n\n"
                          "需要印出时，请选择“否”，然后直接打印这张表。")
                      .arg(count),
                  {}, Icon::Question, desktop::Buttons::YesNo) == desktop::Answer::Yes;
}

void FormDesk::FillChosenReport() {
    if (mayRefill()) fill();
}

void FormDesk::fill() {
    enableCommands();
    // Sent before the return below, so hosts hear of a new selection even when no form is chosen.
    emit selectionChanged();
    if (ReportCode_ < 0) return;
    const desktop::BusyPointer busy;
    reports::VqxReport& report = *ui_->VQXReport1;
    if (kind_ == Kind::Roster)
        fillRoster();
    else if (kind_ == Kind::Statistics)
        ReportPrinter_.FillSummaryTable(report, ReportCode_, scope_.TypeID + "," + scope_.UnitType,
                                        ado::serverTime().toString("yyyy-MM-dd"), curB0110_, persons(),
                                        curE0122_);
    else if (curB0110_.isEmpty())
        ReportPrinter_.PrepareReport(report, ReportCode_);
    else
        ReportPrinter_.FillRegistrationForm(ReportCode_, scope_.TypeID, report, curB0110_, curA0100_);
}

reports::RosterColumns::Column FormDesk::computedColumn() const {
    return reports::RosterColumns(*scope_.Cn).columnOf(ui_->VQXReport1->sheet(), ReportCode_);
}

void FormDesk::fillRoster() {
    reports::VqxReport& report = *ui_->VQXReport1;
    // Looked up before FillRoster writes to the sheet, while the heading is still as the user left
    // it. Number 0 means that the roster has no such column.
    const reports::RosterColumns::Column column = computedColumn();
    if (!ReportPrinter_.FillRoster(ReportCode_, scope_.TypeID, report, curB0110_, persons(), curE0122_) ||
        column.number == 0)
        return;
    reports::RosterColumns columns(*scope_.Cn, scope_.hasBackPay);
    // A roster that was stopped here would lack its amounts.
    report.setSheet(start::finishWithProgress("正在计算...", this, [&] {
        reports::Sheet sheet = report.sheet();  // a large one takes its time to copy
        columns.fill(sheet, ReportCode_, column);
        return sheet;
    }));
    // The wrong rules are gathered while filling, so the object that filled has to tell them.
    columns.tellWrongRules();
}

void FormDesk::batchPrint() {
    if (!mayPrintAnew()) return;
    printMany(*scope_.Cn, scope_.mainSet(), persons(), services_.codes(), this,
              [this](const std::vector<common::PersonKey>& keys) {
                  // Runs for each batch that the dialog starts. When the user cancels the print
                  // job, && skips the printing and false goes back, so the dialog keeps those
                  // persons in its list.
                  start::PrintJob job = reports::printJobFor(ui_->VQXReport1->sheet());
                  return job.ask(this, start::PrintJob::WithoutPrinter) &&
                         ReportPrinter_.PrintForms(ReportCode_, scope_.TypeID, keys, job, {}, this);
              });
}

void FormDesk::printGrouped(int grouping) {
    if (!mayPrintAnew()) return;
    reports::RosterColumns columns(*scope_.Cn, scope_.hasBackPay);
    const reports::RosterColumns::Column column = computedColumn();
    // The lambda holds columns and column by reference; both live until the printing returns. Each
    // sheet handed to it gets its amounts before it's printed.
    ReportPrinter_.PrintRosterGrouped(
        {grouping, persons(), [&](reports::Sheet& sheet) { columns.fill(sheet, ReportCode_, column); }},
        ReportCode_, scope_.TypeID, *ui_->VQXReport1);
    columns.tellWrongRules();
}

void FormDesk::showDetails() {
    const bool isPerson = !curA0100_.isEmpty();
    // A person's category is the one being served, while a unit's is looked up by its code.
    const QString category =
        isPerson ? scope_.TypeID
                 : scope_.Cn->value("select DType from sr_department where code=?", {curB0110_}).toString();
    if (!isPerson &&
        (!common::isId(category) ||
         !scope_.Cn->value("select B0110 from B001" + category + " where B0110=?", {curB0110_}).isValid())) {
        MsgBox(this, "此单位没有详细信息!", "详细信息");
        return;
    }
    cards::PersonInfoViewer viewer(this);
    viewer.Instead = scope_.Instead;
    viewer.ShowDetails({scope_.Cn, scope_.UserName, scope_.rights, category}, current());
}

}  // namespace papers
