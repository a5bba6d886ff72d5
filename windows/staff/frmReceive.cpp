/*
 * Shows what a package of records holds, asks before taking it in where data could be lost, and
 * then has the records written. receive() runs the sequence: the kind of package, the age of its
 * data, units and persons whose names raise a question, fields an overwrite would empty, and
 * finally take(). The checks and the writing share one ReceivedRecords object, which is held by
 * reference like the session and the package, so all three must outlive the dialog.
 */
#include "staff/frmReceive.h"

#include "desktop/Messages.h"
#include "staff/Session.h"
#include "start/dlgProgress.h"
#include "ui_frmReceive.h"

namespace staff {

using desktop::Icon;
using desktop::MsgBox;
using exchange::ReceiveMode;

// A package without a valid packing time is described by its sender alone.
QString origin(const exchange::RecordPackage& package) {
    return package.sender() +
           (package.made().isValid() ? package.made().toString("（yyyy-MM-dd HH:mm 打包）") : QString());
}

frmReceive::frmReceive(Session& session, exchange::RecordPackage& package, exchange::ReceivedRecords& records,
                       QWidget* parent)
    : QDialog(parent),
      session_(session),
      package_(package),
      records_(records),
      ui_(std::make_unique<Ui::frmReceive>()) {
    ui_->setupUi(this);
    const QString unit = package.isForUnits() ? "个机构" : "人";
    // The count goes in first, then the three strings in a single arg() call, so that a percent
    // sign with a digit in a sender's name is not taken for a place marker.
    QString text =
        QString("将接收 %1 %2的信息（%3），来自%4。")
            .arg(package.count())
            .arg(unit, common::categoryName(session.StandardCn, package.category()), origin(package));
    if (const int count = package.countWithMedia())
        text += QString("其中 %1 %2附有照片或其他文件，它们将替换本单位的照片和同名的文件。")
                    .arg(count)
                    .arg(unit);
    ui_->lblCount->setText(text);
    connect(ui_->cmdReceive, &QPushButton::clicked, this,
            [this] { desktop::attempt(this, windowTitle(), [this] { receive(); }); });
    connect(ui_->cmdRback, &QPushButton::clicked, this, &QDialog::reject);
}

// Defined here because the header only declares Ui::frmReceive, and unique_ptr needs the complete
// type to delete it.
frmReceive::~frmReceive() = default;

bool frmReceive::mayTakeBack(ReceiveMode mode) {
    const QDateTime later =
        start::withProgress("正在核对数据包...", this, [&] { return records_.overtaken(mode); });
    // An invalid time means there is nothing to ask. A time equal to the package's own means this
    // package was received before: packed at 09:00, a result of 09:00 gives the first text and
    // 11:00 the second.
    if (!later.isValid()) return true;
    const QString form = "yyyy-MM-dd HH:mm", made = package_.made().toString(form);
    return MsgBox(
               this,
               {.text = later == package_.made()
                            ? QString("本单位已经接收过 %1 打包的这个数据包。\n"
                                      "再接收一次，本单位以后修改的内容会被改回去。是否仍然接收？")
                                  .arg(made)
                            : QString("这个数据包是 %1 打包的，而本单位已经接收过这些机构 %2 打包的数据。\n"
                                      "再接收这个旧的数据包，较新的内容会被改回去。是否仍然接收？")
                                  .arg(made, later.toString(form)),
                .title = windowTitle(),
                .icon = Icon::Warning,
                .buttons = desktop::Buttons::OkCancel,
                .loses = true}) == desktop::Answer::Ok;
}

// True means that the user may go on, not that anything is the same. Both lists are fetched under
// one progress display before the first question appears.
bool frmReceive::areTheSame() {
    const auto [units, persons] = start::withProgress("正在核对数据包...", this, [this] {
        return std::pair(records_.otherUnits(), records_.samePersons());
    });
    // An empty list counts as consent without a box. The && below keeps the question about persons
    // from appearing once the one about units is cancelled.
    const auto mayGoOn = [this](const char* text, const QStringList& names, const char* counter) {
        return names.isEmpty() || MsgBox(this, {.text = text,
                                                .title = windowTitle(),
                                                .icon = Icon::Warning,
                                                .buttons = desktop::Buttons::OkCancel,
                                                .loses = true,
                                                .names = names,
                                                .counter = counter}) == desktop::Answer::Ok;
    };
    return mayGoOn(exchange::otherUnits, units, "个机构") && mayGoOn(exchange::samePersons, persons, "人");
}

// Fields that weren't sent are empty afterwards.
bool frmReceive::mayOverwrite() {
    const int rows = start::withProgress("正在比较数据...", this, [this] { return records_.losers(); });
    // This box offers Yes and No, so consent is Yes here and not Ok as in the other questions.
    return rows == 0 ||
           MsgBox(this, {.text = QString("数据包中没有某些指标。覆盖以后，%1 条记录中这些指标的内容会被清空。"
                                         "是否继续？")
                                     .arg(rows),
                         .title = windowTitle(),
                         .icon = Icon::Warning,
                         .buttons = desktop::Buttons::YesNo,
                         .loses = true}) == desktop::Answer::Yes;
}

void frmReceive::receive() {
    if (package_.isForUnits() != session_.isForUnits())
        return void(MsgBox(
            this,
            package_.isForUnits() ? "发送的数据库中不应包含单位数据!" : "发送的数据库中不应包含人员数据!",
            windowTitle(), Icon::Warning));
    const ReceiveMode mode = ui_->OptOver->isChecked() ? ReceiveMode::Overwrite : ReceiveMode::Update;
    // A refusal returns before take() and leaves the dialog open, so the other mode can still be
    // chosen. Only Overwrite empties fields that weren't sent, hence the extra question for that
    // mode.
    if (!mayTakeBack(mode) || !areTheSame()) return;
    if (mode == ReceiveMode::Overwrite && !mayOverwrite()) return;
    const exchange::ReceivedRecords::Taken taken =
        start::withProgress("正在接收数据，请稍候…", this, [&] { return records_.take(mode); });
    QString text = "接收数据成功,返回\n\n";
    if (!package_.isForUnits()) text += QString("新增人员 %1 人，").arg(taken.newcomers);
    text += QString("更新记录 %1 条，增加记录 %2 条。").arg(taken.changed).arg(taken.added);
    // At most 20 names are written out. With 25 unknown fields the text lists 20 and then gives
    // the total of 25.
    if (const QStringList& unknown = records_.unknown(); !unknown.isEmpty())
        text += "\n\n本单位没有构建下列指标，没有接收它们的数据：" + unknown.mid(0, 20).join("、") +
                (unknown.size() > 20 ? QString("等 %1 项。").arg(unknown.size()) : QString("。"));
    if (!taken.unplaced.isEmpty()) text += "\n\n本单位没有下列人员在对方的部门或岗位，没有接收这一项：";
    MsgBox(this, {.text = text, .title = windowTitle(), .names = taken.unplaced});
    // Reached only after take() has returned, so an accepted dialog tells the caller that the
    // records were taken in.
    accept();
}

}  // namespace staff
