/*
 * Checks the wage records of a package against the unit's calculation, the standards, the record
 * before and the rule of the business, and gathers the outcome in one Finding per person. run()
 * creates the findings and their index in places_, loads the schemes, and then sends the persons
 * in portions through the comparing steps, which add to the same findings. The order of the steps
 * counts: renewed_ must be filled before differences are judged, and addReported() needs the
 * differences to be complete. Wording turns a finding into text afterwards.
 */
#include "signoff/Audit.h"

#include <algorithm>
#include <cmath>

#include "ado/Turn.h"
#include "business/OrderMarks.h"
#include "business/StartDates.h"
#include "common/CurrentRows.h"
#include "common/Tables.h"
#include "common/TransferMark.h"
#include "common/WageAmounts.h"
#include "files/Files.h"
#include "standards/Entry.h"
#include "standards/RaiseRate.h"
#include "standards/StaffKinds.h"
#include "standards/gzbz.h"

namespace signoff {

using common::PersonKeys;
using common::SetTable;

namespace {

constexpr auto noFields = "没有设置此业务的审批对比指标";
// Their rows fit the cache while several statements look at them.
constexpr int together = 2000;
// From when a wage counts, and from which years the next rise. Who is late with a step corrects it rightly,
// so another one refuses nobody unless the send scheme names it.
const QStringList starts{"A5545", "E5504", "E5507", "E5845"};

// For "m" this gives m.B0110+m.A0100, the joined form in which places_ knows a person.
QString keyOf(const QString& alias) {
    return alias + ".B0110+" + alias + ".A0100";
}

// Gives number and name with a comma between, such as "12,Name". Readers split at the first comma,
// with section(',', 0, 0) and section(',', 1), so a name that has commas itself stays whole. Text
// without a mark gives an empty string.
QString businessOf(const QString& text) {
    const auto mark = common::BusinessMark::of(text);
    return mark ? mark->businessId + "," + mark->itemName : QString();
}

// Of a reported row that others were built on.
QString formerBusiness(const ado::Row& row) {
    // A status that starts with 1 is that of the current row, which needs no name. For an older
    // row the name tells the reader which of several orders is meant.
    const auto mark = common::BusinessMark::of(row.text("Status2"));
    return mark && !row.text("Status").startsWith('1') ? mark->itemName : QString();
}

}  // namespace

// An unclear start, an undue business, or changed allowances don't fail anybody; they are only
// told.
bool Finding::fails() const {
    return !unchecked.isEmpty() || std::ranges::any_of(differences, &Difference::isWrong);
}

// The differences in start fields that compareRows() noted without counting them as wrong, so that
// they can be shown though they refuse nobody.
std::vector<Difference> Finding::otherStarts() const {
    std::vector<Difference> out;
    std::ranges::copy_if(differences, std::back_inserter(out),
                         [](const Difference& each) { return !each.isWrong && starts.contains(each.field); });
    return out;
}

QStringList computedFields(ado::Connection& cn, const QString& business, const QString& category) {
    return standards::results(
        cn,
        cn.value("select SF_List from GZ_BusinessItem where BusinessID=? and BIName=? and Typeid=?",
                 {business.section(',', 0, 0).toInt(), business.section(',', 1), category})
            .toString(),
        category);
}

// --- words ---

const common::Field& Wording::field(const QString& name) {
    // An unknown name is stored too, with a caption that says so. It is therefore looked up once,
    // and the sentence built from it still has a subject.
    if (!fields_.contains(name)) {
        common::Field unknown;
        unknown.caption = "未知指标项";
        fields_[name] = common::findField(cn_, name).value_or(unknown);
    }
    return fields_[name];
}

QString Wording::of(const Difference& difference) {
    const common::Field& known = field(difference.field);
    const auto text = [&](const QString& value) {
        // A code without a description is shown as it is, and an empty value gets a word of its
        // own, so the sentence never has a gap.
        const QString described = known.isCoded() ? codes_.description(known.codeClass, value) : QString();
        return value.isEmpty() ? "空" : described.isEmpty() ? value : described;
    };
    // A null "changed" means that the approver left the value alone. An empty one that isn't null
    // means that he cleared it, so isNull() can't be replaced by isEmpty() here.
    return known.caption +
           (difference.changed.isNull() ? "上报" + text(difference.reported)
                                        : "审批时改为" + text(difference.changed)) +
           "，计算为" + text(difference.computed);
}

// What couldn't be checked goes before wrong values, and those before an unclear start. Of an
// unclear start just the part before the colon is given, so the details of a failed calculation
// are dropped, while a text without a colon stays whole.
QString Wording::reason(const Finding& finding) {
    constexpr int longest = 50;
    if (!finding.unchecked.isEmpty()) return "无法审核：" + finding.unchecked;
    if (!finding.fails()) return finding.unclear.section("：", 0, 0);
    const auto first = std::ranges::find_if(finding.differences, &Difference::isWrong);
    const auto count = std::ranges::count_if(finding.differences, &Difference::isWrong);
    const QString told = of(*first), business = first->business.isEmpty() ? "" : first->business + "：",
                  all = count > 1 ? QString("，共%1处不同").arg(count) : QString();
    // Tries the fullest text first and drops one part at a time: the number of differences, then
    // the business, then the values. With three wrong values the first try ends in "，共3处不同". The
    // length is measured by files::oldLength, and if even the caption is too long, the fixed
    // sentence below is used.
    for (const QString& text :
         {business + told + all, business + told, told, field(first->field).caption + "与计算值不同"})
        if (files::oldLength(text) <= longest) return text;
    return "报送值与计算值不同";
}

// --- the audit ---

std::vector<Finding> Audit::run(const QString& persons) {
    // A new run starts with new standards and empty findings, while the schemes loaded earlier are
    // kept.
    standards_ = std::make_unique<standards::gzbz>(cn_);
    findings_.clear();
    places_.clear();
    const ado::Turn::Part whole(0, 1);
    // An empty "persons" stands for everybody present in the package. Otherwise it is SQL that
    // goes between the brackets of "in".
    const PersonKeys all(cn_, persons.isEmpty()
                                  ? package_.present()
                                  : package_.present() + " and B0110+A0100 in (" + persons + ")");
    whole.advance(0.05);
    const QString main = SetTable("A001", package_.category).name();
    for (const ado::Row row :
         cn_.Execute("select m.B0110,m.A0100,m.A0101,p.Status from " + main + " m inner join " +
                     package_.persons + " p on p.B0110=m.B0110 and p.A0100=m.A0100 where " + keyOf("m") +
                     " in (" + all.query() + ") order by m.B0110,m.E0122,m.ID,m.A0100")) {
        const common::PersonKey person{row.text(0), row.text(1)};
        // An index and not a pointer, because the vector may move its elements while this loop
        // still adds to it. The order of the query is also the order of the result.
        places_[person.joined()] = findings_.size();
        findings_.push_back({person, row.text(2).trimmed(), {}, {}});
        if (LoadComparedFields(businessOf(row.text(3))).isMissing) findings_.back().unchecked = noFields;
    }
    if (findings_.empty()) return {};
    const ado::Turn::Part comparing(0.1, 1);
    // Must come before the portions: it loads the schemes of all businesses in the package, and
    // compareRows() chooses its columns from the schemes that are loaded by then.
    findMissingSchemes();
    all.inPortions(
        [&](const PersonKeys& some) {
            // First in the portion, since compareRows() and check() both look into renewed_ to
            // decide whether a difference is wrong. addReported() follows the comparisons because
            // it reads back just the fields in which they found something.
            findRenewed(some);
            compareRows("A055", some);
            compareRows("A058", some);
            CompareGZBZ(some);
            findRises(some);
            findUndue(some);
            addReported(some);
            for (const business::Remark& each : business::findOvertaken(
                     cn_, package_.category,
                     "n." + package_.marked() + " and " + keyOf("n") + " in (" + some.query() + ")"))
                of(each.person).overtaken = each.text;
        },
        together);
    // After the portions, as it overrides what they left: an outdated start replaces the reason in
    // "unchecked" and removes the allowances that findRises() told.
    findStarts();
    // The values of one order stand together.
    for (Finding& finding : findings_) std::ranges::stable_sort(finding.differences, {}, &Difference::row);
    return std::move(findings_);
}

// Persons without a finding are passed over. The pointers hold as long as findings_ neither grows
// nor is moved away, which is so from the end of the first loop in run() to its return.
std::vector<Finding*> Audit::those(const PersonKeys& persons) {
    std::vector<Finding*> out;
    for (const ado::Row row : cn_.Execute(persons.query()))
        if (places_.contains(row.text(0))) out.push_back(&of(row.text(0)));
    return out;
}

void Audit::tell(const QString& keyQuery, const char* reason) {
    for (const ado::Row row : cn_.Execute(keyQuery))
        if (places_.contains(row.text(0))) of(row.text(0)).unchecked = reason;
}

// The loop in run() saw the one business in a person's status. Here the orders themselves are
// searched, so somebody with several businesses in the package is also found when an earlier one
// has no scheme.
void Audit::findMissingSchemes() {
    for (const QString& business : package_.businesses)
        if (LoadComparedFields(business).isMissing)
            tell("select B0110+A0100 from " + SetTable("A055", package_.category).name() + " where " +
                     package_.marked() + " and " + package_.isOf(business),
                 noFields);
}

// What a reported wage starts from must be known here.
void Audit::findStarts() {
    for (const ado::Row row :
         cn_.Execute("select B0110+A0100,Outdated,Lacking,isnull(Decision,'') from " + package_.persons +
                     " where Outdated is not null or Lacking is not null or IsUnknown=1")) {
        if (!places_.contains(row.text(0))) continue;
        Finding& finding = of(row.text(0));
        // An outdated start makes the person unchecked, whatever was decided. A lacking or unknown
        // one is merely unclear, and isn't mentioned once the decision is business::Passed.
        if (!row.isNull(1)) {
            finding.unchecked = row.text(1);
            finding.allowances.clear();  // what it rises by is told from the wage here
        } else if (row.text(3) != business::Passed)
            finding.unclear =
                row.isNull(2) ? "审批单位没有他的原工资" : "审批单位算不出他的工资：" + row.text(2);
    }
}

// --- against the calculation ---

const Audit::Scheme& Audit::LoadComparedFields(const QString& business) {
    if (const auto known = schemes_.find(business); known != schemes_.end()) return *known;
    Scheme& scheme = schemes_[business];
    // The quotes are taken out here, so an entry 'A058.e5803' is split below into the set A058 and
    // the field E5803: four characters, one separator, and the rest in capitals.
    const QString fields = cn_.value("select Fields from GZ_SendScheme where BusinessID=? and BIName=?",
                                     {business.section(',', 0, 0).toInt(), business.section(',', 1)})
                               .toString()
                               .remove('\'');
    const QStringList computed = computedFields(cn_, business, package_.category);
    for (const QString& entry : fields.split(',', Qt::SkipEmptyParts)) {
        const QString set = entry.trimmed().left(4).toUpper(), field = entry.trimmed().mid(5).toUpper();
        // What an approval writes into the orders is nothing to compare.
        if ((set != "A055" && set != "A058") || (set == "A055" && field.startsWith('M')) ||
            !common::hasColumn(cn_, SetTable(set, package_.category).name(), field))
            continue;
        (set == "A055" ? scheme.A055FieldList : scheme.A058FieldList) << field;
        // Compared, but not computed by this business: compareRows() measures such a field by the
        // record before. When the list of computed fields is empty nothing can be told apart, and
        // the calculation serves for all of them.
        if (!computed.isEmpty() && !computed.contains(set + "." + field)) scheme.kept << field;
    }
    // A transfer has no kept fields, so its values are measured by the calculation and not by an
    // earlier record.
    if (common::isTransfer(business)) {
        scheme.kept.clear();
    } else {
        const QStringList amounts = common::WageAmounts(cn_, {"A058", package_.category}).names();
        // True when the business computes none of the wage amounts, so the unit enters the whole
        // wage. findRises() then tells the old and the new sum.
        scheme.isEntered = !amounts.isEmpty() && std::ranges::none_of(amounts, [&](const QString& amount) {
            return computed.contains("A058." + amount);
        });
    }
    // Without anything to compare nobody is checked.
    scheme.isMissing = scheme.A055FieldList.isEmpty() && scheme.A058FieldList.isEmpty();
    return scheme;
}

// Names have the form A058.E5803, those of A055 first. A field that several businesses compare is
// listed once.
QStringList Audit::comparedFields() {
    QStringList out;
    for (const char* set : {"A055", "A058"})
        for (const QString& business : package_.businesses) {
            const Scheme& scheme = LoadComparedFields(business);
            for (const QString& field : set == QString("A055") ? scheme.A055FieldList : scheme.A058FieldList)
                if (const QString name = QString(set) + "." + field; !out.contains(name)) out << name;
        }
    return out;
}

void Audit::compareRows(const QString& set, const PersonKeys& persons) {
    const auto compared = [&](const Scheme& scheme) {
        return set == "A055" ? scheme.A055FieldList : scheme.A058FieldList;
    };
    // One statement reads the rows of all businesses, so it selects the fields of all schemes
    // together. Which of them count for a row is decided later by the scheme of that row's own
    // business.
    QStringList fields;
    for (const Scheme& scheme : std::as_const(schemes_))
        for (const QString& field : compared(scheme))
            if (!fields.contains(field)) fields << field;
    const SetTable table(set, package_.category);
    // The start fields are read even if no scheme names them, because a difference in them is told
    // anyway. Not every table has them, hence the look at the columns.
    for (const QString& start : starts)
        if (!fields.contains(start) && common::hasColumn(cn_, table.name(), start)) fields << start;
    // Rows "a" that were reported, what was computed, "c", and what the person had before, "f".
    QString columns;
    for (const char* alias : {"a.", "c.", "f."})
        for (const QString& field : std::as_const(fields)) columns += alias + field + ",";
    const int count = int(fields.size());
    // Collects who still has a reported row as the current one; whoever is missing here after the
    // query gets "unchecked". The row is noted before the calculation is looked at, so a row
    // without one still counts as current.
    QSet<const Finding*> current;
    const auto compare = [&](const ado::Row& row, const std::vector<tsql::Column>& types) {
        Finding& finding = of(row.text(0));
        if (row.text("Status").startsWith('1')) current << &finding;
        // The calculation is joined from the left, so its ID is null when there is none for this
        // row. Without this test its empty columns would pass for computed values.
        if (row.isNull("Computed")) {
            finding.unchecked = "上报的记录没有计算值";
            return;
        }
        const Scheme scheme = schemes_.value(businessOf(row.text("Status2")));
        const QStringList own = compared(scheme);
        for (int i = 0; i < count; ++i) {
            // Column 0 is the person, then come three blocks of "count" columns: reported,
            // computed, before. With three fields and i = 1, the reported value is in column 2,
            // the computed one in 5 and the one before in 8.
            const int now = i + 1, before = now + 2 * count;
            const bool isCompared = own.contains(fields[i]),
                       isAmount = set == "A058" && types[size_t(now)].type.isNumber();
            // A unit that types another grade before it computes has the amounts of that grade.
            const bool isKept = !isAmount && scheme.kept.contains(fields[i]) && !row.text(before).isEmpty();
            // A field the business doesn't compute is measured by the record before, provided that
            // this has a value. Amounts go by the calculation in either case.
            const int computed = isKept ? before : now + count;
            if (row.text(now) == row.text(computed) || (!isCompared && !starts.contains(fields[i]))) continue;
            // Every deviation in text is noted, but it isn't always wrong. Amounts written 1200
            // and 1200.00 differ as text and not as numbers, so they refuse nobody. Neither does
            // an amount of a renewed wage whose person is marked as corrected. Other compared
            // fields are wrong as soon as the text differs.
            finding.differences.push_back(
                {set,
                 fields[i],
                 row.text(computed),
                 row.text(now),
                 {},
                 isCompared && (!isAmount || (row.number(now) != row.number(computed) &&
                                              !renewed_.value(row.text(0) + row.text("Status2")))),
                 int(row.integer("ID")),
                 formerBusiness(row)});
        }
    };
    // "f" is the row with the highest ID below the reported one, and it is null for a person's
    // first record. The order by ID brings older orders first.
    cn_.ReadRows("select " + keyOf("a") + "," + columns + "a.ID,a.Status,a.Status2,c.ID Computed from " +
                     table.name() + " a left join " + table.calculation() +
                     " c on c.B0110=a.B0110 and c.A0100=a.A0100 and c.ID=a.ID left join " + table.name() +
                     " f on f.B0110=a.B0110 and f.A0100=a.A0100 and f.ID=(select max(l.ID) from " +
                     table.name() + " l where l.B0110=a.B0110 and l.A0100=a.A0100 and l.ID<a.ID) where a." +
                     package_.marked() + " and " + keyOf("a") + " in (" + persons.query() + ") order by a.ID",
                 {}, [&](const ado::Recordset& some) {
                     for (const ado::Row row : some) compare(row, some.columns());
                 });
    // Records that somebody else adds meanwhile hide the reported ones.
    for (Finding* finding : those(persons))
        if (!current.contains(finding)) finding->unchecked = "上报的记录已不是当前记录";
}

// --- against the standards ---

// A wage that was computed before new standards came, and which a later order of the report brings onto them.
// What it was then, nobody can look up any more, so only the unit's calculation shows what was typed.
QString Audit::isRenewed(const exchange::ReceivedPackage& package, const QString& wage) {
    // A condition to be put into another query, where "wage" is the alias of its wage row. It
    // holds if the same person has a later wage row in the package whose order, found by the same
    // Status2, has the new standards in A5515.
    return QString(
               "exists(select l.ID from %1 l inner join %2 o on o.B0110=l.B0110 and o.A0100=l.A0100 and "
               "o.Status2=l.Status2 where l.B0110=%3.B0110 and l.A0100=%3.A0100 and l.ID>%3.ID and l.%4 "
               "and o.A5515=%5)")
        .arg(SetTable("A058", package.category).name(), SetTable("A055", package.category).name(), wage,
             package.marked(), standards::newStandards);
}

// The entry says two things. That the key exists means the wage is renewed, which is what check()
// asks with contains(). Its value says whether the person was corrected, which is what
// compareRows() asks with value(). An entry that is false is therefore not the same as none.
void Audit::findRenewed(const PersonKeys& persons) {
    for (const ado::Row row :
         cn_.Execute("select " + keyOf("w") + "+w.Status2,isnull(p.IsCorrected,0) from " +
                     SetTable("A058", package_.category).name() + " w inner join " + package_.persons +
                     " p on p.B0110=w.B0110 and p.A0100=w.A0100 where w." + package_.marked() + " and " +
                     keyOf("w") + " in (" + persons.query() + ") and " + isRenewed(package_, "w")))
        renewed_[row.text(0)] = row.integer(1) == 1;
}

// All reported rows of the wage set, with the kind of staff of their orders and the row of another set that
// held when they were made: a later business of the package may have brought a new post, and personnel here
// may have entered one that no wage pays yet. January's rise doesn't pay one of December either.
void Audit::eachReported(const QString& fields, const QString& joined, const PersonKeys& persons,
                         const std::function<void(const ado::Row& row)>& check, const QString& where) const {
    const auto of = [&](const char* set) { return SetTable(set, package_.category).name(); };
    QString join;
    if (!joined.isEmpty()) {
        // Without a date for the set there is nothing to compare with the wage's start, so neither
        // "f" nor the first sort key is added.
        const QString rows = SetTable(joined, package_.category).name(), date = standards::postDate(joined);
        QString isLater;
        if (!date.isEmpty()) {
            join = " left join " + of("A058") +
                   " f on f.B0110=w.B0110 and f.A0100=w.A0100 and f.ID=(select top 1 l.ID from " +
                   of("A058") +
                   " l where l.B0110=w.B0110 and l.A0100=w.A0100 and l.ID<w.ID order by l.E5845 desc)";
            // The result sorts ascending, so a row entered here without a mark and dated at or
            // after the wage's start goes last and is used only if nothing else is left. For the
            // orders that pay no post the limit is a month earlier: with a start of January 1, a
            // post of December 10 goes last too. Without a former wage the comparison with "f"
            // fails and the row keeps its place.
            isLater = "case when isnull(p.Status2,'')='' and p." + date + ">=f.E5845 and p." + date +
                      ">=case when o.A5515 in (" + standards::paysNoPost() +
                      ") then dateadd(month,-1,w.E5845) else w.E5845 end then 1 else 0 end,";
        }
        // Takes one row for each wage. Rows made by a later wage of the package are left out, also
        // if that wage carries their mark behind "ERR". Of the rest the current row wins, then the
        // highest ID.
        join += " left join " + rows +
                " j on j.B0110=w.B0110 and j.A0100=w.A0100 and j.ID=(select top 1 p.ID from " + rows +
                " p where p.B0110=w.B0110 and p.A0100=w.A0100 and not exists(select v.ID from " + of("A058") +
                " v where v.B0110=w.B0110 and v.A0100=w.A0100 and v.ID>w.ID and v." + package_.marked() +
                " and v.Status2 in (p.Status2,'ERR'+p.Status2)) order by " + isLater +
                "left(p.Status,1) desc,p.ID desc)";
    }
    // Orders and the other set are joined from the left, so a wage without them still reaches
    // "check" with nulls, and the callers have to test for that. ID is the wage row's; callers
    // give the ID of "j" a name of its own.
    cn_.ReadRows("select " + keyOf("w") + " Person,o.A5510 Kind," + fields +
                     ",w.ID,w.Status,w.Status2 from " + of("A058") + " w left join " + of("A055") +
                     " o on o.B0110=w.B0110 and o.A0100=w.A0100 and o.Status2=w.Status2" + join +
                     " where w." + package_.marked() + " and " + where + " and " + keyOf("w") + " in (" +
                     persons.query() + ") order by w.ID",
                 {}, [&](const ado::Recordset& some) {
                     for (const ado::Row row : some) check(row);
                 });
}

// No amount at all is never wrong. The look-ups give whole yuan; the calculation tells the rest.
void Audit::check(const char* field, double standard, const ado::Row& row) {
    // A reported 1205.3 agrees with a standard of 1205, while 1206 doesn't.
    if (row.isNull(field) || row.number(field) == standard || std::nearbyint(row.number(field)) == standard)
        return;
    std::vector<Difference>& known = of(row.text("Person")).differences;
    // Being renewed is enough here, corrected or not, because the standards of today can't judge
    // such a wage.
    const bool isWrong = !renewed_.contains(row.text("Person") + row.text("Status2"));
    const int id = int(row.integer("ID"));
    // compareRows() may have noted this field of this row already. Then no second entry is made
    // and its computed value stays; the entry just becomes wrong if the standard says so. A
    // difference that was wrong before remains wrong.
    const auto same = std::ranges::find_if(
        known, [&](const Difference& each) { return each.field == field && each.row == id; });
    if (same == known.end())
        known.push_back({"A058",
                         field,
                         QString::number(standard, 'g', 15),
                         row.text(field),
                         {},
                         isWrong,
                         id,
                         formerBusiness(row)});
    else
        same->isWrong |= isWrong;
}

// A category has at most one comparison of its own, and probation is looked at for all of them.
void Audit::CompareGZBZ(const PersonKeys& persons) {
    if (package_.category == "A001") compareCivilServants(persons);
    if (package_.category == "A021") compareOrganWorkers(persons);
    if (package_.category == "A002") compareInstitutionStaff(persons);
    if (QStringList{"A003", "A023", "A024"}.contains(package_.category)) compareIncreases(persons);
    compareProbation(persons);
}

void Audit::compareCivilServants(const PersonKeys& persons) {
    eachReported(
        "j.ID Post,j.A0724,j.E0705,w.E5803,w.E5804,w.E5805,w.E5806", "A007", persons,
        [&](const ado::Row& row) {
            // Without a row in A007 there is no post to look up, so the wage isn't judged.
            if (row.text("Kind").trimmed() != "11" || row.isNull("Post")) return;
            check("E5803", standards_->GetJgGwyZwgzStandard(row.text("A0724"), row.text("E0705")), row);
            // This goes by the grade and step in the wage row itself, so it shows whether the
            // amount fits them, not whether they are right.
            check("E5805", standards_->GetJgGwyJbgzStandard(row.text("E5806"), row.text("E5804")), row);
        });
}

void Audit::compareOrganWorkers(const PersonKeys& persons) {
    eachReported("j.ID Grade,j.A1305,w.E5811,w.I5807,w.E5808", "A013", persons, [&](const ado::Row& row) {
        const QString kind = row.text("Kind").trimmed(), step = row.text("E5808");
        // Stands before the test for a grade, since kind 14 is looked up by the step alone and may
        // lack a row in A013.
        if (kind == "14") check("I5807", standards_->GetJgPtgrGwgzStandard(step), row);
        if (kind != "13" || row.isNull("Grade")) return;
        const QString grade = standards::gzbz::technicalGrade(row.text("A1305"));
        check("E5811", standards_->GetJgJsgrJsdjgzStandard(grade), row);
        check("I5807", standards_->GetJgJsgrGwgzStandard(grade, step), row);
    });
}

void Audit::compareInstitutionStaff(const PersonKeys& persons) {
    struct Staff {
        bool isMarked;
        QString raise;
    };
    // Read once for the portion, as the rows below come one wage at a time and a person may have
    // several.
    QHash<QString, Staff> staff;
    for (const ado::Row row :
         cn_.Execute("select B0110+A0100,A8100,C9539 from A001A002 where " + persons.condition()))
        staff[row.text(0)] = {standards::isFieldStaff(row.text(1).trimmed()), row.text(2)};

    eachReported("j.ID Post,j.C3008,w.I5807,w.I5808,w.I5809", "A030", persons, [&](const ado::Row& row) {
        const QString kind = row.text("Kind").trimmed();
        // Kind 24 is compared without a post too; the other established kinds need one.
        if (!standards::isEstablished(kind) || (kind != "24" && row.isNull("Post"))) return;
        const auto& [isMarked, raise] = staff[row.text("Person")];
        check("I5807", standards_->GetSyGwgzStandard(kind, row.text("C3008").trimmed(), isMarked, raise),
              row);
        check("I5809", standards_->GetSyXjgzStandard(kind, row.text("I5808"), raise), row);
    });
}

// No standard knows pensions and the wages on public-welfare posts, but what they rise by is told by the
// records themselves.
void Audit::compareIncreases(const PersonKeys& persons) {
    const SetTable wages("A058", package_.category);
    const common::WageAmounts amounts(cn_, wages);
    // A wage that goes from 3000 to 3150 must have 150 in E5881. For a first record the sum before
    // counts as 0, so the whole wage is the rise.
    eachReported("w.E5881,round(" + amounts.sum("w.") + "-isnull((select top 1 " + amounts.sum("f.") +
                     " from " + wages.name() +
                     " f where f.B0110=w.B0110 and f.A0100=w.A0100 and f.ID<w.ID order by f.ID desc),0),2) "
                     "Rise",
                 {}, persons, [&](const ado::Row& row) { check("E5881", row.number("Rise"), row); });
}

// The unit computes with the allowances that it entered, so only the record before tells whether they are
// new. Where it enters the whole wage, nothing but the record before can show a slip.
void Audit::findRises(const PersonKeys& persons) {
    const SetTable wages("A058", package_.category);
    const common::WageAmounts amounts(cn_, wages);
    eachReported(
        "w.E5881,round(" + amounts.sum("w.") + ",2) Whole,round((select top 1 " + amounts.sum("f.") +
            " from " + wages.name() +
            " f where f.B0110=w.B0110 and f.A0100=w.A0100 and f.ID<w.ID order by f.ID desc),2) Former",
        {}, persons, [&](const ado::Row& row) {
            const QString business = businessOf(row.text("Status2"));
            if (common::isTransfer(business)) return;
            const bool isFirst = row.isNull("Former");
            Finding& finding = of(row.text("Person"));
            const auto add = [](QString& told, const QString& text) {
                told += (told.isEmpty() ? "" : "，") + text;
            };
            // What is left of the change after the rise in E5881: from 5000 to 5300 with a rise of
            // 200 leaves 100 for allowances. It is rounded to two decimals, or the remains of
            // binary fractions would show up as a change.
            const double whole = row.number("Whole"), former = row.number("Former"),
                         beside = std::round((whole - former - row.number("E5881")) * 100) / 100;
            if (beside != 0 && !isFirst)
                add(finding.allowances,
                    QString(beside > 0 ? "津贴等增加%1" : "津贴等减少%1").arg(std::abs(beside)));
            if (!LoadComparedFields(business).isEntered) return;
            add(finding.entered, isFirst ? "原来没有工资记录，合计" + row.text("Whole")
                                         : "合计" + row.text("Former") + "改为" + row.text("Whole"));
            // From 5000 to 6000 gives 1.2, and the largest of a person's rows counts. Without a
            // former sum above 0 the whole wage stands in for the ratio, which makes it large.
            finding.growth = std::max(finding.growth, former > 0 ? whole / former : whole);
        });
}

// The rule of a business looks at the records as they were before it, without this order and those on top. An
// office that lacks the last assessment knows nothing.
void Audit::findUndue(const PersonKeys& persons) {
    const QString main = SetTable("A001", package_.category).name(),
                  orders = SetTable("A055", package_.category).name();
    const int lastYear = ado::serverTime().date().year() - 1;
    for (const QString& business : package_.businesses) {
        const QString rule =
            cn_.value("select LimitExpr from GZ_BusinessItem where BusinessID=? and BIName=? and Typeid=?",
                      {business.section(',', 0, 0).toInt(), business.section(',', 1), package_.category})
                .toString()
                .trimmed();
        if (rule.isEmpty()) continue;
        const common::WorkTable later(cn_, "Later");
        // Collects the orders of this business together with the package's later orders of the
        // same person, o.ID<=l.ID. These are the ones that must be gone before the rule is asked.
        cn_.Execute("select l.B0110,l.A0100,l.Status2 into " + later + " from " + orders + " l inner join " +
                    orders + " o on o.B0110=l.B0110 and o.A0100=l.A0100 and o.ID<=l.ID where l." +
                    package_.marked() + " and o." + package_.marked() + " and " +
                    package_.isOf(business, "o.Status2") + " and " + keyOf("o") + " in (" + persons.query() +
                    ") and " + keyOf("l") + " in (" + persons.query() + ")");
        cn_.Execute("alter table " + later + " add primary key(B0110,A0100,Status2)");
        const PersonKeys asked(cn_, "select distinct B0110+A0100 from " + later);
        // Only a rule that reads the assessments is concerned. Whoever has none for last year is
        // taken out of "asked", and so can't be called undue below.
        if (rule.contains(SetTable("A025", package_.category).name())) {
            const PersonKeys unassessed =
                business::findDue(cn_,
                                  "select B0110+A0100 from " + main + " where " +
                                      business::isUnassessed(package_.category, lastYear),
                                  asked);
            cn_.Execute("delete from " + asked.table() + " where B0110A0100 in (" + unassessed.query() + ")");
        }
        if (asked.isEmpty()) continue;
        const PersonKeys due = business::findDue(cn_, rule, asked, [&](const QString& rows) {
            if (!common::hasColumn(cn_, rows, "Status2")) return;
            // The second form cuts off three characters, so that the rows of an order marked
            // "ERR..." are found by the mark behind it.
            cn_.Execute("delete from " + rows + " where exists(select * from " + later +
                        " l where l.B0110=" + rows + ".B0110 and l.A0100=" + rows + ".A0100 and " + rows +
                        ".Status2 in (l.Status2,substring(l.Status2,4,250)))");
            cn_.Execute("alter table " + rows + " add primary key(B0110,A0100,ID)");
            // The deleted rows may have been the current ones, so the status of those that remain
            // has to be set right before the rule looks at it.
            common::repairCurrentRows(cn_, rows);
        });
        for (Finding* finding :
             those(PersonKeys(cn_, asked.query() + " where not B0110A0100 in (" + due.query() + ")")))
            finding->undue << business.section(',', 1);
    }
}

// Everybody else is on probation, if he has such a wage at all.
void Audit::compareProbation(const PersonKeys& persons) {
    // A database without one of these columns has no probation wage to compare.
    const QString& category = package_.category;
    if (!common::hasColumn(cn_, SetTable("A004", category).name(), "A0405") ||
        !common::hasColumn(cn_, SetTable("A058", category).name(), "E5831"))
        return;
    QHash<QString, double> raises;
    if (category == "A002")
        for (const ado::Row row :
             cn_.Execute("select B0110+A0100,C9539 from A001A002 where " + persons.condition()))
            raises[row.text(0)] = standards::raiseRate(row.text(1)).value_or(0);
    eachReported(
        "j.ID Education,j.A0405,j.A0440,w.E5831", "A004", persons,
        [&](const ado::Row& row) {
            const QString kind = row.text("Kind").trimmed();
            // Established staff is left to the comparisons above, and without a row in A004 there
            // is no education to look up.
            if (kind.isEmpty() || standards::isEstablished(kind) || row.isNull("Education")) return;
            check("E5831",
                  standards_->GetProbationWage(kind, row.text("A0405"), row.text("A0440"), false,
                                               raises.value(row.text("Person"))),
                  row);
        },
        "w.E5831 is not null");
}

// The approver may have corrected a value since it was reported.
void Audit::addReported(const PersonKeys& persons) {
    // Until here "reported" holds what the table has now. The buffer still has what the unit sent,
    // so a value that differs from it was changed in between.
    const std::vector<Finding*> findings = those(persons);
    for (const QString set : {"A055", "A058"}) {
        QStringList fields;
        for (const Finding* finding : findings)
            for (const Difference& difference : finding->differences)
                if (difference.set == set && !fields.contains(difference.field)) fields << difference.field;
        if (fields.isEmpty()) continue;
        for (const ado::Row row :
             cn_.Execute("select B0110+A0100," + fields.join(',') + ",ID from " +
                         SetTable(set, package_.category).buffer() + " where " + persons.condition()))
            for (Difference& difference : of(row.text(0)).differences) {
                // A field of the other set isn't in the list and gives column 0; the test of the
                // set comes first and passes over it.
                const int column = int(fields.indexOf(difference.field)) + 1;
                if (difference.set != set || difference.row != row.integer("ID") ||
                    row.text(column) == difference.reported)
                    continue;
                // If the unit sent 3 and the approver made it 4, "changed" becomes 4 and
                // "reported" 3. A cleared value is stored as an empty string and not as null,
                // because null tells Wording that nothing was changed.
                difference.changed = difference.reported.isNull() ? "" : difference.reported;
                difference.reported = row.text(column);
            }
    }
}

}  // namespace signoff
