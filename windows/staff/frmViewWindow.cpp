#include "staff/frmViewWindow.h"

#include <QCloseEvent>
#include <QMenu>
#include <QSignalBlocker>
#include <QToolButton>

#include "common/MediaStore.h"
#include "common/Records.h"
#include "files/Files.h"
#include "grid/RowpadModel.h"
#include "papers/PersonList.h"
#include "staff/FloatingPhoto.h"
#include "staff/MainForm.h"
#include "staff/frmListInput.h"
#include "start/SuiteConfig.h"
#include "ui_frmViewWindow.h"

namespace staff {

using cards::Keyform;
using common::PersonKey;
using tree::TreeNode;

frmViewWindow::frmViewWindow(MainForm& main)
    : ChildWindow(main), ui_(std::make_unique<Ui::frmViewWindow>()), commands_(this, "视图显示") {
    ui_->setupUi(this);
    ui_->img_Width->setStretchFactor(1, 1);
    ui_->img_Height->setStretchFactor(0, 1);
    focused_ = ui_->hnd_main;
    photo_ = new FloatingPhoto(ui_->hnd_main);
    photo_->hide();
    addCommands();
    connectCard(*ui_->hnd_main);
    connectCard(*ui_->hnd_child);

    connect(ui_->AddTree1, &tree::VQXAddTree::NodeClick, this,
            [this](const TreeNode* node) { choose(*node); });
    connect(ui_->hnd_main, &Keyform::PlaceGone, this, [this] {
        loadTree();
        notePlace();
        ui_->hnd_main->NodePath = place_;  // for the next one
    });
    connect(
        ui_->AddTree1, &tree::VQXAddTree::PlaceGone, this,
        [this] {
            loadTree();
            if (const TreeNode* node = ui_->AddTree1->SelectedNode()) choose(*node);
        },
        Qt::QueuedConnection);
    connect(ui_->datalst_ID, &start::PersonList::currentRowChanged, this, [this](int row) {
        if (row >= 0) goTo(ui_->datalst_ID->keyAt(row));
    });
    connect(ui_->cmb_SetID, &QComboBox::activated, this, &frmViewWindow::showSubSet);
    connect(ui_->chk_Grid, &QCheckBox::clicked, this, &frmViewWindow::showPanel);
    connect(ui_->cmd_Cancelpic_Child, &QToolButton::clicked, commands_["child"], &QAction::trigger);
    int direction = 0;
    for (QToolButton* button : {ui_->cmd_RsMove0, ui_->cmd_RsMove1, ui_->cmd_RsMove2, ui_->cmd_RsMove3})
        connect(button, &QToolButton::clicked, this, [this, to = direction++] {
            ui_->hnd_child->RsMove(Keyform::Direction(to));
            updateCommands();
        });

    const start::SuiteConfig config;
    const QString kind = session_.isForUnits() ? "Unit" : "Person";
    ui_->img_Width->setSizes({config.number(kind + "TreeWidth", 3600) / start::twipsPerPixel, 900});
    ui_->img_Height->setSizes({config.number(kind + "SplitTop", 6000) / start::twipsPerPixel, 300});
    commands_["child"]->setChecked(config.number(kind + "ShowChild") != 0);
    ui_->chk_Grid->setChecked(config.number(kind + "ShowGrid") != 0);
    commands_["view"]->setChecked(true);
    showCategory();
}

frmViewWindow::~frmViewWindow() = default;

// --- commands ---

void frmViewWindow::addCommands() {
    const auto add = [this](const char* key, const char* caption, const char* tip, const char* icon,
                            std::function<void()> step, const QString& right = {},
                            const char* shortcut = "") {
        return commands_.add({key, caption, std::move(step), icon, shortcut, tip, right});
    };
    add("new", "设置视图", "设置视图", "settings", [this] { ui_->hnd_main->SetupView(); });
    add(
        "add", "增加", "增加记录", "add", [this] { this->add(); }, session_.function("_EDIT_ADD"));
    add(
        "edit", "编辑", "编辑信息", "edit", [this] { edit(); }, session_.function("_EDIT"), "F4")
        ->setCheckable(true);
    QAction* undo = add("undo", "撤消", "撤消操作", "undo", [this] { focused_->Undo(false); });
    add("selundoitem", "选取撤消项", "", "", [this] { focused_->Undo(true); });
    add("save", "保存", "保存信息", "save", [this] {
        focused_->Save();
        focused_->setFocus();
    });
    add("child", "子集", "子集", "subset", [this] { showPanel(); })->setCheckable(true);
    add("view", "目录", "查看信息", "structure", [this] { updateCommands(); })->setCheckable(true);
    add("cx", "定位", "查找定位", "search", [this] { find(); });
    add("potho", "照片", "显示照片", "picture", [this] {
        photo_->setVisible(commands_["potho"]->isChecked());
        showPhoto();
    })->setCheckable(true);
    add("exit", "退出", "退出", "exit", [this] { parentWidget()->close(); });

    auto* steps = new QMenu(this);
    commands_.place(steps, {"selundoitem"});
    undo->setMenu(steps);
    commands_.placeAlone(ui_->Toolbar1, {"new", "|", "add", "edit", "undo", "save", "child", "|", "view",
                                         "cx", "|", "potho", "|", "exit"});
    if (auto* button = qobject_cast<QToolButton*>(ui_->Toolbar1->widgetForAction(undo)))
        button->setPopupMode(QToolButton::MenuButtonPopup);
    connect(&commands_, &start::Commands::done, this, &frmViewWindow::updateCommands);
    answer("Search", [this] { find(); });
    answer("ToTree", [this] { ui_->whom->currentWidget()->setFocus(); });
    answer("ToList", [this] { ui_->hnd_main->setFocus(); });
    const auto mayOpen = [this] {
        return !current().isEmpty() && ui_->cmb_SetID->count() > 0 &&
               ui_->hnd_main->InputType != cards::Adding;
    };
    const auto openPanel = [this] {
        commands_["child"]->setChecked(true);
        showPanel();
        (ui_->chk_Grid->isChecked() ? static_cast<QWidget*>(ui_->tdb_Data) : ui_->hnd_child)->setFocus();
    };
    answer("ToSubList", openPanel, mayOpen);
    for (const auto& [command, by] : {std::pair("NextSubSet", 1), {"FormerSubSet", -1}})
        answer(
            command,
            [this, openPanel, by = by] {
                const int count = ui_->cmb_SetID->count();
                if (isPanelOpen())
                    ui_->cmb_SetID->setCurrentIndex((ui_->cmb_SetID->currentIndex() + by + count) % count);
                openPanel();
            },
            mayOpen);
    answerLike({{"AddRec", "add"}, {"undo", "undo"}, {"selundoitem", "selundoitem"}, {"Save", "save"}},
               commands_);
}

void frmViewWindow::updateCommands() {
    const bool isList = !result.isEverybody();
    const Keyform &main = *ui_->hnd_main, &child = *ui_->hnd_child;
    for (const char* key : {"add", "edit", "save"}) commands_[key]->setVisible(!isList);
    commands_.enable("add", !isRoot_ && (focused_ == &child || !session_.isForUnits()));
    commands_["edit"]->setChecked(focused_->InputType == cards::Editing);
    commands_.enable("edit", focused_->InputType != cards::Adding && !current().isEmpty());
    commands_.enable("save", focused_->InputType != cards::Viewing);
    commands_["undo"]->setVisible(main.UndoMode);
    for (const char* key : {"undo", "selundoitem"}) commands_.enable(key, undoable_.contains(focused_));
    commands_.enable("child", ui_->cmb_SetID->count() > 0);
    ui_->whom->setVisible(commands_["view"]->isChecked());
    commands_["cx"]->setVisible(commands_["view"]->isChecked());
    const bool isCard = ui_->rows->currentWidget() == &child && child.InputType != cards::Adding;
    const std::pair<QToolButton*, bool> moves[]{{ui_->cmd_RsMove0, child.GetTop()},
                                                {ui_->cmd_RsMove1, child.GetPrev()},
                                                {ui_->cmd_RsMove2, child.GetNext()},
                                                {ui_->cmd_RsMove3, child.GetLast()}};
    for (const auto& [button, isPossible] : moves) {
        button->setVisible(isCard);
        button->setEnabled(isPossible);
    }
    emit stateChanged();
}

void frmViewWindow::connectCard(Keyform& card) {
    connect(&card, &Keyform::GotFocus, this, [this, &card] {
        focused_ = &card;
        updateCommands();
    });
    connect(&card, &Keyform::UndoStateChanged, this, [this, &card](bool isPossible) {
        isPossible ? void(undoable_.insert(&card)) : void(undoable_.remove(&card));
        updateCommands();
    });
    connect(&card, &Keyform::InputTypeChanged, this, &frmViewWindow::updateCommands);
    connect(&card, &Keyform::DataSaved, this, &frmViewWindow::saved);
}

// --- settings ---

void frmViewWindow::apply() {
    const ViewOptions& options = main_.options();
    for (Keyform* card : {ui_->hnd_main, ui_->hnd_child}) {
        card->setViewer(session_.viewer());
        card->FunctionCode = session_.function("");
        card->PostCaption = session_.category().isOfPosts ? "岗位" : "";
        card->AutoFieldCheck = options.autofieldcheck;
        card->UndoMode = options.undomodel;
        card->IsContractField = options.contract;
    }
    const QString main = session_.mainSet().set();
    ui_->hnd_main->SetID = session_.rights().T_Priv.has(main) ? main : QString();
    tree::VQXAddTree& tree = *ui_->AddTree1;
    tree.setViewer(session_.viewer());
    tree.CurrentUnit = session_.UserUnitCode;
    tree.ShowPeo = !session_.isForUnits();
    tree.ShowStation = session_.showsPosts(options.showstation);
    tree.DepHaveChild = options.dephavechild;
    commands_.setRights(session_.rights());
}

void frmViewWindow::loadSets() {
    const QString former = chosenSet();
    ui_->cmb_SetID->clear();
    for (const common::NamedSet& set : session_.sets())
        if (!set.isMain()) ui_->cmb_SetID->addItem(set.id + ":" + set.name, set.id);
    ui_->cmb_SetID->setCurrentIndex(std::max(ui_->cmb_SetID->findData(former), 0));
}

void frmViewWindow::showCategory() {
    apply();
    loadSets();
    for (Keyform* card : {ui_->hnd_main, ui_->hnd_child}) {
        card->InputType = cards::Viewing;
        card->B0110 = card->A0100 = QString();
    }
    ui_->AddTree1->LoadTree();
    notePlace();
    ShowQuery();
    ui_->hnd_main->RefreshData();
    showPanel();
}

void frmViewWindow::follow(const ViewOptions&) {
    apply();
    ui_->AddTree1->LoadTree();
    ui_->hnd_main->RefreshData();
    if (isPanelOpen()) ui_->hnd_child->RefreshData();
    updateCommands();
}

void frmViewWindow::forgetEdits() {
    for (cards::Keyform* card : {ui_->hnd_main, ui_->hnd_child}) card->ForgetEdits();
}

void frmViewWindow::RefreshView(Refresh what) {
    session_.refresh();
    apply();
    if (what != List || !session_.isForUnits()) ui_->AddTree1->LoadTree();  // which shows persons too
    if (what == Tree) return;
    if (!result.isEverybody()) ShowQuery();
    followMoved();
    selectShown();
    ui_->hnd_main->RefreshData();
    showPanel();
    showPhoto();
}

void frmViewWindow::RefreshOnActivate() {
    if (ui_->hnd_main->InputType == cards::Adding) return;
    RefreshView(Tree);
    followMoved();
}

void frmViewWindow::ShowQuery() {
    const QSignalBlocker quiet(ui_->datalst_ID);
    const bool isList = !result.isEverybody();
    ui_->whom->setCurrentIndex(isList);
    if (isList)
        papers::showListed(*ui_->datalst_ID, session_.StandardCn, session_.mainSet(), shown());
    else
        ui_->datalst_ID->setPersons({});
    selectShown();
    updateCommands();
}

// --- from one to the next ---

// After a save the card has the keys of the new person, but waits for the next one.
PersonKey frmViewWindow::current() const {
    const Keyform& card = *ui_->hnd_main;
    return card.InputType == cards::Adding ? PersonKey() : PersonKey{card.B0110, card.A0100};
}

bool frmViewWindow::commit() {
    return ui_->hnd_main->CommitEdit() && ui_->hnd_child->CommitEdit();
}

void frmViewWindow::open(const PersonKey& key, const QString& set) {
    if (const int place = ui_->cmb_SetID->findData(set); place >= 0) {
        ui_->cmb_SetID->setCurrentIndex(place);
        commands_["child"]->setChecked(true);
    }
    goTo(key);
    selectShown();
    ui_->hnd_main->setFocus();
}

void frmViewWindow::notePlace() {
    const tree::VQXAddTree& tree = *ui_->AddTree1;
    treelocal_ = tree.TreeLocation();
    place_ = tree.NodePath();
    isRoot_ = tree.SelectedNode() && tree.SelectedNode()->kind == TreeNode::Root;
}

// Among those of the query while its answer is shown.
void frmViewWindow::find() {
    tree::VQXAddTree& tree = *ui_->AddTree1;
    const QString wanted = result.isEverybody() || session_.isForUnits() ? QString() : result.cxstring();
    if (tree.PersonQuery != wanted) {
        tree.PersonQuery = wanted;
        tree.LoadTree();
    }
    tree.FindNode();
}

void frmViewWindow::choose(const TreeNode& node) {
    if (!result.isEverybody() && node.kind == TreeNode::Person) {  // found; the list stays as it is
        goTo({node.unit, node.code});
        return selectShown();
    }
    notePlace();
    if (node.kind == TreeNode::Person)
        goTo({node.unit, node.code});
    else
        goTo(session_.isForUnits() && !isRoot_ ? PersonKey{node.code, {}} : PersonKey());
    updateCommands();
}

void frmViewWindow::goTo(const PersonKey& key) {
    Keyform& main = *ui_->hnd_main;
    if (key == current() && main.InputType != cards::Adding) return;
    if (!commit()) {
        selectShown();
        return focused_->setFocus();  // he goes on typing
    }
    const PersonKey now = followed(key);
    if (main.InputType != cards::Viewing && !session_.isForUnits())
        ui_->AddTree1->UpdatePersonNode(main.B0110, main.A0100);  // it may have been saved just now
    if (main.InputType == cards::Adding) main.InputType = cards::Viewing;
    main.B0110 = now.unit;
    main.A0100 = now.person;
    main.ShowRecord();
    if (now != key) selectShown();
    showPhoto();
    showPanel();
}

// His unit may have another code by now.
PersonKey frmViewWindow::followed(const PersonKey& key) {
    const PersonKey now = common::Records(session_.StandardCn, session_.mainSet()).present(key);
    if (now != key || !(key.isEmpty() || ui_->AddTree1->nodes().find(key.unit).isValid())) loadTree();
    return now;
}

// Another program has changed the organisation, and with it the rights.
void frmViewWindow::loadTree() {
    session_.refresh();
    apply();
    ui_->AddTree1->LoadTree();
}

// Who was moved meanwhile stays in front, at the new place. Who has gone gives way to the one that the tree
// has chosen instead.
void frmViewWindow::followMoved() {
    const PersonKey key = current();
    if (key.isEmpty() || session_.isForUnits()) return;
    tree::VQXAddTree& tree = *ui_->AddTree1;
    const QString from = "select B0110 from " + session_.mainSet().name() + " where A0100=?";
    if (session_.StandardCn.value(from + " and B0110=?", {key.person, key.unit}).isValid()) return;
    const QString unit = session_.StandardCn.value(from, {key.person}).toString();
    const bool isThere = !unit.isEmpty() && tree.Locate({unit, key.person});
    if (tree.SelectedNode() && (isThere || result.isEverybody()))
        choose(*tree.SelectedNode());
    else
        goTo({});
}

void frmViewWindow::selectShown() {
    const PersonKey key = current();
    const QSignalBlocker quiet(ui_->datalst_ID);
    if (key.isEmpty()) return;
    // Nobody looks at the tree while a query's answer stands in its place.
    if (ui_->datalst_ID->choose(key) || !result.isEverybody()) return;
    session_.isForUnits() ? ui_->AddTree1->Locate(key.unit) : ui_->AddTree1->Locate(key);
    notePlace();
}

void frmViewWindow::showPhoto() {
    if (photo_->isHidden()) return;
    photo_->setPhoto(
        current().isEmpty()
            ? QByteArray()
            : common::MediaStore(session_.StandardCn, session_.CurrentTypeId, current()).content(1));
}

// --- entry ---

void frmViewWindow::addTo(const PersonKey& key, const QString& set, const QString& place) {
    open(key, set);
    if (key.isEmpty()) ui_->AddTree1->Locate(place);
    notePlace();
    focused_ = key.isEmpty() || !isPanelOpen() ? ui_->hnd_main : ui_->hnd_child;
    add();
}

void frmViewWindow::add() {
    Keyform& card = *focused_;
    card.InputType = cards::Adding;
    if (&card == ui_->hnd_child) {
        ui_->chk_Grid->setChecked(false);
    } else {
        card.B0110 = card.A0100 = QString();
        card.NodePath = place_;
    }
    card.RefreshData();
    showPhoto();
    showPanel();
    card.setFocus();
}

void frmViewWindow::edit() {
    Keyform& card = *focused_;
    card.InputType = commands_["edit"]->isChecked() ? cards::Editing : cards::Viewing;
    ui_->chk_Grid->setChecked(ui_->chk_Grid->isChecked() && &card != ui_->hnd_child);
    card.RefreshData();
    showPanel();
    applyColours();
    card.setFocus();
}

// Fields of one card may be shown on the other.
void frmViewWindow::saved() {
    Keyform& card = *ui_->hnd_main;
    card.B0110 = followed({card.B0110, card.A0100}).unit;
    if (!session_.isForUnits()) ui_->AddTree1->UpdatePersonNode(card.B0110, card.A0100);
    if (card.InputType == cards::Adding) main_.list().showChanged();
    card.RefreshData();
    if (isPanelOpen()) {
        ui_->hnd_child->B0110 = card.B0110;  // another code, or as before
        ui_->hnd_child->RefreshData();
    }
    updateCommands();
}

// --- sub-sets ---

QString frmViewWindow::chosenSet() const {
    return ui_->cmb_SetID->currentData().toString();
}

bool frmViewWindow::isPanelOpen() const {
    return commands_["child"]->isChecked() && !current().isEmpty() && ui_->cmb_SetID->count() > 0 &&
           ui_->hnd_main->InputType != cards::Adding;
}

void frmViewWindow::showPanel() {
    ui_->pic_ChildSetID->setVisible(isPanelOpen());
    if (isPanelOpen())
        showSubSet();
    else
        focused_ = ui_->hnd_main;
    updateCommands();
}

void frmViewWindow::showSubSet() {
    Keyform& child = *ui_->hnd_child;
    const PersonKey key = current();
    if (child.InputType == cards::Adding && PersonKey{child.B0110, child.A0100} != key)
        child.InputType = cards::Viewing;
    child.SetID = chosenSet();
    child.B0110 = key.unit;
    child.A0100 = key.person;
    child.ShowRecord();
    ui_->cmb_SetID->setCurrentIndex(ui_->cmb_SetID->findData(child.SetID));  // the user may have stayed
    if (ui_->chk_Grid->isChecked()) ui_->tdb_Data->fill(child);
    ui_->rows->setCurrentIndex(ui_->chk_Grid->isChecked());
    updateCommands();
}

// Colours that an office has set beside the programs.
void frmViewWindow::applyColours() {
    const QString card = focused_ == ui_->hnd_main ? "hnd_Main" : "hnd_Child";
    const auto colour = [&](const char* kind) {
        bool isNumber = false;
        const QString text = files::readText(files::findFile(session_.AppDir, card + kind + "Color.TXT"));
        const int value = int(text.trimmed().toDouble(&isNumber));
        return isNumber ? std::optional(value) : std::nullopt;
    };
    const std::optional<int> back = colour("Back"), text = colour("Fore");
    if (back) focused_->SetBackColor(*back);
    if (text) focused_->SetForeColor(*text);
    if (focused_ == ui_->hnd_child)
        ui_->tdb_Data->setColours(back ? grid::colourOf(*back) : QColor(),
                                  text ? grid::colourOf(*text) : QColor());
}

void frmViewWindow::closeEvent(QCloseEvent* event) {
    ChildWindow::closeEvent(event);
    if (!event->isAccepted()) return;
    const start::SuiteConfig config;
    const QString kind = session_.isForUnits() ? "Unit" : "Person";
    config.setNumber(kind + "TreeWidth", ui_->img_Width->sizes().value(0) * start::twipsPerPixel);
    config.setNumber(kind + "SplitTop", ui_->img_Height->sizes().value(0) * start::twipsPerPixel);
    config.setNumber(kind + "ShowChild", commands_["child"]->isChecked());
    config.setNumber(kind + "ShowGrid", ui_->chk_Grid->isChecked());
}

}  // namespace staff
