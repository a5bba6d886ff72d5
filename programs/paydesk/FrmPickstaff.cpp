#include "paydesk/FrmPickstaff.h"

#include "business/CBusiness.h"
#include "common/Tables.h"
#include "common/WorkTable.h"
#include "desktop/Messages.h"
#include "paydesk/Session.h"
#include "start/dlgProgress.h"
#include "ui_FrmPickstaff.h"

namespace paydesk {

using desktop::Answer;
using desktop::MsgBox;

FrmPickstaff::FrmPickstaff(business::CBusiness& business, Session& session, QWidget* parent)
    : QDialog(parent),
      business_(business),
      cn_(session.StandardCn),
      ui_(std::make_unique<Ui::FrmPickstaff>()) {
    ui_->setupUi(this);
    InitSelection(session);
    const auto chooseBy = [this](QPushButton* button, pickstaff::SelectType mode) {
        connect(button, &QPushButton::clicked, this, [this, mode] { ui_->SelPerson1->pickstaffMode(mode); });
    };
    chooseBy(ui_->SuperBtn1, pickstaff::DepartMentSelect);
    chooseBy(ui_->SuperBtn2, pickstaff::ManureSelect);
    chooseBy(ui_->SuperBtn3, pickstaff::ConditionSelect);
    connect(ui_->SpbOk, &QPushButton::clicked, this, &FrmPickstaff::confirm);
    connect(ui_->SpbCancel, &QPushButton::clicked, this, &QDialog::reject);
}

FrmPickstaff::~FrmPickstaff() {
    ui_->SelPerson1->destroyTbl();
}

// An item that is for certain persons starts with all of them.
void FrmPickstaff::InitSelection(Session& session) {
    pickstaff::SelPerson& control = *ui_->SelPerson1;
    const business::BusinessSettings& item = business_.settings();
    const QString main = item.mainTable().name();
    control.setViewer(session.businessViewer(item.PersonType));
    control.Cn = &cn_;
    control.TblTemp = common::workTable("Sel");
    control.NotAutoCurrDpt = true;  // the unit is one of the conditions, also for whoever is looked for later
    QStringList conditions;
    if (const QString unit = session.unitCondition(); !unit.isEmpty()) conditions << main + "." + unit;
    if (const QString entry = business::entryCondition(item, control.rights); !entry.isEmpty())
        conditions << entry;
    // An item's rule looks into several sets, so it is asked once.
    if (!conditions.isEmpty()) {
        start::withProgress("正在查找符合条件的人员...", parentWidget(), [&] {
            entering_.emplace(cn_, "select " + main + ".B0110+" + main + ".A0100 from " + main + " where " +
                                       conditions.join(" and "));
        });
        control.ConditionPower = entering_->condition();
    }
    connect(&control, &pickstaff::SelPerson::TotalPickstaff, this, [this](int chosen) {
        ui_->lblCount->setText(QString("已选择 %1 人").arg(chosen));
        if (chosen > 0) ui_->lblNobody->hide();
    });
    control.fillTable(item.LimitExpr.isEmpty() ? QString() : entering_->query());
    control.LoadPersons();
    if (!item.LimitExpr.isEmpty() && control.ToTalPerson() == 0) tellWhyNobody(session);
}

void FrmPickstaff::tellWhyNobody(Session& session) {
    const QString unit = session.UserUnitName.isEmpty() ? "全部单位" : session.UserUnitName,
                  rule = business::rule(cn_, business_.settings());
    const int persons = session.personCount();
    ui_->lblNobody->setText(persons == 0 ? QString("%1没有%2。").arg(unit, session.PersonTypeName)
                                         : QString("%1的 %2 人都不符合本业务的条件%3")
                                               .arg(unit)
                                               .arg(persons)
                                               .arg(rule.isEmpty() ? "。" : "：" + rule + "。"));
    ui_->lblNobody->show();
}

bool FrmPickstaff::HasCheckedPersons() const {
    return cn_.value("select top 1 A0100 from " + ui_->SelPerson1->TblTemp + " where isnull(Checked,'0')='1'")
        .isValid();
}

void FrmPickstaff::confirm() {
    const auto choose = [this] {
        if (!HasCheckedPersons()) return void(MsgBox(this, "请选择人员！", "信息提示"));
        if (MsgBox(this, "是否需要根据选择人员进行做\"" + business_.settings().BusinessItemName + "\"业务？",
                   "信息提示", desktop::Icon::Question, desktop::Buttons::OkCancel) != Answer::Ok)
            return;
        start::withProgress("正在选择人员...", this, [this] {
            // After a failure the list still has everybody to choose from.
            const common::WorkTable chosen(cn_, "Sel");
            cn_.Execute("select B0110,A0100 into " + chosen + " from " + ui_->SelPerson1->TblTemp +
                        " where Checked='1'");
            business_.choose(chosen);
        });
        accept();
    };
    desktop::attempt(this, {}, choose, desktop::Icon::Critical);
}

}  // namespace paydesk
