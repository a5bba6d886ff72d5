/*
 * Lets the user tick saved businesses in a tree of units, departments, persons and businesses, and
 * has the ticked ones removed through BusinessUndo. The constructor fills the tree with load()
 * before it connects itemChanged, so the boxes set while building don't run spread(). From then on
 * a changed box goes through spread(), which keeps each person's selection consistent. confirm()
 * reads the keys with chosen(), asks, and removes them; the dialog is accepted only when that
 * threw nothing.
 */
#include "paydesk/frmchexiaoCheck.h"

#include <QSet>
#include <QSignalBlocker>
#include <QTreeWidgetItemIterator>

#include "platform/desktop/Messages.h"
#include "ui_frmchexiaoCheck.h"

namespace paydesk {

namespace {

// keyRole + 1 holds the id by which childOf() recognises a node on any level. keyRole itself is
// set on business nodes alone, and that is how spread() and chosen() tell them from the groups
// above.
constexpr int keyRole = Qt::UserRole;  // of a business; its node hangs under its person

// The last child when it has this key, else a new one: the rows come sorted.
QTreeWidgetItem* childOf(QTreeWidgetItem* parent, const QString& text, const QString& id) {
    const int last = parent->childCount() - 1;
    if (last >= 0 && parent->child(last)->data(0, keyRole + 1) == id) return parent->child(last);
    auto* item = new QTreeWidgetItem(parent, {text});
    item->setData(0, keyRole + 1, id);
    item->setCheckState(0, Qt::Unchecked);
    return item;
}

void checkBelow(QTreeWidgetItem* item) {
    for (int i = 0; i < item->childCount(); ++i) {
        item->child(i)->setCheckState(0, item->checkState(0));
        checkBelow(item->child(i));
    }
}

}  // namespace

frmchexiaoCheck::frmchexiaoCheck(const business::BusinessUndo& undo, const common::CodeBook& codes,
                                 QWidget* parent)
    : QDialog(parent), undo_(undo), ui_(std::make_unique<Ui::frmchexiaoCheck>()) {
    ui_->setupUi(this);
    load(codes);
    connect(ui_->TW, &QTreeWidget::itemChanged, this, &frmchexiaoCheck::spread);
    // Setting the top level is enough: the signal of a changed unit leads to spread(), which
    // carries the state down.
    connect(ui_->Check1, &QCheckBox::toggled, this, [this](bool all) {
        for (int i = 0; i < ui_->TW->topLevelItemCount(); ++i)
            ui_->TW->topLevelItem(i)->setCheckState(0, all ? Qt::Checked : Qt::Unchecked);
    });
    connect(ui_->Command1, &QPushButton::clicked, this, &frmchexiaoCheck::confirm);
    connect(ui_->Command2, &QPushButton::clicked, this, &QDialog::reject);
}

frmchexiaoCheck::~frmchexiaoCheck() = default;

// A unit with departments shows only the persons who belong to one.
void frmchexiaoCheck::load(const common::CodeBook& codes) {
    const QVector<business::OpenBusiness> all = undo_.all();
    // Needs a pass of its own: a person without a department may come before the row that shows
    // the unit to be divided.
    QSet<QString> divided;
    for (const business::OpenBusiness& each : all)
        if (codes.knows("UM", each.department)) divided << each.unit;
    for (const business::OpenBusiness& each : all) {
        if (divided.contains(each.unit) && !codes.knows("UM", each.department)) continue;
        QTreeWidgetItem* place =
            childOf(ui_->TW->invisibleRootItem(), codes.description("UN", each.unit), each.unit);
        if (divided.contains(each.unit))
            place = childOf(place, codes.description("UM", each.department), each.department);
        QTreeWidgetItem* person = childOf(place, each.name, each.person.joined());
        childOf(person, each.item(), each.key())->setData(0, keyRole, each.key());
    }
}

// A check goes to everything below. Of a person's businesses always the newest are chosen: with one go all
// later ones, and who keeps one keeps all earlier ones.
void frmchexiaoCheck::spread(QTreeWidgetItem* changed) {
    // The boxes set below would otherwise emit itemChanged and call this method again for each of
    // them.
    const QSignalBlocker quiet(ui_->TW);
    checkBelow(changed);
    QTreeWidgetItem* person = changed->parent();
    // Groups carry no key and are finished after checkBelow(). For a unit, person is null here and
    // must not be used.
    if (changed->data(0, keyRole).isNull()) return;
    const bool checked = changed->checkState(0) == Qt::Checked;
    const int place = person->indexOfChild(changed);
    // With businesses 0 to 4, oldest first, checking 2 also checks 3 and 4, while unchecking 2
    // also unchecks 0 and 1.
    for (int i = checked ? place : 0; i < (checked ? person->childCount() : place); ++i)
        person->child(i)->setCheckState(0, changed->checkState(0));
}

QStringList frmchexiaoCheck::chosen() const {
    QStringList keys;
    // Checked groups are visited too, but have no key and add nothing.
    for (QTreeWidgetItemIterator each(ui_->TW, QTreeWidgetItemIterator::Checked); *each; ++each)
        if (const QVariant key = (*each)->data(0, keyRole); !key.isNull()) keys << key.toString();
    return keys;
}

void frmchexiaoCheck::confirm() {
    using namespace desktop;
    const QStringList keys = chosen();
    if (keys.isEmpty()) return void(MsgBox(this, "没有选择人员！", windowTitle()));
    if (MsgBox(this, "即将删除选定人员的业务数据，是否继续？", windowTitle(), Icon::Critical,
               Buttons::YesNo) != Answer::Yes)
        return;
    try {
        // Lives only inside the try block, so the pointer is back to normal before a message box
        // opens.
        const BusyPointer busy;
        undo_.remove(keys);
    } catch (const std::exception& error) {
        return void(MsgBox(this, QString::fromUtf8(error.what()), windowTitle(), Icon::Critical));
    }
    MsgBox(this, "成功完成！", windowTitle());
    accept();
}

}  // namespace paydesk
