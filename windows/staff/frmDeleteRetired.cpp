/*
 * Lists retired persons who still have records in their former category and deletes those of the
 * ticked ones. The constructor fills the list at once, so that isEmpty() can be asked before the
 * dialog is shown. remove() takes the ticked rows, asks, deletes and lists again, and then either
 * stays open for more or closes. The rows on screen and persons_ are filled together by list() and
 * are matched by their position.
 */
#include "staff/frmDeleteRetired.h"

#include "desktop/Messages.h"
#include "staff/Session.h"
#include "start/dlgProgress.h"
#include "ui_frmDeleteRetired.h"

namespace staff {

using desktop::Buttons;
using desktop::Icon;
using desktop::MsgBox;

frmDeleteRetired::frmDeleteRetired(Session& session, QWidget* parent)
    : QDialog(parent), session_(session), ui_(std::make_unique<Ui::frmDeleteRetired>()) {
    ui_->setupUi(this);
    // Ticks the items while the model is silent, so the view isn't told of the changes and has to
    // be painted afterwards.
    connect(ui_->cmdSelectAll, &QPushButton::clicked, this, [this] {
        const QSignalBlocker quiet(ui_->lstRetired->model());  // which would look for each item among all
        for (int i = 0; i < ui_->lstRetired->topLevelItemCount(); ++i)
            ui_->lstRetired->topLevelItem(i)->setCheckState(0, Qt::Checked);
        ui_->lstRetired->viewport()->update();
    });
    connect(ui_->cmdDeleteSelected, &QPushButton::clicked, this, &frmDeleteRetired::remove);
    connect(ui_->cmdExit, &QPushButton::clicked, this, &QDialog::reject);
    list();
}

frmDeleteRetired::~frmDeleteRetired() = default;

void frmDeleteRetired::list() {
    const common::Rights rights = session_.rights();
    // The items are built without a tree, as the old ones stay on screen until the search has
    // ended. If the search throws, the widget isn't touched. The progress belongs to the parent's
    // window because the first search runs before this dialog is visible.
    const auto items = start::finishWithProgress("正在查找退休人员...", parentWidget(), [&] {
        persons_ = persons::retiredPersons(session_.StandardCn, rights);
        QList<QTreeWidgetItem*> out;
        for (const persons::RetiredPerson& person : persons_) {
            out << new QTreeWidgetItem({person.key.person + person.key.unit, person.name, person.identity});
            out.last()->setCheckState(0, Qt::Unchecked);
        }
        return out;
    });
    ui_->lstRetired->clear();
    // The tree widget owns the items from here on; the next clear() deletes them.
    ui_->lstRetired->addTopLevelItems(items);
    for (int column = 0; column < ui_->lstRetired->columnCount(); ++column)
        ui_->lstRetired->resizeColumnToContents(column);
}

void frmDeleteRetired::remove() {
    QVector<persons::RetiredPerson> chosen;
    // Row i stands for persons_[i]. This holds only while the rows keep the order in which list()
    // added them, so sorting the widget would delete the wrong persons.
    for (int i = 0; i < ui_->lstRetired->topLevelItemCount(); ++i)
        if (ui_->lstRetired->topLevelItem(i)->checkState(0) == Qt::Checked) chosen << persons_[i];
    if (chosen.isEmpty()) return void(MsgBox(this, "请先勾选人员。", {}));
    QStringList names;
    for (const persons::RetiredPerson& person : chosen) names << person.name;
    if (MsgBox(this, {.text = "　　下列人员已经退休。他们在原类别中的信息将被删除，包括所有子集和照片；"
                              "离退休人员类别中的信息保留。删除后不能恢复，确定要删除吗？",
                      .title = {},
                      .icon = Icon::Question,
                      .buttons = Buttons::OkCancel,
                      .loses = true,
                      .names = names}) != desktop::Answer::Ok)
        return;
    // Listing again belongs to the attempt: the question below depends on persons_ being what is
    // left after the deletion.
    const bool isDone = desktop::attempt(this, "删除信息失败！", [&] {
        const common::Rights rights = session_.rights();
        start::withProgress("正在删除...", this,
                            [&] { persons::removeFormerRecords(session_.StandardCn, chosen, rights); });
        list();
    });
    // After a failure the dialog stays open with its list, so that the officer can try again.
    if (!isDone) return;
    // With nobody left there is nothing to ask, and the dialog closes. Otherwise anything but Yes
    // closes it.
    if (persons_.isEmpty() || MsgBox(this, "删除信息成功，是否要继续删除？", "信息提示", Icon::Question,
                                     Buttons::YesNo) != desktop::Answer::Yes)
        accept();
}

}  // namespace staff
