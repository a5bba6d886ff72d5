/*
 * Lets the user pick the persons for the open business. The constructor fills the list through
 * InitSelection, which finds who meets the conditions, keeps their keys in entering_ and hands
 * them to the selection control; for an item with a rule, tellCondition then explains in a label
 * who is missing and why. The work tables late_ and the control's TblTemp live on the same
 * connection cn_, so the queries can join them with the main set. Confirming copies the ticked
 * persons to a table of their own for the business, and done drops the list's table.
 */
#include "paydesk/FrmPickstaff.h"

#include "ado/Turn.h"
#include "business/CBusiness.h"
#include "business/StartDates.h"
#include "common/Categories.h"
#include "common/Tables.h"
#include "common/TransferMark.h"
#include "common/WorkTable.h"
#include "desktop/Messages.h"
#include "paydesk/Session.h"
#include "pickstaff/PersonList.h"
#include "standards/StaffKinds.h"
#include "start/EmptyHint.h"
#include "start/dlgProgress.h"
#include "ui_FrmPickstaff.h"

namespace paydesk {

using desktop::Answer;
using desktop::MsgBox;

namespace {

QString unitOf(const Session& session) {
    return session.UserUnitName.isEmpty() ? "全部单位" : session.UserUnitName;
}
QString nobody(const Session& session) {
    return QString("%1没有%2。").arg(unitOf(session), session.PersonTypeName);
}

// "李梅、何俊、王芳等5人"
QString listed(const QStringList& first, int all) {
    // With three names and all at 5 the text ends in "等5人"; with two names and all at 2 it is just
    // the names. Nobody gives an empty string, which the callers test to leave out a line.
    return first.join("、") + (all > first.size() ? QString("等%1人").arg(all) : QString());
}

}  // namespace

FrmPickstaff::FrmPickstaff(business::CBusiness& business, Session& session, QWidget* parent)
    : QDialog(parent),
      business_(business),
      cn_(session.StandardCn),
      late_(cn_, "Late"),
      ui_(std::make_unique<Ui::FrmPickstaff>()) {
    ui_->setupUi(this);
    // Needs the widgets from setupUi, and must come before the focus is set below, which depends
    // on how many persons were proposed.
    InitSelection(session);
    const auto chooseBy = [this](QPushButton* button, pickstaff::SelectType mode) {
        connect(button, &QPushButton::clicked, this, [this, mode] {
            ui_->SelPerson1->pickstaffMode(mode);
            ui_->SpbOk->setFocus();  // else Enter would choose once more
        });
    };
    chooseBy(ui_->SuperBtn1, pickstaff::DepartMentSelect);
    chooseBy(ui_->SuperBtn2, pickstaff::ManureSelect);
    chooseBy(ui_->SuperBtn3, pickstaff::ConditionSelect);
    connect(ui_->SpbOk, &QPushButton::clicked, this, &FrmPickstaff::confirm);
    connect(ui_->SpbCancel, &QPushButton::clicked, this, &QDialog::reject);
    // Enter takes the persons who are proposed, or chooses some.
    (ui_->SelPerson1->ToTalPerson() > 0 ? ui_->SpbOk : ui_->SuperBtn2)->setFocus();
}

FrmPickstaff::~FrmPickstaff() = default;

// accept(), reject() and closing the window all end here, so the list's table is dropped whichever
// way the dialog is left.
void FrmPickstaff::done(int result) {
    start::withProgress("正在关闭...", this, [this, persons = ui_->SelPerson1->TblTemp] {
        ado::Turn::settle();
        common::dropWorkTable(cn_, persons);
        // From here on entering_ reads as empty, which elsewhere stands for everybody, so no
        // choice may follow.
        entering_.reset();
    });
    QDialog::done(result);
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
    // Made before any condition is looked at, because lateOnes() reads it even when no search
    // runs; it then counts 0 rows.
    cn_.Execute("create table " + late_ + "(B0110A0100 varchar(50) primary key,Note varchar(20))");
    QStringList conditions;
    // The table name is put straight before the unit condition, so that condition has to begin
    // with a column name.
    if (const QString unit = session.unitCondition(); !unit.isEmpty()) conditions << main + "." + unit;
    if (const QString entry = business::entryCondition(item, control.rights); !entry.isEmpty())
        conditions << entry;
    // An item's rule looks into several sets, so it is asked once.
    if (!conditions.isEmpty()) {
        start::withProgress("正在查找符合条件的人员...", parentWidget(), [&] {
            // The version is read before the search. A change made while the search runs then
            // can't pass for one that it saw when choose() gets asked_.
            if (!item.LimitExpr.isEmpty()) asked_ = business_.version();
            {
                // The search has the first 60 percent of the progress. The braces end this part
                // before the next one, from 0.6 to 1, begins.
                const ado::Turn::Part search(0, 0.6, ado::Turn::Part::OneStatement);
                entering_.emplace(cn_, "select " + main + ".B0110+" + main + ".A0100 from " + main +
                                           " where " + conditions.join(" and "));
            }
            // Late persons are looked for only when the item has both a rule and an SF_List.
            // Otherwise late_ stays empty and withoutWage_ stays 0, and tellCondition leaves out
            // both lines.
            if (item.LimitExpr.isEmpty() || item.SF_List.isEmpty()) return;
            const ado::Turn::Part late(0.6, 1);
            withoutWage_ = business::findLate(cn_, item, *entering_, late_);
        });
        control.ConditionPower = entering_->condition();
    }
    if (!lateOnes().isEmpty()) {
        control.Notes = late_;
        control.NotesName = "漏办";
    }
    // Connected before the list is filled, so that a count sent while it loads reaches the label
    // too.
    connect(&control, &pickstaff::SelPerson::TotalPickstaff, this,
            [this](int chosen) { ui_->lblCount->setText(QString("已选择 %1 人").arg(chosen)); });
    control.fillTable(item.LimitExpr.isEmpty() ? QString() : entering_->query());
    control.LoadPersons();
    if (!item.LimitExpr.isEmpty()) return tellCondition(session);
    // Reached only for an item without a rule. The hint tells a list that is empty because nobody
    // was chosen yet from one whose unit has no persons at all.
    new start::EmptyHint(control.findChild<pickstaff::PersonList*>(),
                         session.personCount() > 0 ? "用上面的按钮选择办理本业务的人员。" : nobody(session));
}

// For whom the business is, and why others can't be chosen.
void FrmPickstaff::tellCondition(Session& session) {
    // Collects one line for each thing there is to say and skips those with an empty answer. An
    // empty unit and a unit where nobody fits exclude each other: 12 persons and an empty list
    // give the line with the 12, 0 persons give only the line of nobody().
    const QString unit = unitOf(session), rule = business::rule(cn_, business_.settings());
    const int persons = session.personCount();
    QStringList lines;
    if (!rule.isEmpty()) lines << "本业务的条件：" + rule + "。";
    if (persons == 0)
        lines << nobody(session);
    else if (ui_->SelPerson1->ToTalPerson() == 0)
        lines << QString("%1的 %2 人都不符合本业务的条件。").arg(unit).arg(persons);
    if (const QString late = lateOnes(); !late.isEmpty())
        lines << "以前年度漏办：" + late + "。先补办最早的一次，批准后再办下一次。";
    if (withoutWage_ > 0)
        lines << QString(
                     "%1 人算不出工资：缺少计算需要的记录，或者标准表中没有相应的标准。按“计算”时列出姓名。")
                     .arg(withoutWage_);
    QStringList missing;
    QString unassessed, unconfirmed, newcomers;
    // Last year by the server's time: in 2026 the assessments of 2025 are asked for.
    const int year = ado::serverTime().date().year() - 1;
    start::withProgress("正在查找缺少的记录...", parentWidget(), [&] {
        missing = missingRecords(session);
        unassessed = notAssessed(session, year);
        unconfirmed = notConfirmed(session);
        newcomers = namesOf(inUnit(session) + " and " + isNewcomer());
    });
    if (!missing.isEmpty()) lines << missing.join("；") + "。他们不能选择，请先在“人员管理”中录入。";
    if (!unassessed.isEmpty())
        lines << QString("没有%1年度的考核结果：%2。请先在“人员管理”中录入，以免漏办。")
                     .arg(year)
                     .arg(unassessed);
    if (!unconfirmed.isEmpty())
        lines << QString("转正定级还没有批准：%1。批准以后才能选择，请不要漏办。").arg(unconfirmed);
    if (!newcomers.isEmpty())
        lines << QString("调入人员的工资还没有批准：%1。批准以后才能选择。").arg(newcomers);
    ui_->lblCondition->setText(lines.join('\n'));
    ui_->lblCondition->show();
}

QString FrmPickstaff::inUnit(Session& session) const {
    const business::BusinessSettings& item = business_.settings();
    // The leading "1=1" keeps the result a valid condition when neither unit nor rights restrict
    // anything, so callers can append " and ..." to it. Empty parts must be removed, or the join
    // would leave two "and" side by side.
    QStringList all{"1=1", session.unitCondition(),
                    session.businessViewer(item.PersonType).rights.clause(item.mainTable())};
    all.removeAll("");
    return all.join(" and ");
}

// Whose last assessment isn't entered yet may have earned a rise that the condition doesn't find.
QString FrmPickstaff::notAssessed(Session& session, int year) const {
    const business::BusinessSettings& item = business_.settings();
    // A rule whose text doesn't name the assessment table can't miss anybody for lack of an
    // assessment, so there is nothing to report.
    if (!item.LimitExpr.contains(item.table("A025").name())) return {};
    return namesOf(inUnit(session) + " and " + business::isUnassessed(item.PersonType, year));
}

// The condition reads settled records, in which they are still on probation.
QString FrmPickstaff::notConfirmed(Session& session) const {
    const business::BusinessSettings& item = business_.settings();
    // The same test as in notAssessed. The confirmation orders are then looked for in buffer(),
    // not in name(), and rows that count as history are left out.
    if (!item.LimitExpr.contains(item.table("A025").name())) return {};
    return namesOf(inUnit(session) + " and B0110+A0100 in (select B0110+A0100 from " +
                   item.table("A055").buffer() + " where A5515 in (" + standards::confirmationReasons +
                   ") and not " + common::isHistory() + ")");
}

// Whoever was taken in has his wages only when they are approved.
QString FrmPickstaff::isNewcomer() const {
    const business::BusinessSettings& item = business_.settings();
    // Both halves must hold: a transfer mark in the buffer and no A058 record at all. The outer
    // brackets matter because missingRecords puts "not" in front; without them it would negate
    // only the first half.
    return "(B0110+A0100 in (select B0110+A0100 from " + item.table("A055").buffer() + " where " +
           common::marksTransfer("Status2") + ") and B0110+A0100 not in (select B0110+A0100 from " +
           item.table("A058").name() + "))";
}

QString FrmPickstaff::namesOf(const QString& condition) const {
    // The condition goes unchanged into two statements, one for the first three names and one for
    // the count, so it must be valid on the main set alone. With no match both come out empty and
    // the result is an empty string.
    const QString persons = " from " + business_.settings().mainTable().name() + " where " + condition;
    QStringList first;
    for (const ado::Row row : cn_.Execute("select top 3 A0101" + persons + " order by B0110,ID"))
        first << row.text(0).trimmed();
    return listed(first, cn_.value("select count(*)" + persons).toInt());
}

// "没有“工资变动”记录：李梅、何俊" for each set that the condition reads, and for each year it counts from.
QStringList FrmPickstaff::missingRecords(Session& session) {
    const business::BusinessSettings& item = business_.settings();
    const QString among = inUnit(session);
    QStringList out;
    for (const common::NamedSet& set : common::shownSets(session.businessViewer(item.PersonType))) {
        const common::SetTable table = item.table(set.id);
        // Only sets that the rule's text names can keep somebody out. The main set is passed over,
        // since each person looked at here comes from it.
        if (table.isMain() || !item.LimitExpr.contains(table.name())) continue;
        // Newcomers are excluded because tellCondition has a line of its own for them. Inside the
        // subquery the main table is written out, since t has columns of the same names and a bare
        // B0110 would mean t's own.
        const QString names = namesOf(among + " and not " + isNewcomer() + " and not exists(select * from " +
                                      table.name() + " t where t.B0110=" + item.mainTable().name() +
                                      ".B0110 and t.A0100=" + item.mainTable().name() + ".A0100)");
        if (!names.isEmpty()) out << QString("没有“%1”记录：%2").arg(set.name, names);
    }
    // From these years on the condition counts: whose order lacks one would never be found.
    for (const char* year : {"E5504", "E5507"}) {
        // The query below excludes whoever was found, so it needs entering_ as well as a rule that
        // names the year.
        if (!item.LimitExpr.contains(year) || !entering_) continue;
        // Names those who were not found and have an order whose Status begins with 1 and whose
        // year is null or blank. Orders of a kind that has a Probation entry don't count, so their
        // missing year isn't reported.
        const QString names =
            namesOf(among + " and B0110+A0100 not in (" + entering_->query() +
                    ") and B0110+A0100 in (select B0110+A0100 from " + item.table("A055").name() +
                    " where left(Status,1)='1' and isnull(" + year +
                    ",'')='' and A5510 not in (select Kind from StaffKinds where Probation<>''))");
        const auto field = common::findField(cn_, year);
        if (!names.isEmpty() && field) out << QString("没有“%1”：%2").arg(field->caption, names);
    }
    return out;
}

// "李梅（2026年1月起）、何俊（2026年1月起）等5人"
QString FrmPickstaff::lateOnes() const {
    // Empty when late_ has no rows. InitSelection uses that to leave the notes column unset, and
    // tellCondition to skip its line.
    const int all = cn_.value("select count(*) from " + late_).toInt();
    QStringList first;
    for (const ado::Row row :
         cn_.Execute("select top 3 m.A0101,l.Note from " + late_ + " l inner join " +
                     business_.settings().mainTable().name() +
                     " m on m.B0110+m.A0100=l.B0110A0100 order by l.Note,m.B0110,m.ID,m.A0100"))
        first << row.text(0).trimmed() + "（" + row.text(1) + "）";
    return listed(first, all);
}

bool FrmPickstaff::HasCheckedPersons() const {
    // One ticked row is enough, so the query stops at the first. A Checked that is null counts as
    // not ticked.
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
            // For an item without a rule asked_ is still empty, as no version was read.
            business_.choose(chosen, asked_);
        });
        // Must come last: it leads to done(), which drops the table that the statement above
        // reads. An exception from the choice skips it, and the dialog stays open.
        accept();
    };
    desktop::attempt(this, {}, choose);
}

}  // namespace paydesk
