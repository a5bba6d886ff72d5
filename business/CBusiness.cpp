/*
 * Leads one business through its states: choose fills the copies, InitSelectedPersons prepares
 * rows, Calculate runs the standards, and SaveToBuffers or File carries the result out. The SQL is
 * left to BusinessRows and PersonCopies, the computation to StandardRunner. The name of the
 * current person table links the steps, as it goes into the mark by which later ones find their
 * rows. A step changes state_ and personTable_ through enter after its work has been committed, so
 * a failed one leaves both as they were.
 */
#include "business/CBusiness.h"

#include "common/Tables.h"
#include "platform/files/Log.h"

namespace business {

using common::PersonKeys;
using common::SetTable;

// The members' order matters: lock_ comes before copies_, so a refused user changes no table, and
// copies_ and rows_ keep references to the member settings_, not to the argument.
CBusiness::CBusiness(const Place& place, const BusinessSettings& settings)
    : place_(place),
      cn_(place.calculation),
      settings_(settings),
      lock_(cn_, settings.PersonType),
      copies_(cn_, place.standard, settings_),
      rows_(cn_, settings_, copies_.sets()),
      runner_(cn_) {
    // Must precede empty(), which deletes the marked rows that this check looks for.
    if (rows_.areInUse()) throw BusinessRefused("有其他用户正在操作，请稍后再试。");
    copies_.empty();
    runner_.BusinessId = QString::number(settings_.BusinessId);
    runner_.BusinessItemName = settings_.BusinessItemName;
    runner_.TypeId = settings_.PersonType;
}

CBusiness::~CBusiness() {
    files::tolerate("end of a business", [this] {
        // Fetching anew overwrites unsaved rows in the copies. The lock is released after this
        // body, as members are destroyed later.
        if (state_ != Chosen) copies_.refresh();
        common::dropWorkTable(cn_, personTable_);
    });
}

QString CBusiness::mark(const QString& personTable) const {
    return common::BusinessMark{runner_.BusinessId, settings_.BusinessItemName, personTable}.text();
}

void CBusiness::choose(const QString& selection) {
    copies_.fetch(selection);
    enter(Chosen, {});
}

// Called after the commit.
void CBusiness::enter(State state, QString personTable) {
    state_ = state;
    // When the name stays the same, as after saving, the table is still needed and isn't dropped.
    const QString former = std::exchange(personTable_, personTable);
    if (former != personTable)
        files::tolerate("persons of a business", [&] { common::dropWorkTable(cn_, former); });
}

QString CBusiness::PersonScopeSql() const {
    const QString main = settings_.mainTable().name(), key = main + ".B0110+" + main + ".A0100";
    return "select " + key + " from " + main + " where " +
           (state_ == Chosen ? "1=1" : key + " in (select B0110+A0100 from " + personTable_ + ")");
}

bool CBusiness::isFor(const QString& persons) const {
    return state_ != Chosen &&
           cn_.value("select top 1 A0100 from " + personTable_ + " where B0110+A0100 in (" + persons + ")")
               .isValid();
}

QStringList CBusiness::InitSelectedPersons(const QString& persons) {
    const PersonKeys chosen(cn_, persons);
    progress(5);
    ado::Transaction transaction(cn_);
    copies_.refresh();
    progress(25);
    // The order counts: reported persons go first, refused and repeated changes leave the buffers
    // before showUnreported lets the rest follow the settled rows, and dropSettled judges by the
    // result.
    rows_.dropReported(chosen);
    rows_.dropRejected(chosen);
    rows_.takeBack(chosen);
    rows_.showUnreported(chosen);
    const QStringList settled = rows_.dropSettled(chosen);
    if (!cn_.value(chosen.query()).isValid())
        throw std::runtime_error(settled.isEmpty() ? "所选人员都有未审批的业务，请重新选择人员。"
                                                   : "所选人员做过其他业务，已不符合本业务的条件。");
    progress(50);
    const QString table = prepare(chosen, 50, 90);
    transaction.commit();
    enter(Initialised, table);
    progress(100);
    return settled;
}

QString CBusiness::prepare(const PersonKeys& persons, int from, int to) {
    QString tables;
    for (const QString& set : settings_.sets)
        if (!settings_.table(set).isMain()) tables += settings_.table(set).name() + "|";
    runner_.PersonTable = common::workTable("GZ");
    moveBar(from, to);
    runner_.PrepareBusinessData(persons.query(), tables);
    rows_.clearResults(persons);
    stamp_ = copies_.stamp(runner_.PersonTable);
    return runner_.PersonTable;
}

// The runner's own steps move the bar between two marks.
void CBusiness::moveBar(int from, int to) {
    // Between 50 and 90, step 1 of 4 gives 50+40*1/4=60; max avoids a division by zero when there
    // are no steps.
    runner_.Progress = [=, this](int done, int steps) {
        progress(from + (to - from) * done / std::max(steps, 1));
    };
}

void CBusiness::Calculate(const QString& persons) {
    if (settings_.SF_List.isEmpty()) throw std::runtime_error("未关联标准表和公式！");
    const PersonKeys chosen(cn_, settings_.datamode ? PersonScopeSql() : persons);
    ado::Transaction transaction(cn_);
    QString table = personTable_;
    if (!settings_.datamode) {
        copies_.refresh();
        table = prepare(chosen, 5, 30);
    }
    moveBar(30, 90);
    runner_.RunStandardsAndFormulas(settings_.SF_List, settings_.PersonType, chosen.table());
    if (settings_.overstate) {
        // Signed before the copy, so that the buffered orders carry name and date.
        rows_.sign(place_.user, mark(table));
        rows_.copyTo(&SetTable::calculation, table, mark(table));
    }
    transaction.commit();
    enter(Calculated, table);
    progress(100);
}

void CBusiness::SaveToBuffers() {
    ado::Transaction transaction(cn_);
    if (copies_.stamp(personTable_) != stamp_)
        throw std::runtime_error("所选人员的业务数据已被其他用户更改，请重新进入业务。");
    if (settings_.datamode) rows_.copyTo(&SetTable::buffer, personTable_, mark(personTable_));
    progress(40);
    copies_.saveBuffers(personTable_);
    transaction.commit();
    enter(Saved, personTable_);
    progress(100);
}

void CBusiness::SetApprovalMark(const QString& approval) {
    ado::Transaction transaction(cn_);
    rows_.SetApprovalMark(approval, mark(personTable_));
    transaction.commit();
    enter(approval == "1" ? Approved : Calculated, personTable_);
}

void CBusiness::File(Filing filing) {
    copies_.file(mark(personTable_), filing == Overwrite);
    enter(Saved, personTable_);
}

}  // namespace business
