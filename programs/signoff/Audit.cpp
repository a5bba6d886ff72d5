#include "signoff/Audit.h"

#include <algorithm>
#include <cmath>

#include "common/Tables.h"
#include "standards/gzbz.h"

namespace signoff {

using common::PersonKeys;
using common::SetTable;

namespace {

const QStringList organStaff{"11", "13", "14"}, institutionStaff{"21", "22", "23", "24"};

QString keyOf(const QString& alias) {
    return alias + ".B0110+" + alias + ".A0100";
}

}  // namespace

bool Finding::passes() const {
    return unchecked.isEmpty() && std::ranges::none_of(differences, &Difference::isWrong);
}

std::vector<Finding> Audit::run(const QString& persons, const std::function<void(int)>& progress) {
    const auto at = [&](int percent) {
        if (progress) progress(percent);
    };
    standards_ = std::make_unique<standards::gzbz>(cn_);
    findings_.clear();
    places_.clear();
    const PersonKeys all(cn_, persons.isEmpty()
                                  ? package_.present()
                                  : package_.present() + " and B0110+A0100 in (" + persons + ")");
    const QString main = SetTable("A001", package_.category).name();
    for (const ado::Row row :
         cn_.Execute("select m.B0110,m.A0100,m.A0101,p.Status,o.A5510 from " + main + " m inner join " +
                     package_.persons + " p on p.B0110=m.B0110 and p.A0100=m.A0100 left join " +
                     SetTable("A055", package_.category).name() +
                     " o on o.B0110=m.B0110 and o.A0100=m.A0100 and left(o.Status,1)='1' where " +
                     keyOf("m") + " in (" + all.query() + ") order by m.B0110,m.E0122,m.ID,m.A0100")) {
        const common::PersonKey person{row.text(0), row.text(1)};
        const auto mark = common::BusinessMark::of(row.text(3));
        businesses_[person.joined()] = mark ? mark->businessId + "," + mark->itemName : QString();
        kinds_[person.joined()] = row.text(4).trimmed();
        places_[person.joined()] = findings_.size();
        findings_.push_back({person, row.text(2).trimmed(), {}, {}});
    }
    findUnchecked(all);
    at(20);
    compareRows("A055", all);
    at(45);
    compareRows("A058", all);
    at(70);
    CompareGZBZ(all);
    addReported(all);
    at(100);
    return std::move(findings_);
}

void Audit::findUnchecked(const PersonKeys& persons) {
    const char* const noFields = "没有设置此业务的审批对比指标";
    for (Finding& finding : findings_)
        if (LoadComparedFields(businesses_[finding.person.joined()]).isMissing) finding.unchecked = noFields;
    const auto tell = [&](const QString& keyQuery, const char* reason) {
        for (const ado::Row row : cn_.Execute(keyQuery))
            if (places_.contains(row.text(0))) of(row.text(0)).unchecked = reason;
    };
    for (const QString& business : package_.businesses)
        if (LoadComparedFields(business).isMissing)
            tell("select B0110+A0100 from " + SetTable("A055", package_.category).name() + " where " +
                     package_.marked() + " and (Status2 like " +
                     common::quoted(common::escapedLike(business) + ",%") + " or Status2 like " +
                     common::quoted("ERR" + common::escapedLike(business) + ",%") + ")",
                 noFields);
    for (const char* set : {"A055", "A058"}) {
        const SetTable table(set, package_.category);
        tell("select " + keyOf("a") + " from " + table.name() + " a left join " + table.calculation() +
                 " c on c.B0110=a.B0110 and c.A0100=a.A0100 and c.ID=a.ID where c.ID is null and a." +
                 package_.marked() + " and " + keyOf("a") + " in (" + persons.query() + ")",
             "上报的记录没有计算值");
        // Records that somebody else adds meanwhile hide the reported ones.
        tell(persons.query() + " where B0110A0100 not in (select B0110+A0100 from " + table.name() +
                 " where left(Status,1)='1' and " + package_.marked() + ")",
             "上报的记录已不是当前记录");
    }
    tell("select B0110+A0100 from " + package_.persons + " where IsOutdated=1 and B0110+A0100 in (" +
             persons.query() + ")",
         "本单位的当前工资与上报时的原工资不同");
}

// --- against the calculation ---

const Audit::Scheme& Audit::LoadComparedFields(const QString& business) {
    if (const auto known = schemes_.find(business); known != schemes_.end()) return *known;
    Scheme& scheme = schemes_[business];
    const QString fields = cn_.value("select Fields from GZ_SendScheme where BusinessID=? and BIName=?",
                                     {business.section(',', 0, 0).toInt(), business.section(',', 1)})
                               .toString()
                               .remove('\'');
    for (const QString& entry : fields.split(',', Qt::SkipEmptyParts)) {
        const QString set = entry.trimmed().left(4).toUpper(), field = entry.trimmed().mid(5).toUpper();
        // What an approval writes into the orders is nothing to compare.
        if ((set != "A055" && set != "A058") || (set == "A055" && field.startsWith('M')) ||
            !common::hasColumn(cn_, SetTable(set, package_.category).name(), field))
            continue;
        (set == "A055" ? scheme.A055FieldList : scheme.A058FieldList) << field;
    }
    // Without anything to compare nobody is checked.
    scheme.isMissing = scheme.A055FieldList.isEmpty() && scheme.A058FieldList.isEmpty();
    return scheme;
}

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
    QStringList fields;
    for (const Scheme& scheme : std::as_const(schemes_))
        for (const QString& field : compared(scheme))
            if (!fields.contains(field)) fields << field;
    if (fields.isEmpty()) return;
    const SetTable table(set, package_.category);
    const auto of = [&](const QString& alias) { return alias + "." + fields.join("," + alias + "."); };
    const ado::Recordset rows =
        cn_.Execute("select " + keyOf("a") + "," + of("a") + "," + of("c") +
                    ",a.ID,a.Status,a.Status2 from " + table.name() + " a inner join " + table.calculation() +
                    " c on c.B0110=a.B0110 and c.A0100=a.A0100 and c.ID=a.ID where a." + package_.marked() +
                    " and " + keyOf("a") + " in (" + persons.query() + ") order by a.ID");
    const int count = int(fields.size());
    for (const ado::Row row : rows) {
        const QString person = row.text(0);
        const auto mark = common::BusinessMark::of(row.text("Status2"));
        const QString business = mark ? mark->businessId + "," + mark->itemName : QString();
        const QStringList own = compared(schemes_.value(business));
        const bool isCurrent = row.text("Status").startsWith('1');
        for (int i = 0; i < count; ++i) {
            const int now = i + 1, computed = now + count;
            if (row.text(now) == row.text(computed) || !own.contains(fields[i])) continue;
            const bool isAmount = set == "A058" && rows.columns()[size_t(now)].type.isNumber();
            this->of(person).differences.push_back({set,
                                                    fields[i],
                                                    row.text(computed),
                                                    row.text(now),
                                                    {},
                                                    !isAmount || row.number(now) != row.number(computed),
                                                    int(row.integer("ID")),
                                                    isCurrent ? QString() : mark->itemName});
        }
    }
}

// --- against the standards ---

// Current rows of the wage set, as "w", with those of another set, as "j".
ado::Recordset Audit::current(const QString& fields, const QString& category, const QString& joined,
                              const PersonKeys& persons) const {
    const QString join = joined.isEmpty()
                             ? QString()
                             : " inner join " + SetTable(joined, category).name() +
                                   " j on j.B0110=w.B0110 and j.A0100=w.A0100 and left(j.Status,1)='1'";
    return cn_.Execute("select " + keyOf("w") + "," + fields + ",w.ID from " +
                       SetTable("A058", category).name() + " w" + join + " where left(w.Status,1)='1' and " +
                       keyOf("w") + " in (" + persons.query() + ")");
}

// No amount at all is never wrong.
void Audit::check(const QString& person, const char* field, int standard, const ado::Row& row, int column) {
    if (row.isNull(column) || row.number(column) == standard) return;
    std::vector<Difference>& known = of(person).differences;
    const int id = int(row.integer("ID"));
    const auto same = std::ranges::find_if(
        known, [&](const Difference& each) { return each.field == field && each.row == id; });
    if (same == known.end())
        known.push_back({"A058", field, QString::number(standard), row.text(column), {}, true, id, {}});
    else
        same->isWrong = true;
}

void Audit::CompareGZBZ(const PersonKeys& persons) {
    const auto somebody = [&](const QStringList& kinds) {
        return std::ranges::any_of(findings_, [&](const Finding& finding) {
            return kinds.contains(kinds_[finding.person.joined()]);
        });
    };
    if (somebody(organStaff)) compareOrganStaff(persons);
    if (somebody(institutionStaff)) compareInstitutionStaff(persons);
    compareProbation(persons);
}

void Audit::compareOrganStaff(const PersonKeys& persons) {
    for (const ado::Row row :
         current("j.A0724,j.E0705,w.E5803,w.E5804,w.E5805,w.E5806", "A001", "A007", persons)) {
        const QString person = row.text(0);
        if (kinds_[person] != "11") continue;
        check(person, "E5803", standards_->GetJgGwyZwgzStandard(row.text(1), row.text(2)), row, 3);
        check(person, "E5805", standards_->GetJgGwyJbgzStandard(row.text(6), row.text(4)), row, 5);
    }
    for (const ado::Row row : current("j.A1305,w.E5811,w.I5807,w.E5808", "A021", "A013", persons)) {
        const QString person = row.text(0);
        if (kinds_[person] != "13") continue;
        const QString post = standards::gzbz::technicalGrade(row.text(1));
        check(person, "E5811", standards_->GetJgJsgrJsdjgzStandard(post), row, 2);
        check(person, "I5807", standards_->GetJgJsgrGwgzStandard(post, row.text(4)), row, 3);
    }
    for (const ado::Row row : current("w.E5808,w.I5807", "A021", {}, persons))
        if (kinds_[row.text(0)] == "14")
            check(row.text(0), "I5807", standards_->GetJgPtgrGwgzStandard(row.text(1)), row, 2);
}

void Audit::compareInstitutionStaff(const PersonKeys& persons) {
    // The grade of the current post; without one that of the last.
    QHash<QString, QString> posts;
    for (const ado::Row row : cn_.Execute("select B0110+A0100,C3008 from A030A002 where " +
                                          persons.condition() + " order by left(Status,1),ID"))
        posts[row.text(0)] = row.text(1).trimmed();
    struct Staff {
        bool isMarked;
        QString raise;
    };
    QHash<QString, Staff> staff;
    for (const ado::Row row :
         cn_.Execute("select B0110+A0100,A8100,C9539 from A001A002 where " + persons.condition()))
        staff[row.text(0)] = {QStringList{"15", "16"}.contains(row.text(1).trimmed()), row.text(2).trimmed()};

    for (const ado::Row row : current("w.I5807,w.I5808,w.I5809", "A002", {}, persons)) {
        const QString person = row.text(0), kind = kinds_[person];
        if (!institutionStaff.contains(kind) || (kind != "24" && !posts.contains(person))) continue;
        const auto& [isMarked, raise] = staff[person];
        check(person, "I5807", standards_->GetSyGwgzStandard(kind, posts.value(person), isMarked, raise), row,
              1);
        check(person, "I5809", standards_->GetSyXjgzStandard(kind, row.text(2), raise), row, 3);
    }
}

// Everybody else is on probation, if he has such a wage at all.
void Audit::compareProbation(const PersonKeys& persons) {
    const QString& category = package_.category;
    if (!common::hasColumn(cn_, SetTable("A004", category).name(), "A0405") ||
        !common::hasColumn(cn_, SetTable("A058", category).name(), "E5831"))
        return;
    QHash<QString, int> raises;
    if (category == "A002")
        for (const ado::Row row :
             cn_.Execute("select B0110+A0100,C9539 from A001A002 where " + persons.condition()))
            raises[row.text(0)] = int(std::nearbyint(row.text(1).trimmed().toDouble()));
    for (const ado::Row row : current("j.A0405,j.A0440,w.E5831", category, "A004", persons)) {
        const QString person = row.text(0), kind = kinds_[person];
        if (kind.isEmpty() || organStaff.contains(kind) || institutionStaff.contains(kind)) continue;
        check(person, "E5831",
              standards_->GetProbationWage(kind, row.text(1), row.text(2), false, raises.value(person)), row,
              3);
    }
}

// The approver may have corrected a value since it was reported.
void Audit::addReported(const PersonKeys& persons) {
    for (const QString set : {"A055", "A058"}) {
        QStringList fields;
        for (const Finding& finding : findings_)
            for (const Difference& difference : finding.differences)
                if (difference.set == set && !fields.contains(difference.field)) fields << difference.field;
        if (fields.isEmpty()) continue;
        for (const ado::Row row :
             cn_.Execute("select B0110+A0100," + fields.join(',') + ",ID from " +
                         SetTable(set, package_.category).buffer() + " where " + persons.condition()))
            for (Difference& difference : of(row.text(0)).differences) {
                const int column = int(fields.indexOf(difference.field)) + 1;
                if (difference.set != set || difference.row != row.integer("ID") ||
                    row.text(column) == difference.reported)
                    continue;
                difference.changed = difference.reported.isNull() ? "" : difference.reported;
                difference.reported = row.text(column);
            }
    }
}

}  // namespace signoff
