/*
 * Shows persons or units on a card laid out by a stored template, and keeps the toolbar, the list
 * of templates and the card in step. The card holds the state that the rest asks for: the
 * template, the edit lock, the current record. RefreshForm fills the list and hands over to
 * Refreshmb, which puts the chosen template on the card. Session, options and the two checks reach
 * the card through apply, which has to run before the card is refreshed. After a command has run,
 * updateCommands sets the buttons by what the card then says.
 */
#include "staff/frm_peombinfo.h"

#include <QCloseEvent>
#include <QMenu>
#include <QToolButton>

#include "cards/CardTemplates.h"
#include "desktop/Programs.h"
#include "desktop/SaveFile.h"
#include "staff/MainForm.h"
#include "staff/frmEditOption.h"
#include "staff/frmListInput.h"
#include "start/SuiteConfig.h"
#include "ui_frm_peombinfo.h"

namespace staff {

using desktop::Icon;
using desktop::MsgBox;

namespace {

// 0 is also what toInt makes of a missing or unreadable entry, so such a setting counts as no
// template. -1 marks an entry of the list that opens the designer and is not put on the card.
constexpr auto designer = "Formsmith";
constexpr int none = 0, newTemplate = -1;  // "(新建模板)" in the list

}  // namespace

frm_peombinfo::frm_peombinfo(MainForm& main)
    : ChildWindow(main),
      ui_(std::make_unique<Ui::frm_peombinfo>()),
      commands_(this, "模板录入"),
      cboCardpad_(new QComboBox) {
    ui_->setupUi(this);
    cboCardpad_->setObjectName("cboCardpad");
    cboCardpad_->setMinimumContentsLength(16);
    cboCardpad_->setPlaceholderText("请选择模板");
    // The box was made without a parent because the toolbar does not exist before setupUi; here
    // the toolbar becomes its owner.
    ui_->Toolbar1->addWidget(cboCardpad_);
    addCommands();
    addAnswers();
    cards::Cardpad& card = *ui_->Cardpad1;
    // The signal comes from a choice of the user, not from setCurrentIndex, so RefreshForm and
    // Refreshmb can set the index without starting this again. What is stored is the template of
    // the card, not the entry of the list: if the card kept the former template, that one is
    // remembered.
    connect(cboCardpad_, &QComboBox::activated, this, [this] {
        commands_.run([this] { Refreshmb(); });
        start::SuiteConfig().WriteIni(session_.ownSection(), lastKey(),
                                      QString::number(ui_->Cardpad1->TemplateID));
    });
    connect(&card, &cards::Cardpad::UndoStateChanged, this, [this](int count) {
        undoCount_ = count;
        updateCommands();
    });
    connect(&card, &cards::Cardpad::RecordChanged, this, &ChildWindow::stateChanged);
    // Queued, so that the card has left its own code before its template is loaded again from
    // here.
    connect(
        &card, &cards::Cardpad::PlaceGone, this,
        [this] {
            session_.refresh();
            apply();
            Refreshmb();
        },
        Qt::QueuedConnection);
    connect(&card, &cards::Cardpad::PopupRequest, this,
            [this](const QPoint& at) { main_.commands()["rowpadPopup"]->menu()->popup(at); });
    // Both checks must be set before showCategory, because apply copies them to the card. The
    // sub-sets come back as closeEvent stored them; the directory starts open.
    commands_["childset"]->setChecked(start::SuiteConfig().ReadIni(session_.section(), "Cardpadsubset") ==
                                      "1");
    commands_["Directory"]->setChecked(true);
    showCategory();
    // Without a template the card is hidden, so the focus goes to the list, where one can be
    // chosen.
    setFocusProxy(hasTemplate() ? static_cast<QWidget*>(&card) : cboCardpad_);
}

// Defined here because unique_ptr can delete the Ui class only where its full type is known.
frm_peombinfo::~frm_peombinfo() = default;

// --- commands ---

void frm_peombinfo::addCommands() {
    cards::Cardpad& card = *ui_->Cardpad1;
    const auto add = [this](const char* key, const char* caption, const char* tip, const char* icon,
                            std::function<void()> step, const QString& right = {},
                            const char* shortcut = "") {
        return commands_.add({key, caption, std::move(step), icon, shortcut, tip, right});
    };
    // In a main set somebody comes or goes, in the list behind too.
    const auto act = [this, &card](void (cards::Cardpad::*change)()) {
        // Wraps one change of the card. The key is taken before the step and compared after it:
        // the list behind is told when another record has become current, and left alone when the
        // same one is.
        return [this, &card, change] {
            const common::PersonKey before = current();
            (card.*change)();
            if (current() != before) main_.list().showChanged();
        };
    };
    add("add", "增加", "增加记录", "add", act(&cards::Cardpad::AddRecord), session_.function("_EDIT_ADD"));
    add("insert", "插入", "插入记录", "insert", act(&cards::Cardpad::InsertRecord),
        session_.function("_EDIT_INSERT"));
    add("delete", "删除", "删除记录", "remove", act(&cards::Cardpad::DeleteRecord),
        session_.function("_EDIT_DELETE"));
    QAction* undo = add("undo", "撤消", "撤消操作", "undo", [&card] { card.UndoEdit(); });
    add("selundoitem", "选取撤消项", "", "", [&card] { card.ShowUndoList(); });
    add("refresh", "刷新", "重新读取模板", "refresh", [this] { RefreshForm(); });
    // A click flips the check before the step runs, so lock() finds the new state there.
    add(
        "lock", "编辑", "编辑状态", "edit", [this] { lock(); }, session_.function("_EDIT"), "F4")
        ->setCheckable(true);
    add("find", "查找", "查找定位", "search", [&card] { card.FindRecord(); });
    add("childset", "子集", "显示子集", "subset", [this] {
        ui_->Cardpad1->ShowSubSets = commands_["childset"]->isChecked();
        ui_->Cardpad1->RefreshSubSets();
    })->setCheckable(true);
    add("Directory", "目录", "显示目录", "structure", [this] {
        ui_->Cardpad1->ShowTree = commands_["Directory"]->isChecked();
        ui_->Cardpad1->RefreshView();
    })->setCheckable(true);
    add("printview", "预览", "打印预览", "", [&card] { card.PrintView(); });
    add("print", "打印", "打印", "print", [&card] { card.DoPrint(true); });
    add("edit", "设计模板", "设计模板", "settings", [this] { design(); })
        ->setVisible(main_.launcher().isThere(designer));
    add("exit", "退出", "退出", "exit", [this] { parentWidget()->close(); });

    auto* steps = new QMenu(this);
    commands_.place(steps, {"selundoitem"});
    undo->setMenu(steps);
    commands_.placeAlone(ui_->Toolbar1,
                         {"refresh", "|", "lock", "add", "insert", "delete", "undo", "|", "find", "childset",
                          "Directory", "|", "printview", "print", "|", "edit", "|", "exit"});
    // The main window may have no such command, and then nothing is inserted. This and the next
    // step come after placeAlone, since they look for "exit" and "undo" on the toolbar.
    if (QAction* reform = main_.commands()["tg"]) ui_->Toolbar1->insertAction(commands_["exit"], reform);
    // The button itself takes back one step, and the arrow beside it opens the menu with the list
    // of steps.
    if (auto* button = qobject_cast<QToolButton*>(ui_->Toolbar1->widgetForAction(undo)))
        button->setPopupMode(QToolButton::MenuButtonPopup);
    connect(&commands_, &start::Commands::done, this, &frm_peombinfo::updateCommands);
}

void frm_peombinfo::addAnswers() {
    answerLike({{"AddRec", "add"},
                {"InsertRec", "insert"},
                {"DeleteRec", "delete"},
                {"undo", "undo"},
                {"selundoitem", "selundoitem"},
                {"Search", "find"}},
               commands_);
    // Both conditions are functions, so they are worked out from the card each time they are
    // asked, not once when the answers are set up.
    const auto isEditing = [this] { return hasTemplate() && !ui_->Cardpad1->LockEdit; };
    const auto isShown = [this] { return hasTemplate(); };
    answer(
        "ToTree", [this] { ui_->Cardpad1->FocusTree(); },
        [this] { return hasTemplate() && ui_->Cardpad1->ShowTree; });
    answer(
        "ToList", [this] { ui_->Cardpad1->setFocus(); }, isShown);
    // The number is the step from the present sub-set. With the sub-sets closed it is dropped:
    // NextSubSet first opens them and passes 0, and the next call, finding them open, passes 1.
    for (const auto& [command, by] : {std::pair("ToSubList", 0), {"NextSubSet", 1}, {"FormerSubSet", -1}})
        answer(
            command,
            [this, by = by] {
                // Read before the trigger, which flips the check. trigger is used and not
                // setChecked, so that the step of the command runs and the card shows the sub-sets
                // before they get the focus.
                const bool isOpen = commands_["childset"]->isChecked();
                if (!isOpen) commands_["childset"]->trigger();
                ui_->Cardpad1->FocusSubSets(isOpen ? by : 0);
            },
            isShown);
    answer(
        "Save", [this] { ui_->Cardpad1->CommitEdit(); }, isEditing);
    answer(
        "Cut", [this] { ui_->Cardpad1->CutCells(); }, isEditing);
    answer(
        "Copy", [this] { ui_->Cardpad1->CopyCells(); }, isShown);
    answer(
        "Paste", [this] { ui_->Cardpad1->PasteCells(); }, isEditing);
    answer(
        "FieldCheck",
        [this] {
            if (agrees("即将对当前页进行指标审核")) ui_->Cardpad1->CheckFields();
        },
        isShown);
    answer(
        "OptionShow",
        [this] {
            cards::Cardpad& card = *ui_->Cardpad1;
            frmEditOption(card, session_, this).exec();
            // The dialog works on the card itself. The checks have to take over its values, or the
            // next apply would write the old ones back to the card.
            commands_["childset"]->setChecked(card.ShowSubSets);
            commands_["Directory"]->setChecked(card.ShowTree);
        },
        isShown);
    answer(
        "exportText", [this] { output(); }, isShown);
}

bool frm_peombinfo::agrees(const QString& question) {
    return MsgBox(this, question, windowTitle(), Icon::Question, desktop::Buttons::OkCancel) ==
           desktop::Answer::Ok;
}

bool frm_peombinfo::hasTemplate() const {
    return ui_->Cardpad1->TemplateID != none;
}

void frm_peombinfo::updateCommands() {
    const bool isShown = hasTemplate(), isEditing = isShown && !ui_->Cardpad1->LockEdit;
    for (const char* key : {"lock", "find", "childset", "Directory", "printview", "print"})
        commands_.enable(key, isShown);
    // These three need two things: they are visible for persons while the result holds everybody,
    // and enabled while the card is unlocked. For units or the answer of a query they are hidden
    // even when editing is on.
    for (const char* key : {"add", "insert", "delete"}) {
        commands_.enable(key, isEditing);
        commands_[key]->setVisible(!session_.isForUnits() && result.isEverybody());
    }
    commands_["lock"]->setVisible(result.isEverybody());
    // The check is derived from the card, so it also goes off when Refreshmb locks the card or no
    // template is shown.
    commands_["lock"]->setChecked(isEditing);
    commands_["undo"]->setVisible(ui_->Cardpad1->UndoMode);
    for (const char* key : {"undo", "selundoitem"}) commands_.enable(key, undoCount_ > 0);
    emit stateChanged();
}

// --- templates ---

void frm_peombinfo::apply() {
    // Sets the properties of the card and the rights of the commands. Each caller refreshes the
    // card afterwards, so that it is drawn by the new values.
    const ViewOptions& options = main_.options();
    cards::Cardpad& card = *ui_->Cardpad1;
    card.setViewer(session_.viewer());
    card.UndoMode = options.undomodel;
    card.IsContractField = options.contract;
    card.ShowStation = session_.showsPosts(options.showstation);
    card.MayAdd = session_.allows("_EDIT_ADD");
    card.MayInsert = session_.allows("_EDIT_INSERT");
    card.MayDelete = session_.allows("_EDIT_DELETE");
    card.ShowTree = commands_["Directory"]->isChecked();
    card.ShowSubSets = commands_["childset"]->isChecked();
    commands_.setRights(session_.rights());
}

void frm_peombinfo::showCategory() {
    apply();
    // With no template on the card, RefreshForm looks for the usual template of the new category
    // instead of keeping the one of the former.
    ui_->Cardpad1->TemplateID = none;
    ui_->Cardpad1->RefreshTemplate();  // nobody of the former category stays
    RefreshForm();
}

void frm_peombinfo::RefreshForm() {
    const int shown = ui_->Cardpad1->TemplateID;
    cboCardpad_->clear();
    for (const cards::CardTemplate& each : cards::cardTemplates(
             session_.StandardCn, session_.CurrentTypeId, session_.program().right, session_.CurrentUser))
        cboCardpad_->addItem(each.name, each.id);
    // Counted before "(新建模板)" is added, so a category with one template opens it without asking.
    // usualTemplate searches the list and therefore needs it filled.
    const int usual = cboCardpad_->count() == 1 ? cboCardpad_->itemData(0).toInt() : usualTemplate();
    if (session_.edition().offersNewTemplate && main_.launcher().isThere(designer))
        cboCardpad_->addItem("(新建模板)", newTemplate);
    // findData gives -1 for a template that is no longer in the list. If template 12 was shown and
    // has gone, nothing is chosen; the first entry follows where the edition opens templates by
    // itself, else Refreshmb shows the hint.
    cboCardpad_->setCurrentIndex(cboCardpad_->findData(hasTemplate() ? shown : usual));
    if (cboCardpad_->currentIndex() < 0 && session_.edition().opensTemplate) cboCardpad_->setCurrentIndex(0);
    Refreshmb();
}

// The one that the options name; else the last one that the user chose for the category.
int frm_peombinfo::usualTemplate() const {
    // The template of the options counts if the list offers it. The remembered one is returned
    // unchecked, since the caller's findData turns an unknown number into no choice.
    const start::SuiteConfig config;
    const int first = config.ReadIni(session_.section(), "TemplateId").toInt();
    return cboCardpad_->findData(first) >= 0 ? first
                                             : config.ReadIni(session_.ownSection(), lastKey()).toInt();
}

QString frm_peombinfo::lastKey() const {
    // One entry for each category, so that a choice among persons does not replace the one among
    // units.
    return "Template " + session_.CurrentTypeId;
}

void frm_peombinfo::open(const common::PersonKey& key) {
    // Somebody who is already current is not opened again, and without a template the card has
    // nothing to show him on.
    if (hasTemplate() && !key.isEmpty() && key != current())
        ui_->Cardpad1->OpenTemplate(key.unit, key.person);
}

void frm_peombinfo::Refreshmb() {
    cards::Cardpad& card = *ui_->Cardpad1;
    const int wanted = cboCardpad_->currentIndex() < 0 ? none : cboCardpad_->currentData().toInt();
    if (wanted == newTemplate) {
        // The entry is no template, so the list goes back to what the card shows before the
        // designer starts; with no template on the card that is no choice at all.
        cboCardpad_->setCurrentIndex(cboCardpad_->findData(card.TemplateID));
        return design();
    }
    // Noted before the template changes, because the same record is to be opened on the new one.
    // An empty card takes the record that is current in the main list.
    const common::PersonKey shown = current().isEmpty() ? main_.list().current() : current();
    const int former = std::exchange(card.TemplateID, wanted);
    const bool wasLocked = card.LockEdit;
    // Another template starts locked, while reloading the same one keeps the mode. With 5 unlocked
    // on the card, choosing 8 locks it and choosing 5 again leaves it open for editing.
    card.LockEdit = card.LockEdit || wanted != former;
    // If the card refuses, template, lock and list must all go back together, or the list would
    // name a template that is not on the card.
    if (!card.RefreshTemplate()) {  // the user stays at a value that waits there
        card.TemplateID = former;
        card.LockEdit = wasLocked;
        cboCardpad_->setCurrentIndex(cboCardpad_->findData(former));
    } else if (hasTemplate() && !shown.isEmpty()) {
        card.OpenTemplate(shown.unit, shown.person);
    }
    card.setVisible(hasTemplate());
    ui_->hint->setVisible(!hasTemplate());
    updateCommands();
}

void frm_peombinfo::lock() {
    // The check means editing and the property means locked, hence the negation.
    ui_->Cardpad1->LockEdit = !commands_["lock"]->isChecked();
    ui_->Cardpad1->RefreshView();
}

void frm_peombinfo::design() {
    // Tested here because there are two ways in: the button and the "(新建模板)" entry.
    if (!session_.SysCommon.allows("SYST_TMPT"))
        return void(MsgBox(this, "你没有此权限!", "提示", Icon::Critical));
    main_.launcher().start(designer, main_.work(), this);
}

// --- what is shown ---

common::PersonKey frm_peombinfo::current() const {
    return {ui_->Cardpad1->CurrentB0110(), ui_->Cardpad1->CurrentA0100()};
}

QString frm_peombinfo::treelocal() const {
    // The key is two letters for the kind of node and then its code. With "UM0102" in a list of
    // persons the column is E0122 and the code 0102. If lower levels count, the condition is like
    // 0102%, which also finds 010203; otherwise it is equal to 0102. Units are always taken with
    // their lower levels.
    const QString key = ui_->Cardpad1->CurrentNodeKey(), code = key.mid(2);
    // No node is chosen: a condition that holds for every record.
    if (key.isEmpty()) return "1=1";
    const QString column = session_.isForUnits() || key.startsWith("UN") ? "B0110"
                           : key.startsWith("UM")                        ? "E0122"
                                                                         : "M9021";
    const bool isWhole = main_.options().dephavechild || session_.isForUnits();
    return session_.mainSet().name() + "." + column +
           (isWhole ? " like " + common::quoted(common::escapedLike(code) + "%")
                    : "=" + common::quoted(code));
}

bool frm_peombinfo::commit() {
    // The order matters: the open cell is written first, and if that fails the newcomer is not
    // settled. Both must succeed for the caller to go on.
    return ui_->Cardpad1->CommitEdit() && ui_->Cardpad1->SettleNewcomer();
}

void frm_peombinfo::dropEmpty() {
    ui_->Cardpad1->DropEmpty();
}

void frm_peombinfo::ShowQuery() {
    ui_->Cardpad1->Condition = result.cxstring();
    ui_->Cardpad1->ShowAllRecords();
    // The result may have changed between everybody and a selection, on which the visible commands
    // depend.
    updateCommands();
}

void frm_peombinfo::RefreshView(Refresh what) {
    // The session comes first, since apply copies viewer and rights from it.
    session_.refresh();
    apply();
    what == List ? ui_->Cardpad1->RefreshView() : void(ui_->Cardpad1->ShowAllRecords());
}

void frm_peombinfo::forgetEdits() {
    ui_->Cardpad1->ForgetEdits();
}

void frm_peombinfo::follow(const ViewOptions&) {
    // apply reads the options from the main window, so the argument is not used.
    apply();
    ui_->Cardpad1->RefreshView();
    updateCommands();
}

// --- paper and files ---

void frm_peombinfo::output() {
    const QString file = desktop::askWhereToSave(this, {.title = "另存为...",
                                                        .name = cboCardpad_->currentText(),
                                                        .kinds = "文本文件 (*.txt);;HTML文件 (*.htm)"});
    if (file.isEmpty()) return;
    if (!ui_->Cardpad1->ExportData(file))
        return void(MsgBox(this, "存文件失败！", windowTitle(), Icon::Warning));
    // The file is already written at this point and stays, even if no program can open it.
    if (!desktop::openDocument(file))
        throw std::runtime_error(("没有能打开此文件的程序：" + file).toStdString());
}

void frm_peombinfo::closeEvent(QCloseEvent* event) {
    // The base class decides first whether the window may close. If it refuses, the window stays
    // and nothing is stored.
    ChildWindow::closeEvent(event);
    if (event->isAccepted())
        start::SuiteConfig().WriteIni(session_.section(), "Cardpadsubset",
                                      commands_["childset"]->isChecked() ? "1" : "0");
}

}  // namespace staff
