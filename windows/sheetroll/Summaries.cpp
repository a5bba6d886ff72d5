/*
 * Fills the summary sheets with numbers that are mostly counted by SQL. Summary holds what both
 * kinds share: the selection of persons, counts for the whole unit, the present rows of a set and
 * access to cells. The two derived classes write the unit's figures and then the wage changes,
 * reading some cells back for totals and differences. Counts for the unit go to StandardCn if
 * there is one, while changes are read from Cn for the chosen persons. reportingUnit finds the
 * unit that the sheet is headed with.
 */
#include "sheetroll/Summaries.h"

#include <QStringList>

#include "ado/Turn.h"
#include "common/ApprovalMark.h"
#include "common/CommonUnit.h"
#include "common/Names.h"
#include "common/PersonKeys.h"
#include "common/Refuse.h"
#include "standards/StaffKinds.h"

namespace sheetroll {

namespace {

// Assessments of competent or better.
const QString passed = QString("A2520 in (") + standards::passingResults + ")";
// Any assessment that isn't empty; isnull lets a null count as empty.
constexpr auto assessed = "isnull(A2520,'')<>''";

// Writes into a summary sheet.
class Summary {
  public:
    // Settings, unit and sheet are kept as references, so they have to outlive the summary.
    Summary(workbook::Workbook& sheet, const Settings& settings, const Unit& unit, int year,
            const QString& category)
        : chosen_(*settings.Cn, settings.keyQuery(category)),
          sheet_(sheet),
          settings_(settings),
          unit_(unit),
          year_(year) {}

  protected:
    // Each number goes through everybody, and is a part of what the user waits for.
    ado::Turn::Part next() const {
        // Progress goes in twelfths. From the twelfth call on the step stays at 11, so further
        // statements can't run past the end.
        constexpr int most = 12;
        return ado::Turn::Part::step(std::min(done_++, most - 1), most, ado::Turn::Part::OneStatement);
    }
    // Where all persons of the unit are.
    ado::Connection& unitCn() const { return settings_.StandardCn ? *settings_.StandardCn : *settings_.Cn; }
    // Condition: persons of the unit, or of all units that the user may see.
    QString ownPersons(const QString& category) const {
        // Units are matched by the beginning of their code, so those below are included. An empty
        // code, as reportingUnit gives when there's no common unit, leaves just "%" and matches
        // all units.
        const common::SetTable main("A001", category);
        const QString seen = settings_.rights.clause(main);
        return "B0110+A0100 in (select B0110+A0100 from " + main.name() + " where B0110 like " +
               common::quoted(common::escapedLike(unit_.code) + "%") +
               (seen.isEmpty() ? "" : " and " + seen) + ")";
    }
    int persons(const QString& category) const {
        const auto part = next();
        return unitCn()
            .value("select count(*) from A001" + category + " where " + ownPersons(category))
            .toInt();
    }
    // How many the unit may employ; without a record of its own, those below it together.
    QVariant places(const QString& set, const QString& field) const {
        // Only rows whose status begins with 1 count. The sum is asked for only if the unit itself
        // gives no valid value.
        const QString all = " from " + set + " where left(Status,1)='1' and B0110 ";
        const QVariant own = unitCn().value("select " + field + all + "=?", {unit_.code});
        return own.isValid() ? own
                             : unitCn().value("select sum(" + field + ")" + all + "like ?",
                                              {common::escapedLike(unit_.code) + "%"});
    }
    // Persons of the unit who are neither on probation nor athletes, by their assessment of the last year.
    int changed(const QString& category, const QString& assessment, bool isSo = true) const {
        // With isSo false the last condition is turned round, which also counts persons who have
        // no assessment at all for that year. So the counts with true and false together make up
        // everybody of the established kinds.
        const auto part = next();
        return unitCn()
            .value("select count(*) from A001" + category + " where " + ownPersons(category) +
                       " and B0110+A0100 in (select B0110+A0100 from " +
                       settings_.GetTableName("A055", category) +
                       " o where Status like '1%' and A5510 in (select Kind from "
                       "StaffKinds where Established=1)) and B0110+A0100 " +
                       (isSo ? "" : "not ") + "in (select B0110+A0100 from A025" + category +
                       " where year(A2510)=? and " + assessment + ")",
                   {year_ - 1})
            .toInt();
    }

    // The present rows of the chosen persons. One that isn't filed yet stands behind that which still holds.
    QString current(const QString& table) const {
        // Takes for each chosen person the row with the highest ID among those whose status begins
        // with 1. The text begins and ends with a space, so that it can follow "from" directly and
        // callers can append an alias.
        return " (select * from " + table +
               " r where exists(select 1 from (select B0110,A0100,max(ID) ID from " + table +
               " c where Status like '1%' and " + chosen_.condition() +
               " group by B0110,A0100) l where l.B0110=r.B0110 and l.A0100=r.A0100 and l.ID=r.ID)) ";
    }

    // Changes for which the sheet has no row, beside the unit of the amounts.
    void tellOthers(const QString& category, const QString& condition) {
        // Lists each remaining reason with its number of persons, joined by "、". Without any, the
        // cell keeps what the template has there.
        const auto part = next();
        const common::CodeBook codes(*settings_.Cn);
        QStringList others;
        for (const ado::Row row : settings_.Cn->Execute(
                 "select A5515,count(*) from" + current(settings_.GetTableName("A055", category)) +
                 "o where " + condition + " group by A5515 order by A5515"))
            others << codes.description("BY", row.text(0)) + row.text(1) + "人";
        if (others.isEmpty()) return;
        set(2, 1, "本表不含：" + others.join("、") + "　　金额单位：元");
        sheet_.fitRow(2, 1);
    }

    void set(int row, int column, const QVariant& value) { sheet_.setCell(row, column, value); }
    // An empty cell reads as 0, so sums and differences work for rows that got no value.
    double at(int row, int column) const { return sheet_.cell(row, column).toDouble(); }

    // Restricts the change statements to the persons whom the settings choose for the category.
    const common::PersonKeys chosen_;
    workbook::Workbook& sheet_;
    const Settings& settings_;
    const Unit& unit_;
    const int year_;

  private:
    // Mutable because the counting methods are const but still move the progress on.
    mutable int done_ = 0;
};

// Letters of the sheet's columns, counted from 1 as setCell is called here.
enum { A = 1, B, C, D, E, F, G, H, I };

// The summary for organs: the unit's figures cover civil servants and workers together, the wage
// changes only the category of the settings.
class OrganSummary : public Summary {
  public:
    using Summary::Summary;

    void writeUnit() {
        set(3, C, unit_.name);
        set(4, B, places("B002C001", "D0299"));
        set(4, D, persons("A001") + persons("A021"));
        const int competent = changed("A001", passed) + changed("A021", passed);
        const int others = changed("A001", passed, false) + changed("A021", passed, false);
        set(4, F, competent + others);
        if (competent > 0) set(4, I, competent);
        set(5, I, others);
    }

    void writeChanges() {
        // Anything other than A001 is handled as workers: grade changes are then only "07", and
        // step changes go to row 14 with I5807 instead of row 11 with E5805.
        const bool areOfficials = settings_.TypeID == "A001";
        const QString grades = areOfficials ? "A5515 in ('02','07')" : "A5515='07'", steps = "A5515='05'";
        // Row 10 repeats row 7, and row 15 whichever of rows 11 and 14 was written, because only
        // one category is filled in. Where writeWages finds nobody, both rows stay untouched.
        if (writeWages(7, "E5805", grades))
            for (const int column : {D, E, F, H}) set(10, column, at(7, column));
        const int row = areOfficials ? 11 : 14;
        if (writeWages(row, areOfficials ? "E5805" : "I5807", steps))
            for (const int column : {D, E, F, H}) set(15, column, at(row, column));
        tellOthers(settings_.TypeID, "not (" + grades + " or " + steps + ")");
    }

  private:
    // The wages of who has such an order, beside those before. False: nobody has.
    bool writeWages(int row, const QString& column, const QString& order) {
        // Writes the number of persons to D, the sum before to E, the present sum to F and the
        // rise to H. The persons are those whose present order meets the condition, with their
        // present wage rows.
        const auto part = next();
        const QString table = settings_.GetTableName("A058", settings_.TypeID),
                      wages = current(table) + "w where B0110+A0100 in (select B0110+A0100 from" +
                              current(settings_.GetTableName("A055", settings_.TypeID)) + "o where " + order +
                              ")";
        const ado::Recordset now = settings_.Cn->Execute("select count(*),sum(" + column + ") from" + wages);
        if (now.row().integer(0) == 0) return false;
        set(row, D, now.row().value(0));
        // Without the right to see the wage field only the number is written. The result is still
        // true, so the caller copies the count.
        if (!settings_.rights.seesField("A058", column)) return true;
        set(row, F, now.row().value(1));
        // Several orders of one report rise from the wage before the first of them.
        set(row, E,
            settings_.Cn->value(
                "select sum(w." + column + ") from " + table +
                " w inner join (select f.B0110,f.A0100,max(f.ID) ID from " + table +
                " f inner join (select B0110,A0100,ID from" + wages +
                ") n on f.B0110=n.B0110 and f.A0100=n.A0100 where f.ID<n.ID and not " +
                common::awaitsApproval() +
                " group by f.B0110,f.A0100) l on w.B0110=l.B0110 and w.A0100=l.A0100 and w.ID=l.ID"));
        set(row, H, at(row, F) - at(row, E));
        return true;
    }
};

// The summary for institutions: the unit's figures, then wages by class of post for those who have
// a wage from January of the year.
class InstitutionSummary : public Summary {
  public:
    using Summary::Summary;

    void writeUnit() {
        set(3, B, unit_.name);
        set(4, B, places("B004C001", "D0411"));
        set(4, D, persons("A002"));
        // Has to run before the two counts below, which overwrite its cells F and H when they
        // aren't 0.
        writeAssessments();
        if (const int competent = changed("A002", passed)) set(4, F, competent);
        if (const int all = changed("A002", assessed)) set(4, H, all);
        // Changes of post, which are paid from the next month on.
        set(5, I,
            unitCn().value(
                "select count(distinct B0110+A0100) from " + settings_.GetTableName("A055", "A002") +
                    " o where year(dateadd(m,-1,A5545))=? and A5515='19' and " + ownPersons("A002"),
                {year_ - 1}));
    }

    // By class of post: who has a wage of this January, and what he had before his scale rose. New standards
    // alone are no rise.
    void writeChanges() {
        // The placeholder occurs twice, and one arg call fills both with the same column.
        const QString table = settings_.GetTableName("A058", "A002"),
                      isOfJanuary = "year(%1)=" + QString::number(year_) + " and month(%1)=1";
        // Takes each person's last wage record that starts in January and has a class of post.
        // Left out is who has January orders only for new standards: the smallest and the greatest
        // reason are then both that code. With another reason among them the two differ, and the
        // person stays in.
        const QString january = "select B0110,A0100,max(ID) ID,max(I5808) I5808 from " + table + " r where " +
                                isOfJanuary.arg("E5845") + " and isnull(C5806,'')<>'' and " +
                                chosen_.condition() + " and B0110+A0100 not in (select B0110+A0100 from " +
                                settings_.GetTableName("A055", "A002") + " o where " +
                                isOfJanuary.arg("A5545") + " and " + chosen_.condition() +
                                " group by B0110,A0100 having min(A5515)=" + standards::newStandards +
                                " and max(A5515)=" + standards::newStandards + ") group by B0110,A0100";
        // The last earlier record with a lower scale. With scales 12, 12 and 13, the last from
        // January, it's the second, so a record that only repeats the present scale isn't taken
        // for the wage before.
        const QString before =
            "select o.B0110,o.A0100,max(o.ID) ID from " + table + " o inner join (" + january +
            ") j on o.B0110=j.B0110 and o.A0100=j.A0100 where o.ID<j.ID and o.I5808<j.I5808 "
            "group by o.B0110,o.A0100";
        tellOthers("A002", "B0110+A0100 not in (select B0110+A0100 from (" + january + ") j)");
        // Without any such wage, rows 7 to 11 are left as the template has them.
        if (!settings_.Cn->value("select top 1 ID from (" + january + ") j").isValid()) return;
        // The grouped query gives no row for a class without persons, so the zeros are written
        // first.
        for (int row = 7; row <= 10; ++row) set(row, C, 0);
        writeWages(table, january, C, F);
        // Column 0 means that no count is written; the number of persons in C comes from the
        // January records alone.
        writeWages(table, before, 0, D);
        // Row 11 is the total of the four classes, and has to be written before the differences in
        // H, which include it.
        for (const int column : {C, D, F})
            set(11, column, at(7, column) + at(8, column) + at(9, column) + at(10, column));
        for (int row = 7; row <= 11; ++row) set(row, H, at(row, F) - at(row, D));
    }

  private:
    // Stands where nobody has an order.
    void writeAssessments() {
        const auto part = next();
        // The groups run from 1 to 4 and serve directly as index, so the entry at 0 only holds a
        // place.
        static const QStringList results{"", "人优秀", "人合格", "人不合格", "人未考核"};
        // The last character of the result decides: 1, 2 and 6 have groups of their own,
        // everything else falls into 3.
        const QString groups =
            "select case right(A2520,1) when '1' then 1 when '2' then 2 when '6' then 4 else 3 end g from "
            "A025A002 where year(A2510)=? and " +
            ownPersons("A002");
        int total = 0;
        QStringList texts;
        // Sorted by group, so 5 persons in group 1 and 20 in group 2 give "5人优秀,20人合格" and a total
        // of 25.
        for (const ado::Row row : unitCn().Execute(
                 "select g,count(*) from (" + groups + ") a group by g order by g", {year_ - 1})) {
            total += int(row.integer(1));
            texts << QString::number(row.integer(1)) + results[row.integer(0)];
        }
        if (!texts.isEmpty()) set(4, H, texts.join(','));
        set(4, F, total);
    }

    // Sums I5809 of the given records by class of post, each class in its own row of the sheet.
    // records must be a query that yields B0110, A0100 and ID.
    void writeWages(const QString& table, const QString& records, int countColumn, int sumColumn) {
        const auto part = next();
        // The case gives the row number itself. 306 has to be tested before '3%', or it would land
        // in row 9 instead of 10. Codes that match nothing give null and are dropped by the outer
        // query.
        const QString wages =
            "select case when w.C5806='306' then 10 when w.C5806 like '2%' then 7 when w.C5806 like '1%' then "
            "8 when w.C5806 like '3%' then 9 end r,w.I5809 from " +
            table + " w inner join (" + records + ") r on w.B0110=r.B0110 and w.A0100=r.A0100 and w.ID=r.ID";
        for (const ado::Row row : settings_.Cn->Execute("select r,count(*),sum(I5809) from (" + wages +
                                                        ") a where r is not null group by r")) {
            if (countColumn > 0) set(int(row.integer(0)), countColumn, row.value(1));
            if (settings_.rights.seesField("A058", "I5809"))
                set(int(row.integer(0)), sumColumn, row.value(2));
        }
    }
};

}  // namespace

// Takes the smallest and the greatest unit code of the chosen persons and asks for the unit common
// to both. As units below share the beginning of the code, what the two ends have in common also
// holds for the codes between them.
Unit reportingUnit(const Settings& settings, const QString& category) {
    const ado::Recordset ends = settings.Cn->Execute(
        "select min(B0110),max(B0110) from " + common::SetTable("A001", category).name() +
        " where B0110+A0100 in (" + settings.keyQuery(category) + ")");
    // An aggregate without a group gives one row even if nobody matches, so at(0) exists and an
    // empty code is the sign that there are no persons.
    if (ends.at(0).text(0).isEmpty()) common::refuse("没有符合条件人员！");
    const common::CodeBook codes(*settings.Cn);
    const QString unit = common::commonUnit(codes, ends.at(0).text(0), ends.at(0).text(1));
    return {unit, unit.isEmpty() ? "全部单位" : codes.description("UN", unit)};
}

// The category comes from the settings, so the sheet shows the changes of either civil servants or
// workers.
void WriteOrganSummary(workbook::Workbook& sheet, const Settings& settings, const Unit& unit, int year) {
    OrganSummary summary(sheet, settings, unit, year, settings.TypeID);
    summary.writeUnit();
    summary.writeChanges();
}

void WriteInstitutionSummary(workbook::Workbook& sheet, const Settings& settings, const Unit& unit,
                             int year) {
    // The category is fixed here, because this summary can also be opened while the settings name
    // another one.
    InstitutionSummary summary(sheet, settings, unit, year, "A002");
    summary.writeUnit();
    summary.writeChanges();
}

}  // namespace sheetroll
