/*
 * Decides whether the persons named in a package may be taken in here. The constructor copies them
 * into a work table of this database and marks newcomers, so that each later question is one query
 * against the local sets. follow() corrects units that changed meanwhile, and carryInto() then
 * writes the corrected units into the package's own tables, so it has to come second. The require
 * methods change none of these persons: they throw with the names that their condition finds.
 */
#include "exchange/Arrivals.h"

#include "business/BusinessSettings.h"
#include "common/Categories.h"
#include "common/Identity.h"
#include "common/Tables.h"
#include "exchange/Moves.h"
#include "exchange/RowTests.h"
#include "persons/RetiredPersons.h"

namespace exchange {

using common::SetTable;

// All names are read even though ten are shown, since the message tells their number: twelve give
// ten names and "等 12 人。", up to ten end with a plain full stop. Without a row it returns quietly.
void refuseThose(ado::Connection& cn, const QString& reason, const QString& query, const QString& counter) {
    QStringList names;
    for (const ado::Row row : cn.Execute(query)) names << row.text(0).left(longestName);
    if (names.isEmpty()) return;
    const int shown = 10;
    throw std::runtime_error(
        (reason + "：" + names.mid(0, shown).join("、") +
         (names.size() > shown ? QString("等 %1 %2。").arg(names.size()).arg(counter) : QString("。")))
            .toStdString());
}

namespace {

// What the sender calls his units. Packages of older versions don't tell.
common::WorkTable namesOfUnits(ado::Connection& cn, ado::Connection& package) {
    common::WorkTable out(cn, "Units");
    cn.Execute("create table " + out + "(code varchar(20),description varchar(100),primary key(code))");
    // Without this table in the package the result stays empty. Joins with it then find nothing,
    // so no unit counts as renamed.
    if (common::hasTable(package, "Units")) common::copyRows(package, "Units", cn, out);
    return out;
}

}  // namespace

// Only codes known on both sides can differ, as the join drops the others. The codes are put
// inside in(...), so they have to be a query with one column.
QStringList unitsCalledOtherwise(ado::Connection& cn, ado::Connection& package, const QString& codes) {
    QStringList out;
    const common::WorkTable sent = namesOfUnits(cn, package);
    for (const ado::Row row :
         cn.Execute("select s.code,s.description,d.description from " + sent +
                    " s inner join sr_department d on d.code=s.code and d.description<>s.description where "
                    "s.code in(" +
                    codes + ") order by s.code"))
        out << row.text(0) + " " + row.text(1) + " → " + row.text(2);
    return out;
}

Arrivals::Arrivals(ado::Connection& cn, const QString& category, const common::Rights& rights,
                   ado::Connection& package, const QString& persons)
    : cn_(cn), main_("A001", category), seen_(rights.clause(main_)), table_(cn, "In") {
    // The key is unit and number together: the same person may come under two units, which
    // requireHere() reports, but not twice under one.
    cn.Execute("create table " + table_ +
               "(B0110 varchar(20),A0100 varchar(30),A0101 varchar(50),C0139 varchar(18),E0122 varchar(20),"
               "M9021 varchar(20),IsNew int,primary key(B0110,A0100))");
    common::copyRows(package, persons, cn, table_);
    // Unit and number are compared as one text, so somebody who stands here under another unit
    // counts as new until follow() finds him.
    cn.Execute("update " + table_ + " set IsNew=case when B0110+A0100 in (select B0110+A0100 from " +
               main_.name() + ") then 0 else 1 end");
    if (!cn.value(keys()).isValid()) throw std::runtime_error("数据包中没有人员。");
}

// Whom the package doesn't name is called as here, but only for those who may see him.
void Arrivals::refuse(const QString& reason, const QString& where) const {
    const QString main = main_.name();
    // The first name that exists is taken: the package's, then the local one if the user may see
    // that person, then the last ten digits of the number. The condition stands behind the alias p
    // and may use it or bare column names.
    refuseThose(cn_, reason,
                "select isnull(nullif(p.A0101,''),isnull((select A0101 from " + main + " where " + main +
                    ".B0110=p.B0110 and " + main + ".A0100=p.A0100" +
                    (seen_.isEmpty() ? QString() : " and " + seen_) +
                    "),'人员编码'+right(p.A0100,10))) from " + table_ + " p where " + where +
                    " order by p.B0110,p.A0100");
}

void Arrivals::requireNames() const {
    refuse("数据包中没有下列人员的姓名，不能核对是不是同一个人。请对方选上“姓名”重新发送",
           "isnull(A0101,'')=''");
}

// The next number is counted on from the greatest one.
void Arrivals::requireNumbers() const {
    // Ten digits of equal length compare as text just as they do as numbers, so 9000000000 is
    // refused and 8999999999 passes. Persons who are here already keep whatever number they have.
    refuse("下列人员的人员编码不合规则，没有接收",
           "IsNew=1 and (len(A0100)<>30 or right(A0100,10) like '%[^0-9]%' or "
           "right(A0100,10)>'8999999999')");
}

void Arrivals::requireOwn() const {
    refuse(
        "数据包中有不属于本单位机构的人员。如果本单位还没有他们的单位，请先在“机构/岗位设置”中接收或新建；"
        "如果单位编码改过，请对方在那里改成和本单位相同的编码，再重新发送（工资业务先撤回，再上报）。涉及人员",
        "B0110 not in (select code from sr_department where codeid='UN')");
    // Only changes the wording: if no identity number was sent, a changed name could be the whole
    // reason, and the message asks for the numbers.
    const bool hasIdentities =
        cn_.value("select top 1 A0100 from " + table_ + " where isnull(C0139,'')<>''").isValid();
    QStringList places{main_.category()};  // where the same person may stand
    // Somebody who retires may still stand in the category where he worked, so his number is
    // compared there too.
    if (main_.category() == persons::retiredCategory) places << persons::formerCategories();
    // Rows with neither name nor identity number are passed over here, as they give nothing to
    // compare; requireNames() asks about them.
    for (const QString& category : places)
        refuse(QString("双方各自增加过人员（请一方删除自己增加的，接收对方的以后再录入），"
                       "或者上报单位的编码和本单位的另一个单位相同（请它改用上级分配的编码）。") +
                   (hasIdentities ? "" : "如果只是改过姓名，请对方选上“身份证号”重新发送。") +
                   "下列人员的人员编码在本单位属于别人",
               "isnull(A0101,'')+isnull(C0139,'')<>'' and exists(select * from " +
                   SetTable("A001", category).name() +
                   " a where a.B0110=p.B0110 and a.A0100=p.A0100 and not " + persons::isSame("a", "p") + ")");
}

bool Arrivals::follow(ado::Connection& package) const {
    const QString moved =
        "p.IsNew=1 and exists(select * from GZ_FormerUnit f where f.A0100=p.A0100 and f.Unit=p.B0110)";
    // Asked before the update, which sets IsNew to 0 and so makes the condition false for those it
    // has corrected.
    const bool areMoved = cn_.value("select top 1 p.A0100 from " + table_ + " p where " + moved).isValid();
    // Joined by number alone, because the unit is just what differs.
    if (areMoved)
        cn_.Execute("update p set B0110=m.B0110,IsNew=0 from " + table_ + " p inner join " + main_.name() +
                    " m on m.A0100=p.A0100 where " + moved);
    // followUnits() stands first on purpose: behind areMoved the || would skip it as soon as one
    // person had moved.
    return followUnits(package) || areMoved;
}

// Nobody has the former code any more, one unit has the name that the sender gives it, and who stood under
// that code is there: only then it's the same one.
bool Arrivals::followUnits(ado::Connection& package) const {
    // After the update above, only those are left whom their own history didn't place.
    const QString lost = "IsNew=1 and B0110 not in (select code from sr_department)";
    if (!cn_.value("select top 1 B0110 from " + table_ + " where " + lost).isValid()) return false;
    const common::WorkTable sent = namesOfUnits(cn_, package);
    QMap<QString, QSet<QString>> found;
    // Colleagues who prove that a unit is the same may stand in any category, not just in that of
    // the package.
    for (const QString& category : common::categoriesWith(cn_, "A001"))
        for (const ado::Row row : cn_.Execute(
                 "select distinct s.code,d.code from " + sent +
                 " s inner join sr_department d on d.codeid='UN' and d.description=s.description inner "
                 "join GZ_FormerUnit f on f.Unit=s.code inner join " +
                 SetTable("A001", category).name() +
                 " a on a.A0100=f.A0100 and a.B0110=d.code where s.code in (select B0110 from " + table_ +
                 " where " + lost + ")"))
            found[row.text(0)] << row.text(1);
    bool out = false;
    for (const auto& [former, now] : found.asKeyValueRange()) {
        // Two candidates prove nothing. If 0105 leads only to 0107 it is followed; if it leads to
        // 0107 and 0109 it stays, and requireOwn() refuses it as unknown.
        if (now.size() != 1) continue;
        cn_.Execute("update " + table_ + " set B0110=? where IsNew=1 and B0110=?", {*now.begin(), former});
        out = true;
    }
    // Some came with an earlier report.
    if (out)
        cn_.Execute("update " + table_ + " set IsNew=0 where B0110+A0100 in (select B0110+A0100 from " +
                    main_.name() + ")");
    return out;
}

// Departments and posts go along with a unit that got another code. Who was moved to another unit has those
// of this office: the same digits stand for something else there.
void Arrivals::carryInto(ado::Connection& package, const QStringList& tables) const {
    const char *places = "Places", *renamed = "SameUnits";
    // The package is a database of its own that may still have this table from an earlier call.
    common::dropWorkTable(package, renamed);
    package.Execute(QString("create table ") + renamed + "(Former varchar(20),Code varchar(20))");
    std::vector<QVariantList> units;
    // Pairs of the sender's code and the code here, matched by name. They tell a renamed unit from
    // a real move to another one.
    for (const ado::Row row : cn_.Execute("select s.code,d.code from " + namesOfUnits(cn_, package) +
                                          " s inner join sr_department d on d.codeid='UN' and "
                                          "d.description=s.description"))
        units.push_back({row.value(0), row.value(1)});
    package.WriteRows(QString("insert into ") + renamed + " values(?,?)", units);
    common::dropWorkTable(package, places);
    package.Execute(QString("create table ") + places +
                    "(A0100 varchar(30),B0110 varchar(20),primary key(A0100,B0110))");
    // Places gets the units as follow() has left them, which is why that must have run before.
    common::copyRows(cn_, table_, package, places);
    for (const QString& table : tables) {
        if (!common::hasTable(package, table)) continue;
        // If 0105 became 0107, department 010502 turns into 0107 + 02 = 010702. For somebody who
        // moved to a different unit no such pair exists, and the department stays 010502.
        QString changes = "B0110=p.B0110";
        for (const char* place : {"E0122", "M9021"})
            if (common::hasColumn(package, table, place))
                changes += QString(
                               ",%1=case when left(t.%1,len(t.B0110))=t.B0110 and exists(select * from %2 u "
                               "where u.Former=t.B0110 and u.Code=p.B0110) then "
                               "p.B0110+substring(t.%1,len(t.B0110)+1,20) else t.%1 end")
                               .arg(place, renamed);
        package.Execute("update t set " + changes + " from " + table + " t inner join " + places +
                        " p on p.A0100=t.A0100 where t.B0110<>p.B0110");
    }
}

// Of who was moved here to another unit the package says nothing that counts.
QStringList Arrivals::unplaced() const {
    // The false condition gives the "or" chain a start, so the query is valid and finds nobody if
    // neither column exists here.
    QStringList missing{"1=0"}, out;
    for (const QString place : {"E0122", "M9021"})
        if (common::hasColumn(cn_, main_.name(), place))
            missing << QString("p.%1<>'' and left(p.%1,len(p.B0110))=p.B0110 and p.%1<>isnull(a.%1,'')")
                           .arg(place);
    // The join needs the person in the main set, so newcomers show up only after they were taken
    // in. A department sent as 010702 within unit 0107 that isn't stored here puts his name on the
    // list.
    for (const ado::Row row :
         cn_.Execute("select a.A0101 from " + table_ + " p inner join " + main_.name() + " a on " +
                     main_.same("a", "p") + " where " + missing.join(" or ") + " order by a.ID"))
        out << row.text(0).trimmed();
    return out;
}

QStringList Arrivals::others(const common::Rights& rights) const {
    return common::othersWithNumbers(cn_, rights, table_, "IsNew=1");
}

// Taken in as newcomers they would stand here twice, each with a wage.
void Arrivals::requireHere() const {
    // IsNew already says that unit and number together aren't here, so finding the number alone
    // means another unit.
    refuse("下列人员在本单位属于其他机构，请先在本单位调动",
           "IsNew=1 and A0100 in (select A0100 from " + main_.name() + ")");
    refuse("下列人员在数据包中属于几个机构",
           "A0100 in (select A0100 from " + table_ + " group by A0100 having count(*)>1)");
}

void Arrivals::requireCategory() const {
    // A retiring person may be found in a category where he worked, but only under the same unit
    // and number. With another unit there he is refused like anybody else.
    const bool retire = main_.category() == persons::retiredCategory;
    for (const QString& other : otherCategories(cn_, main_.category())) {
        const QString there = SetTable("A001", other).name();
        refuse("下列人员在本单位属于其他人员类别，请先在本单位办理类别变动",
               "IsNew=1 and A0100 in (select A0100 from " + there + ")" +
                   (retire && persons::formerCategories().contains(other)
                        ? " and B0110+A0100 not in (select B0110+A0100 from " + there + ")"
                        : QString()));
    }
}

void Arrivals::requireSettled() const {
    // Sets without buffers are skipped. In the others a row in the buffer stands for a business
    // that is still open.
    for (const QString& set : business::SelectSet(cn_, main_.category()))
        if (const SetTable table(set, main_.category()); common::ensureSetBuffers(cn_, table))
            refuse("下列人员在本单位还有没有办完的工资业务",
                   "B0110+A0100 in (select B0110+A0100 from " + table.buffer() + ")");
}

void Arrivals::requireSeen(const QString& where) const {
    // An empty condition means that the user sees everybody. The brackets keep an "or" in the
    // caller's text from widening the question. A newcomer isn't in the main set yet, so the
    // default condition names him too.
    if (!seen_.isEmpty())
        refuse("您没有下列人员的权限", "(" + where + ") and B0110+A0100 not in (select B0110+A0100 from " +
                                           main_.name() + " where " + seen_ + ")");
}

}  // namespace exchange
