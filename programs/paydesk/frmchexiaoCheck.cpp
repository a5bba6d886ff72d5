#include "paydesk/frmchexiaoCheck.h"

#include <QSet>
#include <QSignalBlocker>
#include <QTreeWidgetItemIterator>

#include "desktop/Messages.h"
#include "start/dlgProgress.h"
#include "ui_frmchexiaoCheck.h"

namespace paydesk {

namespace {

constexpr int placeRole = Qt::UserRole;  // of a business among all; its node hangs under its person
constexpr int idRole = Qt::UserRole + 1;

// The last child when it has this key, else a new one: the rows come sorted.
QTreeWidgetItem* childOf(QTreeWidgetItem* parent, const QString& text, const QString& id) {
    const int last = parent->childCount() - 1;
    if (last >= 0 && parent->child(last)->data(0, idRole) == id) return parent->child(last);
    auto* item = new QTreeWidgetItem(parent, {text});
    item->setData(0, idRole, id);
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
    connect(ui_->Check1, &QCheckBox::toggled, this, &frmchexiaoCheck::checkAll);
    connect(ui_->Command1, &QPushButton::clicked, this, &frmchexiaoCheck::confirm);
    connect(ui_->Command2, &QPushButton::clicked, this, &QDialog::reject);
}

frmchexiaoCheck::~frmchexiaoCheck() = default;

// A unit with departments shows only the persons who belong to one.
void frmchexiaoCheck::load(const common::CodeBook& codes) {
    all_ = undo_.all();
    QSet<QString> divided;
    for (const business::OpenBusiness& each : all_)
        if (codes.knows("UM", each.department)) divided << each.unit;
    for (qsizetype i = 0; i < all_.size(); ++i) {
        const business::OpenBusiness& each = all_[i];
        if (divided.contains(each.unit) && !codes.knows("UM", each.department)) continue;
        QTreeWidgetItem* place =
            childOf(ui_->TW->invisibleRootItem(), codes.description("UN", each.unit), each.unit);
        if (divided.contains(each.unit))
            place = childOf(place, codes.description("UM", each.department), each.department);
        QTreeWidgetItem* person = childOf(place, each.name, each.person.joined());
        childOf(person, each.item(), each.key())->setData(0, placeRole, i);
    }
}

void frmchexiaoCheck::checkAll(bool checked) {
    const QSignalBlocker quiet(ui_->TW);
    for (QTreeWidgetItemIterator each(ui_->TW); *each; ++each)
        (*each)->setCheckState(0, checked ? Qt::Checked : Qt::Unchecked);
}

// A check goes to everything below. Of a person's businesses always the newest are chosen: with one go all
// later ones, and who keeps one keeps all earlier ones.
void frmchexiaoCheck::spread(QTreeWidgetItem* changed) {
    const QSignalBlocker quiet(ui_->TW);
    checkBelow(changed);
    QTreeWidgetItem* person = changed->parent();
    if (changed->data(0, placeRole).isNull()) return;
    const bool checked = changed->checkState(0) == Qt::Checked;
    const int place = person->indexOfChild(changed);
    for (int i = checked ? place : 0; i < (checked ? person->childCount() : place); ++i)
        person->child(i)->setCheckState(0, changed->checkState(0));
}

QVector<business::OpenBusiness> frmchexiaoCheck::chosen() const {
    QVector<business::OpenBusiness> out;
    for (QTreeWidgetItemIterator each(ui_->TW, QTreeWidgetItemIterator::Checked); *each; ++each)
        if (const QVariant place = (*each)->data(0, placeRole); !place.isNull()) out << all_[place.toInt()];
    return out;
}

void frmchexiaoCheck::confirm() {
    using namespace desktop;
    const QVector<business::OpenBusiness> chosen = this->chosen();
    if (chosen.isEmpty()) return void(MsgBox(this, "没有选择人员！", windowTitle()));
    QStringList names;
    for (qsizetype i = 0; i < chosen.size(); ++i)
        if (i == 0 || chosen[i].person != chosen[i - 1].person) names << chosen[i].name;
    if (MsgBox(this, {.text = "即将删除选定人员的业务数据，是否继续？",
                      .title = windowTitle(),
                      .icon = Icon::Critical,
                      .buttons = Buttons::YesNo,
                      .loses = true,
                      .names = names}) != Answer::Yes)
        return;
    const auto remove = [&] {
        start::withProgress("正在删除业务数据...", this, [&] { undo_.remove(chosen); });
    };
    if (!attempt(this, {}, remove, Icon::Critical)) return;
    MsgBox(this, "成功完成！", windowTitle());
    accept();
}

}  // namespace paydesk
