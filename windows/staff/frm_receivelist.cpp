/*
 * Shows the records of a received package set by set, so that the user can check them before
 * taking them in or leaving. The constructor builds commands and menu; load must follow to fill
 * the list of sets and prepare the grid. From then on showSet brings the chosen set into the grid,
 * after a choice in the list or a refresh. The grid reads definitions from the session's database
 * and rows from the package's own.
 */
#include "staff/frm_receivelist.h"

#include <QMenuBar>
#include <QPrinterInfo>

#include "desktop/SaveFile.h"
#include "staff/Session.h"
#include "staff/frmReceive.h"
#include "start/Help.h"
#include "start/dlgProgress.h"
#include "ui_frm_receivelist.h"

namespace staff {

using desktop::MsgBox;
using grid::Rowpad;

frm_receivelist::frm_receivelist(Session& session, exchange::RecordPackage& package,
                                 const exchange::ReceivedRecords& records, QWidget* parent)
    : QDialog(parent, Qt::Window),
      session_(session),
      package_(package),
      records_(records),
      ui_(std::make_unique<Ui::frm_receivelist>()),
      commands_(this, "接收数据审批") {
    ui_->setupUi(this);
    addCommands();
    connect(ui_->cmb_zj, &QComboBox::activated, this, [this] { commands_.run([&] { showSet(); }); });
}

// Here the Ui class is complete, as unique_ptr needs to delete it.
frm_receivelist::~frm_receivelist() = default;

void frm_receivelist::addCommands() {
    commands_.add({"find", "查找", [this] { ui_->Rowpad1->FindRecord(); }, "search", "Ctrl+F", "查找"});
    commands_.add({"refresh", "刷新", [this] { showSet(); }, "refresh", "F5", "刷新显示当前记录"});
    commands_.add({"print", "打印", [this] { print(); }, "print", "Ctrl+P", "打印"});
    commands_.add(
        {"help", "帮助", [this] { start::showHelp(session_.program(), this); }, "help", "F1", "获得帮助"});
    commands_.add({"exit", "入库",
                   [this] {
                       // Set before accept ends the dialog, so it already holds when the caller
                       // goes on. The command "sort" rejects and leaves it as it was.
                       mbInput = true;
                       accept();
                   },
                   "receive", "Ctrl+Return", "把这些数据接收到本单位的数据库"});
    commands_.add({"sort", "退出", [this] { reject(); }, "exit", "", "不接收"});
    commands_.add({"mnu_exportconversion", "转换输出(&O)", [this] { exportRows(); }});
    commands_.place(ui_->Toolbar1, {"find", "|", "refresh", "print", "|", "help", "exit", "sort"});
    auto* bar = new QMenuBar(this);
    QMenu* menu = bar->addMenu("信息(&I)");
    menu->setObjectName("mnu_information");
    QAction* category = menu->addAction(common::categoryName(session_.StandardCn, package_.category()));
    category->setObjectName("mnurylb");
    category->setCheckable(true);
    category->setChecked(true);
    // A click would take the check away; this puts it back, so the one category stays marked.
    // setChecked does not emit triggered, so the step does not call itself.
    connect(category, &QAction::triggered, category, [category] { category->setChecked(true); });
    commands_.place(menu, {"|", "mnu_exportconversion", "|", "sort=退出(&X)"});
    layout()->setMenuBar(bar);
}

void frm_receivelist::load() {
    for (const common::NamedSet& set : records_.sets()) ui_->cmb_zj->addItem(set.id + ":" + set.name, set.id);
    ui_->lblFrom->setText(QString("%1发来 %2 %3的信息。请核对，然后选择【入库】。")
                              .arg(origin(package_), QString::number(package_.count()),
                                   package_.isForUnits() ? "个机构" : "人"));
    Rowpad& grid = *ui_->Rowpad1;
    grid.AppPath = session_.AppDir;
    grid.Cn = &session_.StandardCn;
    grid.DataCn = &package_.cn();
    grid.UserName = "SA";
    // The grid itself gets full rights; what this user may not see is left out by showSet through
    // the hidden columns.
    grid.rights = common::Rights::everything();
    grid.TypeID = package_.category();
    grid.AllowRecordEdit = false;
    // Adding the first entry chooses it but does not emit activated, so the first set has to be
    // shown from here. A package without sets leaves the grid unopened.
    if (ui_->cmb_zj->count() > 0) showSet();
}

void frm_receivelist::showSet() {
    Rowpad& grid = *ui_->Rowpad1;
    const QString set = ui_->cmb_zj->currentData().toString();
    // Only what was sent, and what the user sees in his own lists.
    QStringList hidden{session_.hiddenFields()};
    // A field is shown if it was sent, the user may see it and the session does not hide it. If A
    // and B were sent out of A, B and C, and the user has no right to B, then B and C are hidden.
    // A set without an entry here gives an empty list, which hides all its fields.
    const QStringList sent = package_.fields().value(set);
    for (const common::Field& field :
         common::readFields(session_.StandardCn, {set, package_.category()}, common::Rights::everything()))
        if (!sent.contains(field.name) || !session_.rights().seesField(set, field.name)) hidden << field.name;
    // The package has to prepare the rows of this set before the grid opens them.
    start::withProgress("正在读取列表...", this, [&] { package_.prepareList(set); });
    grid.ResetLayout();
    grid.SetID = set;
    grid.ColumnScheme = hidden.join(',');
    grid.OpenData();
    grid.AllowEdit = false;
    grid.ShowData();
    grid.RefreshGrid();
}

void frm_receivelist::print() {
    if (QPrinterInfo::availablePrinterNames().isEmpty())
        return void(MsgBox(this, "请您先安装打印机", "系统提示"));
    if (MsgBox(this, "您确实要打印吗?", "确认打印", desktop::Icon::Question, desktop::Buttons::OkCancel) ==
        desktop::Answer::Ok)
        ui_->Rowpad1->PrintGrid();
}

void frm_receivelist::exportRows() {
    // The entry reads id:name; the part after the first colon is proposed as the file name.
    const QString file = desktop::askWhereToSave(this, {.title = "输出为文件",
                                                        .name = ui_->cmb_zj->currentText().section(':', 1),
                                                        .kinds = "文本文件 (*.txt);;Excel文件 (*.xlsx)"});
    // An empty name means that the user cancelled. The ending decides the format: .xlsx in any
    // case of letters gives a workbook, anything else text.
    if (!file.isEmpty())
        ui_->Rowpad1->ExportData(
            file.endsWith(".xlsx", Qt::CaseInsensitive) ? Rowpad::Workbook : Rowpad::TextFile, file);
}

}  // namespace staff
