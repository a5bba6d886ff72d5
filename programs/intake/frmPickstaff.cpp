/*
 * Lets the user choose one person from a query and keeps the key for the caller. offered builds
 * the query, load fills the list with it, and clicks or the selection set chosen_. confirm asks
 * once more before the dialog is accepted.
 */
#include "intake/frmPickstaff.h"

#include <QDialogButtonBox>
#include <QPushButton>
#include <QVBoxLayout>

#include "business/OrderMarks.h"
#include "desktop/Messages.h"
#include "intake/Session.h"
#include "pickstaff/PersonList.h"

namespace intake {

frmPickstaff::frmPickstaff(Session& session, QWidget* parent)
    : QDialog(parent), session_(session), list_(new pickstaff::SelPerson), lblNobody_(new QLabel) {
    setObjectName("frmPickstaff");
    setWindowTitle("选择人员");
    resize(720, 520);
    list_->setObjectName("SelPerson1");
    auto* buttons = new QDialogButtonBox(QDialogButtonBox::Ok | QDialogButtonBox::Cancel);
    buttons->button(QDialogButtonBox::Ok)->setText("确定");
    buttons->button(QDialogButtonBox::Cancel)->setText("取消");
    auto* layout = new QVBoxLayout(this);
    lblNobody_->setText(
        "您的当前单位没有可以选择的人员。当前单位在工资管理的主窗口中选择；工资正在审批的人员不能选择。");
    lblNobody_->setWordWrap(true);
    layout->addWidget(lblNobody_);
    layout->addWidget(list_, 1);
    layout->addWidget(buttons);
    // A single click only notes the person; a double click also confirms.
    connect(list_, &pickstaff::SelPerson::Click, this, [this](const QString& unit, const QString& person) {
        chosen_ = {unit, person};
    });
    connect(list_, &pickstaff::SelPerson::DblClick, this, [this](const QString& unit, const QString& person) {
        chosen_ = {unit, person};
        confirm();
    });
    connect(buttons, &QDialogButtonBox::accepted, this, &frmPickstaff::confirm);
    connect(buttons, &QDialogButtonBox::rejected, this, &QDialog::reject);
}

frmPickstaff::~frmPickstaff() {
    // The list is a child and is deleted after this body, so it can still remove its work table
    // here.
    list_->destroyTbl();
}

QString frmPickstaff::offered() const {
    const newcomers::Intake& intake = session_.person();
    const QString main = intake.table("A001").name(), key = main + ".B0110+" + main + ".A0100";
    // Unit and number are joined into one string because "not in" compares a single column here.
    // The list uses the same joined key.
    QStringList conditions{key + " not in (select B0110+A0100 from " + intake.table("A055").buffer() +
                           " where " + business::isReported() + ")"};
    const ado::Recordset place = session_.StandardCn.Execute(
        "select DptID,Unit_Flag from GZ_InitPD where Users=?", {session_.CurrentUser});
    // Without a row, or with a blank unit, no condition on the unit is added and the others alone
    // limit the list.
    if (place.RecordCount() > 0 && !place.row().text(0).trimmed().isEmpty()) {
        const QString unit = place.row().text(0).trimmed();
        // With the flag "1" the unit is a prefix: 0101 gives like '0101%' and also finds 010102.
        // With any other flag only 0101 itself fits. The % is added after the escaping, so it
        // stays a wildcard.
        conditions << main + ".B0110" +
                          (place.row().text(1).trimmed() == "1"
                               ? " like " + common::quoted(common::escapedLike(unit) + "%")
                               : "=" + common::quoted(unit));
    }
    // An empty clause is left out, since joining it would leave an "and" with nothing behind it.
    if (const QString seen = session_.rights().clause(intake.table("A001")); !seen.isEmpty())
        conditions << seen;
    return "select " + key + " from " + main + " where " + conditions.join(" and ");
}

void frmPickstaff::load() {
    list_->setViewer(session_.viewer(session_.person().settings().PersonType));
    // The work table is named before fillTable runs. The persons are loaded before they are
    // counted, as the count decides whether the notice is shown.
    list_->TblTemp = common::workTable("Trans");
    list_->NotAutoCurrDpt = true;
    list_->fillTable("0", offered());
    list_->LoadPersons();
    lblNobody_->setVisible(list_->ToTalPerson() == 0);
    list_->FirstPeop();
    list_->findChild<pickstaff::PersonList*>()->setFocus();
}

void frmPickstaff::confirm() {
    // The selection goes before the last click, so moving through the list by keyboard counts too.
    // If nothing is selected, the clicked person stands.
    if (const common::PersonKey here = list_->SelectItem(); !here.isEmpty()) chosen_ = here;
    if (chosen_.isEmpty()) return void(desktop::MsgBox(this, "请选择人员！", "信息提示"));
    const ado::Recordset person = session_.StandardCn.Execute(
        "select A0101,A0111 from " + session_.person().table("A001").name() + " where B0110=? and A0100=?",
        {chosen_.unit, chosen_.person});
    // Stays empty if the record is no longer found; the question then comes without a name. A
    // valid date of birth is added without leading zeros, such as 1970年5月1日.
    QString name = person.RecordCount() > 0 ? person.row().text(0).trimmed() : QString();
    // Some offices have two of one name.
    if (!name.isEmpty() && person.row().date(1).isValid())
        name += "（" + person.row().date(1).toString("yyyy年M月d日") + "出生）";
    // Cancel returns to the list but leaves chosen_ set, so callers have to look at the result of
    // exec before they use chosen().
    if (desktop::MsgBox(this, "是否选择该人员？\n\n" + name, "信息提示", desktop::Icon::Question,
                        desktop::Buttons::OkCancel) == desktop::Answer::Ok)
        accept();
}

}  // namespace intake
