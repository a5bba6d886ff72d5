/*
 * Takes a person from the typed card to a complete wage history and stores both in the standard
 * database. The work is done on a calculation connection: begin or take opens the card, enter
 * fixes the person and his start, reform or beginWithoutReform lays the ground, and compute adds
 * the years since. After that save stores everything, while keepEntries stores only what was
 * typed. The steps after enter use keys_ without asking whether it is set. reform_, basis_, wages_
 * and wageRecords_ hold the last results, against which later changes are recognised.
 */
#include "newcomers/Intake.h"

#include <QFileInfo>

#include "business/Filing.h"
#include "business/SharedTables.h"
#include "common/CurrentRows.h"
#include "common/FieldModel.h"
#include "common/Identity.h"
#include "common/Refuse.h"
#include "common/Tables.h"
#include "common/TransferMark.h"
#include "common/WageAmounts.h"
#include "newcomers/BaseRecord.h"
#include "newcomers/DueAmounts.h"
#include "postmove/Histories.h"
#include "postmove/clsAthlete.h"
#include "reform/Entries.h"
#include "reform/InstitutionRules.h"
#include "reform/Procedures.h"
#include "reform/Reform.h"
#include "reform/Values.h"
#include "standards/Entry.h"
#include "standards/RaiseRate.h"
#include "standards/StaffKinds.h"
#include "standards/StandardsFile.h"

namespace newcomers {

using business::BusinessRefused;
using common::PersonKeys;
using common::SetTable;

namespace {

// From this day on a post is a change after the reform; an earlier one belongs to what the reform
// starts from.
const QDate afterReform(2006, 7, 1);

// Hands back the settings it was given so that it can stand in the initializer list. A refusal
// throws there, and the constructor's body, which refreshes and creates tables, doesn't run.
const business::BusinessSettings& allowed(const Intake::Place& place,
                                          const business::BusinessSettings& settings) {
    if (ado::isArchive(place.standard, place.standard.DefaultDatabase()))
        throw BusinessRefused("当前打开的是存档数据库，只能查询，不能办理工资业务。");
    if (!settings.allows(place.user))
        throw BusinessRefused("对不起，" + place.user.toUpper() + "不能进行此操作！");
    return settings;
}

// From 1; 0: none.
int firstRecord(const ado::Recordset& records, const std::function<bool(const ado::Row&)>& is) {
    // The place counts rows as the query delivers them and isn't the ID, so the order of the query
    // decides which row it names.
    int place = 0;
    for (const ado::Row record : records) {
        ++place;
        if (is(record)) return place;
    }
    return 0;
}

// When a record of a set began to hold.
QString dateOf(const QString& set) {
    static const QHash<QString, QString> dates{{"A004", "A0430"}, {"A021", "C2107"}, {"A028", "A2815"}};
    return dates.value(set, standards::postDate(set));
}

}  // namespace

Intake::Intake(const Place& place, const business::BusinessSettings& settings, const ReformSettings& reform)
    : place_(place),
      cn_(place.calculation),
      settings_(allowed(place, settings)),
      reformSettings_(reform),
      sets_(business::SelectSet(place.standard, settings.PersonType)),
      lock_(cn_, settings.PersonType),
      mark_{QString::number(settings.BusinessId), settings.BusinessItemName, common::workTable("GZ")},
      rows_(cn_, settings_, sets_, mark_),
      copy_(place.calculation, place.standard, settings.PersonType) {
    business::refreshSharedTables(place.standard, cn_.DefaultDatabase());
    // Both connections need the buffers: fillBuffers clears those beside the calculation, and
    // openBusinesses reads those of the standard database.
    for (const QString& set : sets_)
        for (ado::Connection* cn : {&cn_, &place_.standard}) common::ensureSetBuffers(*cn, table(set));
    lock_.createTable(mark_.serial, "B0110 varchar(20),A0100 varchar(30)");
    reform::registerProcedures();
}

// --- who ---

void Intake::begin(const Kind& kind) {
    copy_.fetch({});
    standards_ = standards::Standards::open(place_.standard);
    // Only the address is kept, so the kind must outlive its use here. take and separate pass it
    // on again and therefore need a kind that was set before.
    kind_ = &kind;
    start_ = {};
    reform_.reset();
    basis_.clear();
    wages_.clear();
}

void Intake::changeKind(const Kind& kind) {
    // Has to happen while reform_ still exists, because the lines below drop the only means of
    // bringing its result back into the main record.
    if (isReformCurrent() && !hasEntries()) keepReform();  // what was saved stays so
    kind_ = &kind;
    reform_.reset();
    basis_.clear();
    wages_.clear();
}

void Intake::take(const common::PersonKey& person) {
    begin(*kind_);
    copy_.fetch(person);
}

void Intake::enter(const common::PersonKey& person, const Start& start) {
    // Somebody whom take fetched already has this key and isn't declared new.
    if (copy_.person() != person) copy_.isNew(person);
    keys_.emplace(cn_, QVector{person});
    start_ = start;
}

MainRecord Intake::record() const {
    return {cn_, table("A001"), person()};
}

QString Intake::name() const {
    return record().text("A0101");
}

// A query for one column, unit and person joined without a separator. The reform takes its persons
// in this form.
QString Intake::persons() const {
    const QString main = table("A001").name();
    return "select " + main + ".B0110+" + main + ".A0100 from " + main + " where " + main + ".B0110+" + main +
           ".A0100=" + common::quoted(person().joined());
}

common::Values Intake::stored() const {
    return MainRecord(place_.standard, table("A001"), person()).read();
}

// Answers warnings and changes nothing; whether to go on is left to the caller.
QStringList Intake::doubts() const {
    const common::Values his = record().read(), before = stored();
    const common::Identity who(his);
    const QDate today = ado::serverTime().date();
    const auto box = [&](const char* field) { return "“" + common::findField(cn_, field)->caption + "”"; };
    QStringList out;
    if (const QString mistake = who.mistake(); !mistake.isEmpty()) out << mistake + "。";
    // Only what differs from the standard database takes part in the search for others. For
    // somebody who isn't stored there, each filled field differs.
    common::Values typed;
    for (const char* field : {"A0101", "A0111", "C0139"})
        if (his[field] != before[field]) typed[field] = his[field];
    const common::Rights rights = common::Rights::read(place_.standard, place_.user);
    for (const QString& other :
         common::othersLike(place_.standard, rights, table("A001"), {{person().person, typed}}))
        out << "可能已经录入：" + other + "。同一个人请用“选择人员”办理，不要重复录入。";
    // Concerns only somebody who isn't stored yet. The warning needs both: the unit has others
    // below it, and nobody in the main table belongs to it directly.
    if (before.isEmpty()) {
        // The card begins with the unit that the office shows, which may be one above all others.
        const QString unit = person().unit;
        if (place_.standard.value("select top 1 1 from sr_department where codeid='UN' and pptr=?", {unit})
                .isValid() &&
            !place_.standard.value("select top 1 1 from " + table("A001").name() + " where B0110=?", {unit})
                 .isValid())
            out << "“" + common::CodeBook(place_.standard).description("UN", unit) +
                       "”还没有这类人员，请检查“单位”。";
    }
    // Somebody born on 1 May 1950 is mentioned from 1 May 2015 on, the day itself included.
    // Exactly 10 years of study still pass.
    const int latestRetirement = 65, longestStudy = 10;
    if (who.birthday.isValid() && who.birthday.addYears(latestRetirement) <= today)
        out << QString("已满%1岁，请检查%2。").arg(latestRetirement).arg(box("A0111"));
    if (his["G0103"].toDouble() > longestStudy) out << box("G0103") + "是" + his["G0103"].toString() + "年。";
    // The rate counts in thousandths: 100 is shown as 10%. Rates from 50 to 300 pass silently, and
    // so does a missing rate or one of 0.
    if (const double rate = standards::raiseRate(his["C9539"].toString()).value_or(0);
        rate > 0 && (rate < 50 || rate > 300))
        out << QString("%1是%2，工资提高%3%。").arg(box("C9539")).arg(rate).arg(rate / 10);
    for (const reform::FormerPost& former : reform::formerPosts) {
        if (settings_.PersonType != former.category) continue;
        const QDate since = his[former.since].toDate();
        // The first year and 2006 both count: a post held since 2001 gives 2006 - 2001 + 1 = 6.
        // With 4 years entered the warning comes, with 6 it doesn't.
        const int years = his[former.years].toInt(), present = 2006 - since.year() + 1;
        if (!his[former.code].toString().trimmed().isEmpty() && since.isValid() && years > 0 &&
            years < present)
            out << QString("%1是%2年，少于现职的%3年。应从担任低一职务时起，一直算到2006年。")
                       .arg(box(former.years))
                       .arg(years)
                       .arg(present);
    }
    return out;
}

// Both records have the same key. If the typed one describes somebody else, the answer is the
// stored name, otherwise it is empty.
QString Intake::replacedPerson() const {
    const common::Values former = stored();
    const common::Identity was(former);
    return common::Identity(record().read()).isAnother(was) ? was.name : QString();
}

void Intake::separate() {
    // Both records and the unit are read before begin, which fetches an empty person into the
    // copy.
    const common::Values former = stored(), typed = record().read();
    common::Values own;
    // What equals the stored value belongs to the person who was there before and doesn't move to
    // the new one.
    for (const auto& [field, value] : typed.asKeyValueRange())
        if (value != former.value(field)) own.insert(field, value);
    const QString unit = person().unit;
    begin(*kind_);
    copy_.isNew(common::Records(cn_, table("A001")).addPerson(unit, own, &place_.standard));
}

// --- the reform ---

// The kind of staff in his record must be what he enters as.
QString Intake::checkedKind() const {
    const QString kind = record().text("C0125");
    // The comparison uses the regular code, so kinds that share one are accepted alike. A code
    // that isn't known gives null and is refused with the same message.
    const standards::StaffKind* staff = standards::staffKind(kind);
    const QStringList fitting = QString::fromUtf8(kind_->staff).split(' ');
    if (!staff || !fitting.contains(staff->regular)) {
        QStringList names;
        for (const QString& each : fitting) names << common::quotedName(cn_, "C0125", each);
        throw std::runtime_error(
            ("人员类别不正确，请检查！\n\n" + QString(kind_->caption) + "应选择" + names.join("、") + "。")
                .toStdString());
    }
    if (kind_->isAthlete() && record().text("A8100").isEmpty())
        throw std::runtime_error("请选择特殊人员类别，例如优秀运动员。");
    return kind;
}

// Holds only while the main record equals the one read before the reform. A single typed field
// ends that, and so does the result of the reform itself where it changed something.
bool Intake::isReformCurrent() const {
    return reform_ && record().read() == reform_->before;
}

// Uses reform_ without asking whether there is one. Both callers ask isReformCurrent first.
void Intake::keepReform() {
    MainRecord main = record();
    reform_->redo(main);
}

void Intake::leaveReform() {
    if (!reform_) return;
    MainRecord main = record();
    reform_->takeBack(main);
}

// The posts that the former history found go with its wages.
void Intake::clearHistory() {
    // The wage history goes completely, but of the posts only the rows with the transfer mark go,
    // so typed ones stay. Athletes have no posts to clear here.
    for (const char* set : {"A055", "A058"})
        cn_.Execute("delete from " + table(set).name() + " where " + keys_->condition());
    if (kind_->isAthlete()) return;
    const QString posts = table(kind_->posts).name();
    cn_.Execute("delete from " + posts + " where Status2=? and " + keys_->condition(),
                {common::transferMark});
    // The row that counted as the current one may be among those deleted, so it has to be
    // determined anew.
    common::repairCurrentRows(cn_, posts, keys_->query());
}

// Each row becomes one string, the set first and then its values. The order by ID makes two
// readings of unchanged data equal, so that the lists can be compared.
QStringList Intake::rowsOf(const QStringList& sets) const {
    QStringList out;
    for (const QString& set : sets) {
        const ado::Recordset rows =
            cn_.Execute("select * from " + table(set).name() + " where B0110=? and A0100=? order by ID",
                        {person().unit, person().person});
        for (const ado::Row row : rows) {
            QStringList values{set};
            for (int i = 0; i < int(rows.columns().size()); ++i) values << row.text(i);
            out << values.join('\n');
        }
    }
    return out;
}

// In an institution the reform reads one field for the posts of all groups. It may still hold what another
// group or a former run put there, and the card shows the post of his own.
void Intake::choosePost(std::string_view group) {
    const auto found = std::ranges::find(reform::staffGroups, group, &reform::StaffGroup::kind);
    if (found == reform::staffGroups.end()) return;
    // The group's own field wins if it is filled. If it is empty, C0170 stays as long as its
    // content fits the group's pattern; content of another group is replaced by the empty field.
    record().change(
        QString("C0170=") + found->post,
        QString("isnull(%1,'')<>'' or isnull(C0170,'') not like '%2%'").arg(found->post, found->posts));
    // Copies the decision back, so that both fields agree even where C0170 was the one that
    // stayed.
    record().change(QString(found->post) + "=C0170");
}

QStringList Intake::reform(const Progress& progress) {
    const QString kind = checkedKind();
    // Everything up to the commit belongs together. The two refusals after the run throw before
    // it.
    ado::Transaction all(cn_);
    MainRecord main = record();
    // Read before the first adjustment, because isReformCurrent later compares the main record
    // with exactly this state.
    RecordChange change{main.read(), {}};
    if (kind_->isArmyCadre()) main.change("C0158='0'");
    // The part above the standard belongs to who has a rate of his own: what he had of it stays.
    if (kind_->name == std::string_view("OptSyZyjs")) {
        // The case has no else: an empty C9539 or "0" makes both fields null, "1" sets them to 1,
        // and a text like "105" leaves them as they are.
        const QString part = "%1=case when rtrim(C9539)='1' then 1 when C9539>'0' then %1 end";
        main.change(part.arg("C0129") + "," + part.arg("C0130"));
    }
    // An ordinary worker has no technical grade, and the reform has a name for it.
    if (kind_->staff == "14") main.change("G0114='0205'", "isnull(G0114,'')=''");
    if (kind_->staff == "24") main.change("C0149='0205',C0152=isnull(C0152,A0141)", "isnull(C0149,'')=''");
    // For an army cadre the kind of staff decides: 21 gives group 11, 22 gives group 12, and with
    // any other kind the group stays empty.
    const std::string_view group = !kind_->isArmyCadre() ? kind_->group
                                   : kind == "21"        ? "11"
                                   : kind == "22"        ? "12"
                                                         : "";
    // Has to come before prepareBaseRecord and the run, which work from this main record. Whoever
    // isn't entered as an athlete loses an A8100 that marks him as one.
    if (settings_.PersonType == "A002") {
        choosePost(group);
        if (!kind_->isAthlete()) main.change("A8100=null", postmove::clsAthlete::athletes);
    }
    const QStringList told = prepareBaseRecord(cn_, main, *kind_);
    clearHistory();

    reform::Request request;
    request.category = settings_.PersonType;
    request.persons = persons();
    // The person is already fixed by the query in persons, so the rights don't need to narrow the
    // choice.
    request.rights = common::Rights::everything();
    request.options = reform::intake;
    request.options.group = group;
    request.entries = reformSettings_.entries;
    request.sets = reformSettings_.sets;
    request.officer = place_.officer;
    request.standards = standards_;
    request.progress = progress;
    const reform::Outcome outcome = reform::run(cn_, request);
    // Only one person was asked for, so the first reason is his.
    if (!outcome.leftOut.isEmpty()) throw std::runtime_error(outcome.leftOut.first().reason.toStdString());
    if (outcome.reformed == 0) throw std::runtime_error("没有增加人员，不能进行下一步！");
    // Together with before this covers the whole step, the adjustments and the prepared base
    // record as well as the run, so that all of it can be taken back or redone.
    change.after = main.read();
    all.commit();
    basis_.clear();
    wages_.clear();
    // Set only after the commit: if something throws earlier, the former reform_ is still there.
    reform_ = change;
    return told;
}

void Intake::beginWithoutReform() {
    checkedKind();
    ado::Transaction all(cn_);
    // His education is the one that he began with, and the post of a former reform isn't his.
    for (const char* set : {"A004", settings_.PersonType == "A021" ? "A013" : "A007"})
        cn_.Call("zz_vqxp_exec_standard", {set, settings_.PersonType, " and " + keys_->condition()});
    if (kind_->isAthlete()) postmove::clsAthlete(&cn_).doDealSyAthlete(" and " + keys_->condition());
    all.commit();
    // Without a reform nothing may be taken back or redone later, so a change kept from an earlier
    // attempt goes.
    reform_.reset();
}

// --- the years since ---

bool Intake::hasEducation() const {
    // Who starts with the reform needs nothing here. With after2006 one record with a date is
    // enough, whenever it was. Otherwise one must be dated by 30 June 2006, so a graduation in
    // July 2006 alone doesn't do.
    if (!start_.after2005 && !start_.after2006) return true;
    return cn_
        .value("select top 1 ID from " + table("A004").name() + " where B0110=? and A0100=? and " +
                   (start_.after2006 ? "A0430 is not null" : "A0430<='2006-06-30'"),
               {person().unit, person().person})
        .isValid();
}

QString Intake::educationNeeded() const {
    return start_.after2006 ? "工资按学历确定，请填写学历和毕业时间。"
                            : "工资按2006年6月底的学历确定，请填写当时的学历和毕业时间。";
}

// What the officer entered, in the order of the page.
ado::Recordset Intake::entries(const QString& set, const QString& columns) const {
    // Posts that the history added carry a mark in Status2 and are left out. Otherwise the places
    // counted from these rows wouldn't match the page.
    return cn_.Execute("select " + columns + " from " + table(set).name() +
                           " where B0110=? and A0100=? and isnull(Status2,'')='' order by ID",
                       {person().unit, person().person});
}

int Intake::incompleteRecord(const QString& set) const {
    // For A001 two fields are joined, so one of them is enough; the other categories have a single
    // field that must be filled.
    const QString placed = settings_.PersonType == "A001"   ? "isnull(A2820,'')+isnull(A2825,'')"
                           : settings_.PersonType == "A021" ? "isnull(A2825,'')"
                                                            : "isnull(A2830,'')";
    const QHash<QString, QString> lacking{
        {"A004", "A0430 is null or isnull(A0405,'')=''"},
        {"A007", "A0707 is null or isnull(A0724,'')=''"},
        {"A013", "C1301 is null or isnull(A1305,'')=''"},
        {"A021", "C2107 is null or isnull(C2111,'')='' or isnull(C2112,'')=''"},
        {"A028", "A2815 is null or isnull(A2805,'')='' or " + placed + "=''"},
        {"A030", "C3002 is null or isnull(C3008,'')=''"}};
    // The set has to be one of the keys above, since another would put an empty condition into the
    // query.
    const ado::Recordset records = entries(set, "case when " + lacking[set] + " then 1 else 0 end");
    // The reform knows his first education and post.
    const bool isKnown = set == "A004" || (set == kind_->posts && !kind_->isAthlete());
    // A single record may therefore stay incomplete. As soon as there are two, or the person
    // starts after 2006, the first incomplete one is reported.
    if (records.RecordCount() == 1 && isKnown && !start_.after2006) return 0;
    return firstRecord(records, [](const ado::Row& record) { return record.integer(0) == 1; });
}

int Intake::futureRecord(const QString& set) const {
    // The whole current month is allowed: on 17 May the limit is 1 June, so 31 May passes and 1
    // June is reported.
    const QDate today = ado::serverTime().date(), next = QDate(today.year(), today.month(), 1).addMonths(1);
    return firstRecord(entries(set, dateOf(set)),
                       [&](const ado::Row& record) { return record.date(0).date() >= next; });
}

int Intake::postOfOtherStaff() const {
    if (settings_.PersonType != "A002" || kind_->isAthlete()) return 0;
    // The first digit of the grade tells the kind of staff: kind 22 expects grades like 205, so
    // the same grade is reported for kind 21. Posts before July 2006 may be of another kind.
    const QString kind = standards::staffKind(record().text("C0125"))->regular, grades = kind == "21"   ? "1"
                                                                                         : kind == "22" ? "2"
                                                                                                        : "3";
    return firstRecord(entries("A030", "C3008,C3002"), [&](const ado::Row& post) {
        return !post.text(0).isEmpty() && !post.text(0).startsWith(grades) &&
               post.date(1).date() >= afterReform;
    });
}

int Intake::postBeforeWork() const {
    if (kind_->isAthlete()) return 0;
    const SetTable posts = table(kind_->posts);
    // Repeats the filter and the order of entries, because the place found here has to name the
    // same row of the page. The main record is joined for A0141, with which each post's date is
    // compared.
    return firstRecord(
        cn_.Execute("select case when " +
                        reform::isLongBefore("p." + standards::postDate(posts.set()), "m.A0141") +
                        " then 1 else 0 end from " + posts.name() + " p inner join " + posts.main().name() +
                        " m on m.B0110=p.B0110 and m.A0100=p.A0100 where p.B0110=? and p.A0100=? and "
                        "isnull(p.Status2,'')='' order by p.ID",
                    {person().unit, person().person}),
        [](const ado::Row& post) { return post.integer(0) == 1; });
}

// An army cadre may have two.
int Intake::postBesideReform() const {
    if (kind_->isAthlete() || kind_->isArmyCadre() || start_.after2005 || start_.after2006) return 0;
    const QString set = kind_->posts,
                  reformed = cn_.value("select " + reform::reformedPost(settings_.PersonType) + " from " +
                                           table("A001").name() + " where B0110=? and A0100=?",
                                       {person().unit, person().person})
                                 .toString()
                                 .trimmed();
    // Looks for the post held last before July 2006, by date and not by row. With 205 since 2004
    // in row 1, 207 since 2001 in row 2 and 206 from the reform, row 2 is skipped as older, 205
    // differs from 206, and the answer is 1.
    int place = 0, last = 0;
    QDate since;
    QString held = reformed;
    for (const ado::Row post : entries(set, standards::postDate(set) + "," + standards::postGrade(set))) {
        ++place;
        const QDate date = post.date(0).date();
        if (!date.isValid() || date >= afterReform || date < since) continue;
        last = place;
        since = date;
        held = post.text(1).trimmed();
    }
    // If no typed post lies before July 2006, held is still the one from the reform and the answer
    // is 0.
    return held == reformed ? 0 : last;
}

// Records may be typed in any order. The latest one tells businesses and approvals what he has now.
void Intake::orderByDate(const QString& set) {
    const QString name = table(set).name(), his = " where B0110=? and A0100=?";
    // The IDs in the order of the dates. Records without a date come first, and equal dates keep
    // the order of their IDs.
    QVector<int> ids;
    for (const ado::Row row :
         cn_.Execute("select ID from " + name + his + " order by isnull(" + dateOf(set) + ",'1900-01-01'),ID",
                     {person().unit, person().person}))
        ids << int(row.integer(0));
    if (std::ranges::is_sorted(ids)) return;
    QVector<int> places = ids;
    std::ranges::sort(places);
    // The same IDs are dealt out again. If 100 is dated 2008 and 200 is dated 2003, ids is 200,
    // 100 and places is 100, 200, so -200 becomes 100 and -100 becomes 200.
    std::vector<QVariantList> moved;
    for (int i = 0; i < ids.size(); ++i)
        moved.push_back({places[i], person().unit, person().person, -ids[i]});
    // Going through negative IDs keeps a new ID from meeting one that is still in use. The status
    // is cleared for all rows, since another row may now be the latest; the repair below sets it
    // again.
    cn_.Execute("update " + name + " set ID=-ID,Status='0000000000'" + his, {person().unit, person().person});
    cn_.WriteRows("update " + name + " set ID=?" + his + " and ID=?", moved);
    common::repairCurrentRows(cn_, name, PersonKeys(cn_, {person()}).query());
}

// The class of a post follows from its grade.
void Intake::completePostClasses() {
    // The last two digits of the grade decide: one that ends in 05 gives class 205.
    if (settings_.PersonType == "A001")
        cn_.Execute("update " + table("A007").name() +
                        " set C0716='2'+right(A0724,2) where isnull(A0724,'')<>'' and B0110=? and A0100=?",
                    {person().unit, person().person});
    if (settings_.PersonType != "A002" || kind_->isAthlete()) return;
    // Professional grades are gathered into classes: 206 lies between 205 and 207 and gives 202,
    // 213 falls to the last class, 205. For all others the class is the grade itself.
    const bool isProfessional =
        kind_->group == "12" || (kind_->isArmyCadre() && record().text("C0125") == "22");
    cn_.Execute(
        "update " + table("A030").name() + " set C3001=" +
            (isProfessional ? "case when C3008 between '201' and '204' then '201' when C3008 between '205' "
                              "and '207' then '202' when C3008 between '208' and '210' then '203' when "
                              "C3008 in('211','212') then '204' else '205' end"
                            : "C3008") +
            " where isnull(C3008,'')<>'' and B0110=? and A0100=?",
        {person().unit, person().person});
}

// The years begin with the result of the reform. Who has none begins with nothing but his kind of staff.
void Intake::beginHistory() {
    const QString orders = table("A055").name(), records = table("A058").name(), main = table("A001").name(),
                  own = " where " + keys_->condition();
    // The row with ID 100 only gives the computation something to start from; computeYears deletes
    // it when the years are there.
    if (start_.after2006) {
        clearHistory();
        cn_.Execute("insert into " + records +
                    "(B0110,A0100,ID,Status) select B0110,A0100,100,'1000000000' from " + main + own);
        cn_.Execute("insert into " + orders +
                    "(B0110,A0100,ID,Status,A5510) select B0110,A0100,100,'1000000000',C0125 from " + main +
                    own);
        return;
    }
    // The reform writes the first wage record, so without one there is nothing from which the
    // years could go on.
    if (!cn_.value("select top 1 ID from " + records + own).isValid())
        throw std::runtime_error("请先回到上一步套改后再执行！");
    // Removes the years of an earlier computation and makes the reform's row the current one
    // without a mark. This way compute can run again after each correction.
    for (const QString& name : {orders, records}) {
        cn_.Execute("delete from " + name + own + " and ID>100");
        cn_.Execute("update " + name + " set Status='1000000000',Status2=''" + own);
    }
}

QStringList Intake::computeYears() {
    const postmove::Histories histories = postmove::computeHistories(
        cn_, settings_.PersonType, *keys_, QFileInfo(cn_.file(standards::fileName)).path());
    // No history was written, so the reasons for that become the refusal. Otherwise they are only
    // remarks that compute hands on.
    if (histories.written == 0) throw std::runtime_error(histories.missing.join('\n').toStdString());
    if (!start_.after2006) return histories.remarks;
    const QString own = " where " + keys_->condition();
    // With only the helper row left, no change came about and there would be nothing to approve.
    // This must be asked before that row is deleted.
    if (!cn_.value("select top 1 ID from " + table("A055").name() + own + " and ID>100").isValid())
        throw std::runtime_error("到本月为止还没有工资变动，请检查参加工作时间。");
    for (const char* set : {"A055", "A058"})
        cn_.Execute("delete from " + table(set).name() + own + " and ID=100");
    return histories.remarks;
}

// What each change brought. The last one gets the mark by which it waits for the approval.
void Intake::completeRecords() {
    const QString records = table("A058").name(), wage = "isnull(%1.C5804,isnull(%1.E5831,0))";
    // The increase is the wage less that of the record 100 IDs before: 1500 after 1420 gives 80.
    // C5804 counts first, then E5831, then 0. A record without a predecessor isn't joined and
    // stays empty, and an increase already there isn't touched.
    cn_.Execute("update t set E5881=" + wage.arg("t") + "-" + wage.arg("p") + " from " + records +
                " t inner join " + records +
                " p on p.B0110=t.B0110 and p.A0100=t.A0100 and p.ID=t.ID-100 where t.E5881 is null and "
                "t.B0110+t.A0100 in (" +
                keys_->query() + ")");
    // A status that begins with 1 belongs to the current record, so the years before stay without
    // this mark. bufferHistory later tells the two apart by it.
    for (const char* set : {"A055", "A058"})
        cn_.Execute("update " + table(set).name() + " set Status2=? where left(Status,1)='1' and " +
                        keys_->condition(),
                    {mark_.text()});
    if (!settings_.SF_List.isEmpty())
        standards::run(cn_, settings_.SF_List, settings_.PersonType, keys_->table());
    rows_.sign(place_.user, *keys_);
}

// Whatever else waited there rests on his former wage.
void Intake::fillBuffers() {
    // A set need not have both tables, so each is looked for before anything is deleted from it.
    for (const QString& set : sets_)
        for (const QString& name : {table(set).buffer(), table(set).calculation()})
            if (common::hasTable(cn_, name))
                cn_.Execute("delete from " + name + " where " + keys_->condition());
    // The new rows wait beside the calculation for now; save decides whether they go on to the
    // buffers or straight into the sets.
    rows_.copyTo(&SetTable::calculation, *keys_);
}

QStringList Intake::compute(const Progress& progress) {
    const auto at = [&](const char* caption, int done) {
        if (progress) progress(caption, done, 4);
    };
    ado::Transaction all(cn_);
    at("正在准备工资业务...", 0);
    beginHistory();
    at("正在逐年计算工资变动...", 1);
    const QStringList lacking = computeYears();
    // Only now, since computing the years may have added posts of its own. Sorted by date, they
    // and the typed ones form one sequence.
    for (const QString& set : {QString("A004"), QString(kind_->posts)}) orderByDate(set);
    completePostClasses();
    at("正在计算工资合计...", 2);
    completeRecords();
    at("正在准备审批数据...", 3);
    fillBuffers();
    all.commit();
    // Read after the commit as the state to which the results belong. followAmounts finds in
    // wageRecords_ what an amount was before somebody typed over it.
    basis_ = basis();
    wages_ = wages();
    wageRecords_ = wageRecords();
    return lacking;
}

QMap<int, common::Values> Intake::wageRecords() const {
    // Sorted by ID and therefore by time, on which followAmounts relies when it carries a
    // difference from one record to the next.
    QMap<int, common::Values> out;
    const ado::Recordset found =
        cn_.Execute("select * from " + table("A058").name() + " where B0110=? and A0100=?",
                    {person().unit, person().person});
    for (const ado::Row row : found)
        for (int i = 0; i < int(found.columns().size()); ++i)
            out[int(row.integer("ID"))][found.columnName(i).toUpper()] = row.value(i);
    return out;
}

// The increase is the difference to the wage before, so that of the next record changes too.
void Intake::followAmounts() {
    const common::WageAmounts amounts(cn_, table("A058"));
    const auto wage = [](const common::Values& record) {
        // The same choice between the two totals as in completeRecords, so that the increases stay
        // comparable.
        return record[record["C5804"].isNull() ? "E5831" : "C5804"].toDouble();
    };
    ado::Transaction all(cn_);
    common::Records records(cn_, table("A058"));
    bool areKnown = true;
    double before = 0;  // how much more the record before pays
    const QMap<int, common::Values> present = wageRecords();
    for (const auto& [id, now] : present.asKeyValueRange()) {
        // Empty for a record that wasn't there after the last computation. Such a record gets no
        // amounts from the standards and counts as no difference.
        const common::Values known = wageRecords_.value(id);
        QStringList written;
        for (const auto& [field, value] : now.asKeyValueRange())
            if (value != known.value(field)) written << field;
        // Records without a change get empty values instead of none, so they aren't mistaken for a
        // place that the standards don't know.
        const std::optional<common::Values> due =
            known.isEmpty() || written.isEmpty() ? common::Values() : dueAmounts(cn_, record(), written, now);
        common::Values record = now, changed;
        if (due) {
            // The new amounts must be in the record before the totals are formed, or the sums
            // would still contain the old ones.
            record.insert(*due);
            changed = amounts.totals(written + due->keys(), record);
            changed.insert(*due);
        } else {
            areKnown = false;
            // Only this record goes back to its former values; what was typed into others is still
            // accepted.
            for (const QString& field : written) changed[field] = known.value(field);
        }
        record.insert(changed);
        // If one record rises from 1420 to 1470, more is 50 and its increase grows by 50. The next
        // one is unchanged, so its increase falls by 50, and after that nothing differs any more.
        // An increase that was typed itself stays.
        const double more = known.isEmpty() ? 0 : wage(record) - wage(known);
        if (more != before && !written.contains("E5881"))
            changed["E5881"] = now["E5881"].toDouble() + more - before;
        before = more;
        records.update(person(), id, changed);
    }
    all.commit();
    wageRecords_ = wageRecords();
    // Refused only after the commit, so that the restored values and the accepted changes are
    // already stored when the message comes.
    if (!areKnown)
        common::refuse(
            "工资标准中没有这样的级别、档次或薪级，已恢复原来的内容。级别和档次都要修改的，可以先改另一项。");
}

// --- the way into the standard database ---

int Intake::formerRecords() const {
    // Counts in the standard database, because the calculation connection may already hold the
    // newly computed years.
    return place_.standard
        .value("select count(*) from " + table("A058").name() + " where B0110=? and A0100=?",
               {person().unit, person().person})
        .toInt();
}

QStringList Intake::openBusinesses() const {
    QStringList out;
    for (const ado::Row row :
         place_.standard.Execute("select distinct Status2 from " + table("A055").buffer() +
                                     " where B0110=? and A0100=? order by Status2",
                                 {person().unit, person().person}))
        if (const auto mark = common::BusinessMark::of(row.text(0)); mark && mark->itemName != mark_.itemName)
            out << mark->itemName;
    return out;
}

// The years before the last order wait with it.
void Intake::bufferHistory() {
    for (const char* set : {"A055", "A058"}) {
        // Earlier is whatever doesn't carry this business's mark, so the order that copyTo has
        // just put into the buffer stays. Deleting first keeps the years from standing there
        // twice.
        const QString buffer = table(set).buffer(), earlier = " isnull(Status2,'')<>" +
                                                              common::quoted(mark_.text()) + " and " +
                                                              keys_->condition();
        cn_.Execute("delete from " + buffer + " where" + earlier);
        common::copyRows(cn_, table(set).name(), buffer, earlier);
        // None of these rows may count as current, and the transfer mark keeps them apart from the
        // order that waits for approval.
        cn_.Execute("update " + buffer + " set Status='0000000000',Status2=? where" + earlier,
                    {common::transferMark});
    }
}

// Posts that the history found are his from now on, like those that the officer entered.
void Intake::settlePosts() {
    if (kind_->isAthlete()) return;
    // Must be asked before the update, which changes rows of the posts. If the results were
    // current, basis_ is read again below, so that removing the mark doesn't look like a new
    // entry.
    const bool wasComputed = isComputed();
    cn_.Execute(
        "update " + table(kind_->posts).name() + " set Status2='' where Status2=? and " + keys_->condition(),
        {common::transferMark});
    if (wasComputed) basis_ = basis();
}

// Somebody may have changed the organisation since he came on the card.
void Intake::requirePlace() const {
    const common::Values his = record().read();
    common::Records::requirePlace(place_.standard, {person().unit, his["E0122"].toString().trimmed(),
                                                    his["M9021"].toString().trimmed()});
}

void Intake::save() {
    ado::Transaction all(cn_);
    // Both checks come before the first change: the stored data must still be as it was fetched,
    // and the unit and department must still exist.
    copy_.requireUnchanged();
    requirePlace();
    settlePosts();
    // All rows are taken without a filter. settlePosts has to run before, so that posts from the
    // history arrive without their mark.
    for (const QString& set : {QString("A001"), QString("A004"), QString("A011"), QString("A023"),
                               QString("A025"), QString("A028"), QString(kind_->posts)})
        copy_.store(set, "1=1");
    // With overstate the wages wait in the buffers for the approval and the sets keep the former
    // ones. Otherwise they go into the sets at once, lose their mark, and nothing may stay behind
    // in the calculation tables.
    if (settings_.overstate) {
        rows_.copyTo(&SetTable::buffer, *keys_);
        bufferHistory();
    } else {
        for (const char* set : {"A055", "A058"}) {
            copy_.store(set, "1=1");
            place_.standard.Execute("update " + table(set).name() + " set Status2='' where " +
                                    keys_->condition());
            cn_.Execute("delete from " + table(set).calculation() + " where " + keys_->condition());
        }
    }
    // Comes after both branches, since the first one fills the buffers that are stored here.
    copy_.storeBuffers();
    // Behind the wages that stay in force until the approval.
    for (const char* set : {"A055", "A058"})
        business::follow(place_.standard, table(set).buffer(), table(set).name(), keys_->condition(),
                         table(set).calculation());
    copy_.noteStored();
    all.commit();
}

// On his card stands what was typed; what was saved has the result of the reform too.
bool Intake::hasEntries() {
    if (isEmpty()) return false;
    // Remembered, because the answer may change once the result is put back. For the comparison
    // with what was saved the reform is redone for a moment and then taken back, so the card looks
    // the same afterwards.
    const bool isOnCard = isReformCurrent();
    if (isOnCard) keepReform();
    const bool out = copy_.hasChanges();
    if (isOnCard) leaveReform();
    return out;
}

void Intake::keepEntries() {
    if (isEmpty()) return;
    ado::Transaction all(cn_);
    copy_.requireUnchanged();
    requirePlace();
    // The result of the reform is removed first, so that only typed values reach the standard
    // database.
    leaveReform();
    for (const QString& set : {QString("A004"), QString(kind_->posts)}) orderByDate(set);
    // The wage history isn't stored here, and the filter leaves out posts that carry a mark from
    // the history. What remains is what somebody entered, and it can be taken up again later.
    for (const QString& set : {QString("A001"), QString("A004"), QString("A023"), QString("A025"),
                               QString("A028"), QString(kind_->posts)})
        copy_.store(set, "isnull(Status2,'')=''");
    copy_.noteStored();
    all.commit();
}

}  // namespace newcomers
