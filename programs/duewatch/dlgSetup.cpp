/*
 * Lets the user pick, from a tree of standards, what belongs to the choice of one category and
 * year. load fills the tree, selecting a node fills the list on the right, and save reads the
 * check boxes back from that list. CalYear is used both to mark the present choice and to store
 * the new one, so a caller sets it before a node is selected.
 */
#include "duewatch/dlgSetup.h"

#include "common/Names.h"
#include "desktop/Messages.h"
#include "duewatch/ReformData.h"
#include "start/Icons.h"
#include "ui_dlgSetup.h"

namespace duewatch {

namespace {

constexpr int idRole = Qt::UserRole, businessColumn = 4;

}  // namespace

dlgSetup::dlgSetup(ado::Connection& cn, const QString& category, QWidget* parent)
    : QDialog(parent), catalogue_(cn), category_(category), ui_(std::make_unique<Ui::dlgSetup>()) {
    ui_->setupUi(this);
    ui_->splitter->setSizes({250, 650});
    // The item is null when no node is current any more; the list then stays as it is.
    connect(ui_->tvwST, &QTreeWidget::currentItemChanged, this, [this](const QTreeWidgetItem* item) {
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
    // Parents have to come before their children: an id not yet in items yields a null parent, and
    // the new item would belong to no tree.
    for (const StandardCatalogue::Node& node : catalogue_.nodes())
        add(new QTreeWidgetItem(items.value(node.parent), {node.name}), node.id);
    ui_->tvwST->expandAll();
}

void dlgSetup::loadListItems(const QString& id) {
    const bool isSet = StandardCatalogue::isSet(id);
    const QStringList chosen = common::listEntries(chosenItems(category_, CalYear));
    QTreeWidget* list = ui_->lvwRight;
    list->clear();
    // Stays off while the list is rebuilt. If reading the contents throws, an empty list can't be
    // saved over the choice.
    ui_->cmd_Save->setEnabled(false);
    list->setColumnHidden(businessColumn, !isSet);
    for (const StandardCatalogue::Entry& each : catalogue_.contents(id)) {
        auto* item =
            new QTreeWidgetItem(list, {each.name, each.description, each.kind, each.origin, each.businesses});
        item->setData(0, idRole, each.id);
        for (int column = 0; column <= businessColumn; ++column) item->setToolTip(column, item->text(column));
        if (isSet) item->setCheckState(0, chosen.contains(each.id) ? Qt::Checked : Qt::Unchecked);
    }
    for (int column = 0; column < businessColumn; ++column) list->resizeColumnToContents(column);
    list->setColumnWidth(1, std::min(list->columnWidth(1), 260));
    ui_->cmd_Save->setEnabled(isSet && list->topLevelItemCount() > 0);
}

void dlgSetup::save() {
    using namespace desktop;
    if (MsgBox(this, "确认要修改设置吗？", "信息提示", Icon::Information, Buttons::OkCancel) != Answer::Ok)
        return;
    // Each id is followed by a comma, so checked entries X and Y give "X,Y," and none gives an
    // empty string. Entries of other sets aren't in the list and drop out of the choice.
    QString items;
    for (int row = 0; row < ui_->lvwRight->topLevelItemCount(); ++row) {
        const QTreeWidgetItem* item = ui_->lvwRight->topLevelItem(row);
        if (item->checkState(0) == Qt::Checked) items += item->data(0, idRole).toString() + ",";
    }
    if (attempt(this, "信息提示", [&] { chooseItems(category_, items, CalYear); }))
        MsgBox(this, "保存成功!", "信息提示");
}

}  // namespace duewatch
