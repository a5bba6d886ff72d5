/*
 * Shows the persons of the open business on cards, laid out by a template chosen in the box, and
 * lets the approver take one of them out. load() limits the card to the business and locks it,
 * then RefreshForm() fills the box and Refreshmb() gives the card its template. choose() moves to
 * one person and does nothing until a template is selected. When somebody is taken out,
 * personTakenOut tells the main window, which counts and lists anew.
 */
#include "signoff/frm_peombinfo.h"

#include <QCloseEvent>
#include <QLabel>

#include "desktop/Messages.h"
#include "desktop/Programs.h"
#include "desktop/SaveFile.h"
#include "ui_frm_peombinfo.h"

namespace signoff {

using cards::Cardpad;

namespace {

// The commands that need a template. “exit” isn't among them, so the window can be closed from its
// toolbar even if there is none.
const QStringList keys{"delete", "find", "refresh", "childset", "Directory", "printview", "print", "output"};

}  // namespace

frm_peombinfo::frm_peombinfo(Session& session, QWidget* parent)
    : QMainWindow(parent),
      session_(session),
      ui_(std::make_unique<Ui::frm_peombinfo>()),
      commands_(this, "模板管理"),
      templates_(new QComboBox(this)) {
    ui_->setupUi(this);
    setWindowState(Qt::WindowMaximized);
    templates_->setSizeAdjustPolicy(QComboBox::AdjustToContents);
    auto* caption = new QLabel("模板(&M) ", this);
    caption->setBuddy(templates_);
    ui_->bandTemplate->addWidget(caption);
    ui_->bandTemplate->addWidget(templates_);
    addCommands();
    connect(templates_, &QComboBox::currentIndexChanged, this,
            [this] { commands_.run([this] { Refreshmb(); }); });
}

frm_peombinfo::~frm_peombinfo() = default;

void frm_peombinfo::addCommands() {
    Cardpad* card = ui_->Cardpad;
    // Ties a checkable command to a flag of the card: the first state is read from the card, and a
    // click writes the flag and then calls update to show it. The command must have been added
    // before, which is why the two calls stand below the list.
    const auto pressed = [this, card](const char* key, bool Cardpad::*shown, void (Cardpad::*update)()) {
        QAction* action = commands_[key];
        action->setCheckable(true);
        action->setChecked(card->*shown);
        // Captures copies, as the references to this function's arguments would be gone by the
        // time of the click. triggered comes from the user and not from setChecked() above.
        connect(action, &QAction::triggered, this, [=](bool on) {
            card->*shown = on;
            (card->*update)();
        });
    };
    commands_.add({"find", "查找", [card] { card->FindRecord(); }, "search", "Ctrl+F", "查找"});
    commands_.add({"refresh", "刷新", [card] { card->Reload(); }, "refresh", "F5", "刷新显示当前记录"});
    commands_.add({"delete", "删除", [this] { takeOut(); }, "remove", "", "把显示的人员移出这项业务"});
    commands_.add({"childset", "子集"});
    commands_.add({"Directory", "目录"});
    commands_.add({"printview", "预览", [card] { card->PrintView(); }});
    commands_.add({"print", "打印", [card] { card->DoPrint(true); }, "", "Ctrl+P", "打印"});
    commands_.add({"output", "另存为…", [this] { output(); }});
    commands_.add({"exit", "退出", {}, "exit", "Ctrl+W"});
    connect(commands_["exit"], &QAction::triggered, this, &QWidget::close, Qt::QueuedConnection);
    pressed("childset", &Cardpad::ShowSubSets, &Cardpad::RefreshSubSets);
    pressed("Directory", &Cardpad::ShowTree, &Cardpad::RefreshView);
    commands_.placeAlone(ui_->Toolbar1, {"delete", "|", "find", "refresh", "|", "childset", "Directory", "|",
                                         "printview", "print", "output", "|", "exit"});
}

void frm_peombinfo::load() {
    Cardpad& card = *ui_->Cardpad;
    card.setViewer(session_.viewer());
    // Condition, viewer and lock must be set before RefreshForm(), which already loads a template.
    card.Condition = session_.CurrentBusiness->scope();
    card.LockEdit = true;  // the records of the persons aren't part of the approval
    templates_->setFocus();
    RefreshForm();
}

void frm_peombinfo::choose(const common::PersonKey& person) {
    if (templates_->currentIndex() >= 0 && !person.person.isEmpty())
        ui_->Cardpad->OpenTemplate(person.unit, person.person);
}

// Those for approvals; an office without any has the cards of its persons.
void frm_peombinfo::RefreshForm() {
    const auto read = [this](const char* function) {
        return session_.MainCn.Execute(
            "select mb_id,mb_hzname from mb_basicinfo where mb_applyflag=? and mb_fun_id=? order by mb_id",
            {session_.PersonType, function});
    };
    ado::Recordset rows = read("FUNC_SALY");
    if (rows.RecordCount() == 0) rows = read("FUNC_WORK");
    {
        // The first entry added to an empty box becomes the current one and would signal it.
        // Refreshmb() is called once below instead.
        const QSignalBlocker quiet(templates_);
        for (const ado::Row row : rows) templates_->addItem(row.text(1), int(row.integer(0)));
        templates_->setCurrentIndex(rows.RecordCount() > 0 ? 0 : -1);
    }
    SetButtonsEnabled(rows.RecordCount() > 0);
    Refreshmb();
}

void frm_peombinfo::Refreshmb() {
    Cardpad& card = *ui_->Cardpad;
    const int chosen = templates_->currentData().toInt();
    // Without a selection chosen would be 0, so the index is tested too. A template that is shown
    // already isn't loaded again.
    if (templates_->currentIndex() < 0 || card.TemplateID == chosen) return;
    card.TemplateID = chosen;
    card.RefreshTemplate();
}

void frm_peombinfo::SetButtonsEnabled(bool on) {
    ui_->Cardpad->setVisible(on);
    for (const QString& key : keys) commands_.enable(key, on);
}

// The approver may take somebody out of the business, but never his records.
void frm_peombinfo::takeOut() {
    Cardpad& card = *ui_->Cardpad;
    const common::PersonKey person{card.CurrentB0110(), card.CurrentA0100()};
    if (person.person.isEmpty()) return;
    // Asked for the name alone; nothing is decided by it. Without a name value(0) gives an empty
    // string.
    const QString name = session_.CurrentBusiness->choice(false, {person}).names.value(0);
    if (desktop::MsgBox(this, {.text = "将“" + name + "”移出这项业务？审批结果会告诉上报单位，他没有通过。",
                               .title = "删除",
                               .icon = desktop::Icon::Question,
                               .buttons = desktop::Buttons::YesNo,
                               .loses = true}) != desktop::Answer::Yes)
        return;
    session_.CurrentBusiness->takeOut(person);
    // Reached only if takeOut() didn't throw. The main window's count and list are renewed before
    // the card goes on; showPresent() deletes the comparison window but must leave this one, whose
    // method is still running.
    emit personTakenOut();
    card.ShowAllRecords();
}

void frm_peombinfo::output() {
    const QString path = desktop::askWhereToSave(
        this, {.title = "另存为...",
               .name = templates_->currentText(),
               .kinds = "文本文件 (*.txt);;HTML文件 (*.htm);;Excel文件 (*.xlsx);;PDF文件 (*.pdf)"});
    if (path.isEmpty()) return;
    if (!ui_->Cardpad->ExportData(path))
        return void(desktop::MsgBox(this, "存文件失败！", windowTitle(), desktop::Icon::Warning));
    // The file is saved by now, so this error concerns the opening alone.
    if (!desktop::openDocument(path))
        throw std::runtime_error(("没有能打开此文件的程序：" + path).toStdString());
}

void frm_peombinfo::closeEvent(QCloseEvent* event) {
    // If the card refuses to unload, the window stays open.
    event->setAccepted(ui_->Cardpad->UnloadData());
}

}  // namespace signoff
