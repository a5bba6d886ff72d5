/*
 * Runs a modal dialog that handles two views at once: the one the card uses, held by reference in
 * view_, and the one named in txtDefault, which follows the selection in the list. Commands read
 * txtDefault or the selected row, change the database through view_ and then fill the list again.
 * The card's view is replaced in use() or edit(), and both set isChanged_. choose() hands that
 * flag to the caller however the dialog was closed.
 */
#include "cards/frmViewName.h"

#include "cards/ViewDialogs.h"
#include "desktop/Messages.h"
#include "start/SuiteConfig.h"
#include "ui_frmViewName.h"

namespace cards {

using desktop::Answer;
using desktop::MsgBox;

// Both view and settings are kept as references and must outlive the dialog. What use() and edit()
// assign to view_ lands directly in the caller's object.
frmViewName::frmViewName(clsViewParameters& view, const CardSettings& settings, QWidget* parent)
    : QDialog(parent), view_(view), settings_(settings), ui_(std::make_unique<Ui::frmViewName>()) {
    ui_->setupUi(this);
    ui_->LblSet->setText("当前指标集：" + settings.SetID + "  当前类别：" + settings.TypeID);
    ui_->txtDefault->setText(view.ViewName);
    ui_->boxNew->setEnabled(false);

    connect(ui_->lstViewName, &QTreeWidget::itemSelectionChanged, this, &frmViewName::showChosen);
    // While the box is ticked, the list and the name are out of reach, and apply() takes the empty
    // name whatever txtDefault still says.
    connect(ui_->chkDefault, &QCheckBox::toggled, ui_->lstViewName, &QWidget::setDisabled);
    connect(ui_->chkDefault, &QCheckBox::toggled, ui_->txtDefault, &QWidget::setDisabled);
    connect(ui_->cmdNew, &QPushButton::clicked, this, [this] {
        ui_->boxNew->setEnabled(true);
        ui_->txtNewName->setFocus();
    });
    const std::pair<QPushButton*, void (frmViewName::*)()> commands[]{{ui_->cmdCreate, &frmViewName::create},
                                                                      {ui_->cmdDelete, &frmViewName::remove},
                                                                      {ui_->cmdClear, &frmViewName::clear},
                                                                      {ui_->cmdApply, &frmViewName::apply}};
    // The lambda copies command, because the array is gone when the constructor returns while the
    // buttons go on using it.
    for (const auto& [button, command] : commands)
        connect(button, &QPushButton::clicked, this, [this, command] {
            desktop::attempt(this, windowTitle(), [this, command] { (this->*command)(); });
        });
    connect(ui_->cmdExit, &QPushButton::clicked, this, &QDialog::reject);

    // These get the view to change as an argument and not view_, since edit() loads the chosen one
    // into a copy first.
    const std::pair<QPushButton*, std::function<void(clsViewParameters&)>> windows[]{
        {ui_->cmdLeft, [this](clsViewParameters& chosen) { editAlignment(this, chosen, false); }},
        {ui_->cmdRight, [this](clsViewParameters& chosen) { editAlignment(this, chosen, true); }},
        {ui_->cmdColours, [this](clsViewParameters& chosen) { editColours(this, chosen); }},
        {ui_->cmdRowsCols, [this](clsViewParameters& chosen) { editRowsAndColumns(this, chosen); }},
        {ui_->cmdValidity, [this](clsViewParameters& chosen) { editValidity(this, chosen); }},
        {ui_->cmdOperation, [this](clsViewParameters& chosen) { editOperation(this, chosen); }},
        {ui_->cmdDisplay, [this](clsViewParameters& chosen) { editDisplay(this, chosen); }},
        {ui_->cmdFields, [this](clsViewParameters& chosen) { editFields(this, chosen, settings_); }}};
    for (const auto& [button, window] : windows)
        connect(button, &QPushButton::clicked, this, [this, window] { edit(window); });
}

// Stands here and not in the header because unique_ptr needs the complete Ui::frmViewName to
// delete it, and the header only declares that class.
frmViewName::~frmViewName() = default;

bool frmViewName::choose() {
    // If the list can't be filled, the dialog isn't shown and the answer is false.
    if (desktop::attempt(parentWidget(), windowTitle(), [this] { list(); })) exec();
    return isChanged_;
}

void frmViewName::tell(const QString& text) {
    MsgBox(this, text, "提示信息");
}

void frmViewName::list() {
    ui_->lstViewName->clear();
    for (const clsViewParameters::Listed& each : view_.views()) {
        auto* item = new QTreeWidgetItem(ui_->lstViewName, {each.name, each.owner, each.setTable});
        // Case is ignored, so the name "abc" selects the row "ABC".
        if (each.name.compare(ui_->txtDefault->text(), Qt::CaseInsensitive) == 0)
            ui_->lstViewName->setCurrentItem(item);
    }
    for (int column : {0, 1}) ui_->lstViewName->resizeColumnToContents(column);
}

void frmViewName::showChosen() {
    // Without a selection the name stays. list() relies on this: it empties the list and then
    // looks for the row with the name in txtDefault.
    if (const QTreeWidgetItem* item = ui_->lstViewName->selectedItems().value(0))
        ui_->txtDefault->setText(item->text(0));
}

void frmViewName::create() {
    const QString name = ui_->txtNewName->text().trimmed();
    bool isNumber = false;
    // Any text that reads as a number is refused, "12" as well as "1e5". An empty name doesn't
    // convert either, so it needs its own check.
    name.toDouble(&isNumber);
    if (name.isEmpty()) return tell("视图设置名称不能为空！");
    if (isNumber) return tell("视图设置名称不能数字！");
    if (view_.ExistsViewName(name)) return tell("数据库已有同名的视图设置名！");
    view_.AddNewViewItem(name,
                         ui_->optPublic->isChecked() ? clsViewParameters::Public : clsViewParameters::Private,
                         ui_->txtMemo->text());
    ui_->boxNew->setEnabled(false);
    // Set before list(), which then selects the new row. The card itself keeps its view until
    // apply().
    ui_->txtDefault->setText(name);
    list();
    tell("创建成功！");
}

void frmViewName::remove() {
    const QTreeWidgetItem* item = ui_->lstViewName->selectedItems().value(0);
    if (!item) return;
    // Everything needed from item is read before list(), which deletes the rows and leaves the
    // pointer dangling.
    const QString owner = item->text(1);
    if (!view_.isOwn(owner)) return tell("您没有删除用户" + QString(owner).remove("PUBLIC_") + "的权限！");
    view_.DeleteViewItem(item->text(0));
    // Before list(), so that a deleted name is no longer looked for.
    useNone();
    list();
    tell("删除成功！");
}

void frmViewName::clear() {
    if (ui_->lstViewName->topLevelItemCount() == 0) return;
    view_.ClearAllViewName();
    useNone();
    list();
    tell(settings_.UserName + "用户视图设置删除完毕！");
}

// The two checks are independent: the user may delete the view of the card while another name
// stands in txtDefault, or the other way round. An empty name given to use() loads the defaults
// and is also written as the choice for the function.
void frmViewName::useNone() {
    if (!view_.ExistsViewName(ui_->txtDefault->text())) ui_->txtDefault->clear();
    if (!view_.ViewName.isEmpty() && !view_.ExistsViewName(view_.ViewName)) use({});
}

void frmViewName::use(const QString& name) {
    // Loaded first: if this throws, neither the stored choice nor isChanged_ has been touched.
    view_.LoadParameters(name, settings_.table().name());
    start::SuiteConfig().WriteIni("InputData", settings_.FunctionCode, name);
    isChanged_ = true;
}

void frmViewName::apply() {
    // Returns without accept(), so the dialog stays open after a view was made this way.
    if (ui_->txtNewName->hasFocus() || ui_->txtMemo->hasFocus()) return create();  // by Enter
    const bool isNone = ui_->chkDefault->isChecked();
    const QString name = isNone ? QString() : ui_->txtDefault->text();
    const auto agrees = [this](const QString& question, const QString& title) {
        return MsgBox(this, question, title, desktop::Icon::Question, desktop::Buttons::YesNo) == Answer::Yes;
    };
    // No name and no tick means nothing was chosen. With an empty list the dialog just stays;
    // otherwise Yes closes it with the card's view unchanged. In the other branch No also closes
    // it, merely without use(). If the name is already that of the card, nothing is asked.
    if (name.isEmpty() && !isNone) {
        if (ui_->lstViewName->topLevelItemCount() == 0 || !agrees("不选择默认设置？", windowTitle())) return;
    } else if (name.compare(view_.ViewName, Qt::CaseInsensitive) != 0) {
        if (agrees(isNone ? "缺省视图设置？" : "更换视图默认设置？", isNone ? windowTitle() : "信息提示"))
            use(name);
    }
    accept();
}

// The settings of the chosen view, which needn't be the one of the card.
void frmViewName::edit(const std::function<void(clsViewParameters&)>& window) {
    if (ui_->lstViewName->selectedItems().isEmpty())
        return void(MsgBox(this, "请选择视图设置名称！", "信息提示"));
    desktop::attempt(this, windowTitle(), [&] {
        // Comes before the loading, so that no settings window opens for a view the user may not
        // change.
        view_.requireOwn(ui_->txtDefault->text());
        // The window works on a copy, so changing a view that the card doesn't use leaves view_
        // alone. Only when both names are equal does the copy go back into view_.
        clsViewParameters chosen = view_;
        chosen.LoadParameters(ui_->txtDefault->text(), settings_.table().name());
        window(chosen);
        if (chosen.ViewName != view_.ViewName) return;
        view_ = chosen;
        isChanged_ = true;
    });
}

}  // namespace cards
