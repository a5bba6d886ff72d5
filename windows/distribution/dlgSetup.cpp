/*
 * Lets an officer tick the items of one set and stores them as the category's choice. Selecting a
 * node in the tree fills the list on the right; what is ticked there is read straight from the
 * list when saving or closing. A save first refuses sets and items that do not suit the category,
 * then asks, and only then writes through the functions of Choice. CalYear must be set before
 * load(), because texts, visible fields and the stored choice depend on it.
 */
#include "distribution/dlgSetup.h"

#include "common/Categories.h"
#include "common/Tables.h"
#include "distribution/Choice.h"
#include "reform/Reform.h"
#include "standards/Entry.h"
#include "start/Icons.h"
#include "ui_dlgSetup.h"

namespace distribution {

namespace {

// The tree and the list both keep ids under this role. The column number must agree with the order
// of the texts that loadListItems gives to a line.
constexpr int idRole = Qt::UserRole, businessColumn = 4;

}  // namespace

dlgSetup::dlgSetup(ado::Connection& cn, const QString& category, QWidget* parent)
    : QDialog(parent), catalogue_(cn), category_(category), ui_(std::make_unique<Ui::dlgSetup>()) {
    ui_->setupUi(this);
    ui_->splitter->setSizes({250, 650});
    connect(ui_->tvwST, &QTreeWidget::currentItemChanged, this, [this](const QTreeWidgetItem* item) {
        // The current item can become null, for instance when the tree is emptied.
        if (item)
            desktop::attempt(
                this, "显示列表出错", [&] { loadListItems(item->data(0, idRole).toString()); },
                desktop::Icon::Critical);
    });
    connect(ui_->cmd_Save, &QPushButton::clicked, this, &dlgSetup::save);
    connect(ui_->cmd_Exit, &QPushButton::clicked, this, &QDialog::reject);
}

dlgSetup::~dlgSetup() = default;

void dlgSetup::load() {
    ui_->lblSetIds->setVisible(isOfReform());
    ui_->txtSetId->setVisible(isOfReform());
    if (isOfReform()) {
        setWindowTitle("套改后工资分发数据设置 - " + common::categoryName(catalogue_.cn(), category_));
        const QStringList sets = common::listEntries(chosenSets(category_));
        // Commas are put around the list: "A055,A058" is shown as ",A055,A058,". setText leaves
        // the field unmodified, so opening the dialog does not count as a change.
        if (!sets.isEmpty()) ui_->txtSetId->setText("," + sets.join(',') + ",");
    }
    desktop::attempt(
        this, "初始化目录出错", [this] { loadTreeNode(); }, desktop::Icon::Critical);
}

void dlgSetup::loadTreeNode() {
    QHash<QString, QTreeWidgetItem*> items;
    const auto add = [&](QTreeWidgetItem* item, const QString& id) {
        item->setData(0, idRole, id);
        item->setIcon(0, start::icon(StandardCatalogue::isSet(id) ? "wage" : "structure"));
        items.insert(id, item);
    };
    add(new QTreeWidgetItem(ui_->tvwST, {"工资调整标准"}), StandardCatalogue::root);
    // Relies on nodes() giving each parent before its children; otherwise the lookup would find no
    // parent item and the node would not appear in the tree.
    for (const StandardCatalogue::Node& node : catalogue_.nodes())
        add(new QTreeWidgetItem(items.value(node.parent), {node.name}), node.id);
    ui_->tvwST->expandAll();
    // Selecting the item fires currentItemChanged, which fills the list. Without an earlier choice
    // the id is empty and nothing is selected here.
    if (QTreeWidgetItem* chosen = items.value(chosenSet().id)) ui_->tvwST->setCurrentItem(chosen);
}

// From which the present choice comes.
StandardCatalogue::Node dlgSetup::chosenSet() const {
    // The first item is enough, since a save stores items of a single set.
    return catalogue_.setOf(common::listEntries(chosenItems(category_, CalYear)).value(0));
}

void dlgSetup::loadListItems(const QString& id) {
    const bool isSet = StandardCatalogue::isSet(id);
    const QStringList chosen = common::listEntries(chosenItems(category_, CalYear));
    QTreeWidget* list = ui_->lvwRight;
    list->clear();
    // Off until the list is complete: when reading fails, the exception leaves this method and an
    // empty list cannot be saved over the stored choice.
    ui_->cmd_Save->setEnabled(false);
    list->setColumnHidden(businessColumn, !isSet);
    for (const StandardCatalogue::Entry& each : catalogue_.contents(id)) {
        auto* item =
            new QTreeWidgetItem(list, {each.name, each.description, each.kind, each.origin, each.businesses});
        item->setData(0, idRole, each.id);
        for (int column = 0; column <= businessColumn; ++column) item->setToolTip(column, item->text(column));
        // Lines of a folder get no check box, so ticked() passes over them.
        if (isSet) item->setCheckState(0, chosen.contains(each.id) ? Qt::Checked : Qt::Unchecked);
    }
    for (int column = 0; column < businessColumn; ++column) list->resizeColumnToContents(column);
    // Long descriptions are cut at this width; the tool tip has the full text.
    list->setColumnWidth(1, std::min(list->columnWidth(1), 260));
    ui_->cmd_Save->setEnabled(isSet && list->topLevelItemCount() > 0);
    // The state to compare with later is what this list shows, not what the settings hold. With
    // another set open and nothing ticked both are empty, so closing does not ask.
    stored_ = ticked();
}

// Gives the form that the settings keep, with a comma after each entry: "S3,S7,F12,". The order is
// that of the list, tables before formulas.
QString dlgSetup::ticked() const {
    QString items;
    for (int row = 0; row < ui_->lvwRight->topLevelItemCount(); ++row) {
        const QTreeWidgetItem* item = ui_->lvwRight->topLevelItem(row);
        if (item->checkState(0) == Qt::Checked) items += item->data(0, idRole).toString() + ",";
    }
    return items;
}

// The exit button, Escape and the closing of the window all end here, so the question about
// unsaved changes stands in one place.
void dlgSetup::reject() {
    const bool isChanged = ticked() != stored_ || ui_->txtSetId->isModified();
    if (!isChanged || desktop::mayGiveUp(this, "修改的设置")) QDialog::reject();
}

QString dlgSetup::refusal(const QString& sets) const {
    // Compared in capitals, so "a001" is refused like "A001".
    for (const QString& id : common::listEntries(sets.toUpper())) {
        if (id == "A001") return "基本情况集（A001）不能作为关联子集。";
        // The order matters: a table name is built only from an id that passed the first check.
        // "x;y" stops there, while A007 is a possible id whose table this category lacks.
        if (common::setIds(id).isEmpty() ||
            !common::hasTable(catalogue_.cn(), common::SetTable(id, category_).name()))
            return "这类人员没有指标集 " + id + "。";
    }
    return {};
}

// An item of other staff, whose fields this category lacks, would later stop the computation for everybody.
// After a check nothing may give orders their reason: that decides about somebody's next wage.
QStringList dlgSetup::unfit() const {
    QStringList out;
    for (int row = 0; row < ui_->lvwRight->topLevelItemCount(); ++row) {
        const QTreeWidgetItem* item = ui_->lvwRight->topLevelItem(row);
        if (item->checkState(0) == Qt::Checked) try {
                // results() throws for an item that does not fit the category. Catching it for
                // each line lets the officer see all unfit items at once instead of the first
                // error.
                const QStringList fields =
                    standards::results(catalogue_.cn(), item->data(0, idRole).toString(), category_);
                if (!isOfReform() && fields.contains("A055.A5515")) out << item->text(0);
            } catch (const std::runtime_error&) {
                out << item->text(0);
            }
    }
    return out;
}

// What the officer should know before the choice changes.
desktop::Message dlgSetup::question(const QString& items, const QString& sets) const {
    desktop::Message out{.text = "确认要修改设置吗？",
                         .title = "信息提示",
                         .buttons = desktop::Buttons::OkCancel,
                         .counter = "项"};
    const StandardCatalogue::Node set = chosenSet();
    // There is a current item here, because saving is possible only while a set is shown.
    if (!set.id.isEmpty() && set.id != ui_->tvwST->currentItem()->data(0, idRole))
        out.text += "\n“" + set.name + "”中原来的选择将被替换。";
    if (!isOfReform()) return out;
    // Only a notice: the officer may store a choice that is still incomplete.
    if (!reform::fillsResults(items, sets))
        out.text += "\n选中标准表或公式，并且至少有两个关联子集，套改后才填充数据。";
    for (int row = 0; row < ui_->lvwRight->topLevelItemCount(); ++row) {
        const QTreeWidgetItem* item = ui_->lvwRight->topLevelItem(row);
        if (item->checkState(0) == Qt::Checked && !item->text(businessColumn).isEmpty())
            out.names << item->text(0);
    }
    if (!out.names.isEmpty()) {
        out.text += "\n以下内容也用于工资业务，套改后计算会再次调整刚套改的工资。";
        out.loses = true;
    }
    return out;
}

void dlgSetup::save() {
    using namespace desktop;
    const QString sets = ui_->txtSetId->text();
    // An empty text means that nothing speaks against the sets; outside the reform the field is
    // hidden and is not checked.
    if (const QString why = isOfReform() ? refusal(sets) : QString(); !why.isEmpty()) {
        MsgBox(this, why, "信息提示", Icon::Warning);
        return ui_->txtSetId->setFocus();
    }
    if (const QStringList names = unfit(); !names.isEmpty())
        return void(
            MsgBox(this, {.text = (isOfReform() ? "　　下列内容不能用于“" +
                                                      common::categoryName(catalogue_.cn(), category_) + "”"
                                                : QString("　　下列内容不能在检测后计算")) +
                                  "，请取消勾选。",
                          .title = "信息提示",
                          .icon = Icon::Warning,
                          .names = names,
                          .counter = "项"}));
    const QString items = ticked();
    if (MsgBox(this, question(items, sets)) != Answer::Ok) return;
    const bool isSaved = attempt(this, "信息提示", [&] {
        chooseItems(category_, items, CalYear);
        if (isOfReform()) chooseSets(category_, sets);
    });
    // After a failed write stored_ and the modified flag stay as they were, so closing still asks.
    if (!isSaved) return;
    stored_ = items;
    ui_->txtSetId->setModified(false);
    MsgBox(this, "保存成功!", "信息提示");
}

}  // namespace distribution
