/*
 * Recomputes the post and scale wages of institution staff from the wage standards, compares them
 * with the stored wages and writes back those that differ. The constructor does all the reading
 * and computing and leaves one Person each in persons_; changed(), kept() and log() only put that
 * result into words. write() first makes sure that the readings still hold, then updates within
 * one transaction. A person either gets a problem text and keeps his wage, or gets amounts and
 * possibly the differs flag.
 */
#include "reportkit/Correction.h"

#include <QRegularExpression>
#include <QSet>
#include <algorithm>
#include <map>

#include "ado/Steps.h"
#include "standards/RaiseRate.h"
#include "standards/gzbz.h"

namespace reportkit {

namespace {

// The four fields that write() changes. isAllowed() asks the right for each of them, and
// readWages() puts them into its column list, so their order is bound to Post, ScaleWage, Basic
// and Total in Wage.
const QString category = "A002", written = "I5807,I5809,C5804,C5877";

// Columns as they are read.
struct Main {
    enum { Name = 1, Birth, Group, Rate, Place };
};
struct Wage {
    enum {
        PostGrade = 1,
        Scale,
        Post,
        ScaleWage,
        Basic,
        Total,
        Unit,
        Code,
        Id,
        Mark,
        FirstAmount  // all that the wage consists of
    };
};

// Fifteen significant digits hide binary rounding: 0.1 + 0.2 gives "0.3", and a whole amount such
// as 1045 has no decimals.
QString amountText(double amount) {
    return QString::number(amount, 'g', 15);
}

}  // namespace

bool Correction::isAllowed(const common::Rights& rights) {
    const QStringList fields = written.split(',');
    // All four conditions must hold. A user who may change three of the written fields but not the
    // fourth is refused, as write() sets them together.
    return rights.OperPriv.has("FUNC_SALY") && rights.TYPE_PRIV.has(category) && rights.T_Priv2.has("A058") &&
           std::ranges::all_of(fields,
                               [&](const QString& field) { return rights.changesField("A058", field); });
}

// Members are initialised in the order of their declaration. version_ comes before the readings,
// so that a change made while they run shows as another version in write(); wage_ comes before
// wages_, because readWages() asks it for the field names.
Correction::Correction(const Order& order)
    : order_(order),
      sets_(order),
      wage_(sets_.cn(), {"A058", category}),
      version_(version()),
      staff_(ado::asPart(0, 0.2, [&] { return readStaff(); })),
      businesses_(readBusinesses()),
      wages_(ado::asPart(0.2, 0.5, [&] { return readWages(); })) {
    computeAll();
}

ado::Recordset Correction::readStaff() const {
    return sets_.read({"A001", category}, "A0101,A0111,A8100,C9539,ID", isCurrent);
}

QString Correction::version() const {
    const common::SetTable orders("A055", category);
    return sets_.cn().versionOf(
        {orders.main().name(), orders.buffer(), common::SetTable("A058", category).name()});
}

// The column order must agree with the enum Wage, column 0 being the person's key. The amounts
// stand last because their number depends on wage_; any new fixed column has to go before them and
// into the enum.
ado::Recordset Correction::readWages() const {
    return sets_.read({"A058", category},
                      "C5806,I5808," + written + ",B0110,A0100,ID,Status2," + wage_.names().join(','),
                      isCurrent);
}

// Saved orders that aren't settled build on the present wage.
ado::Recordset Correction::readBusinesses() const {
    // Distinct and sorted, so that two readings of the same businesses give the same rows in the
    // same order when write() compares them. A null or blank Status2 leaves a row out.
    return sets_.cn().Execute("select distinct B0110+A0100 person from " +
                              common::SetTable("A055", category).buffer() +
                              " where isnull(Status2,'')<>'' order by person");
}

// Returns either both amounts or a problem, never half a result: each check that fails leaves at
// once with only the text set.
Correction::Amounts Correction::amounts(standards::gzbz& standards, const Staff& staff) const {
    static const QRegularExpression grade("^[123][0-9]{2}$");
    const auto& [postGrade, scale, group, rate] = staff;
    if (postGrade.isEmpty()) return {.problem = "没有岗位等级"};
    Amounts out;
    const std::optional<double> raise = standards::raiseRate(rate);
    if (!raise) return {.problem = "工资提高千分比“" + rate + "”不是数字"};
    out.rate = *raise;
    // Management, professional staff, workers.
    const QString kind = "2" + postGrade.left(1);
    // Grade "105" is looked up with kind "21". A grade that isn't three digits beginning with 1, 2
    // or 3 skips the lookup, so post stays 0 and the next check reports it like a grade the
    // standards lack.
    if (grade.match(postGrade).hasMatch())
        out.post = standards.GetSyGwgzStandard(kind, postGrade, standards::isFieldStaff(group), rate);
    if (out.post == 0)
        return {.problem = "标准中没有岗位等级" + common::quotedName(sets_.cn(), "C5806", postGrade)};
    out.scale = standards.GetSyXjgzStandard(kind, scale, rate);
    if (out.scale == 0) return {.problem = "标准中没有薪级“" + scale + "”"};
    return out;
}

// Needs a wage record and amounts without a problem; computeAll() calls it only then.
void Correction::compare(Person& person) const {
    const ado::Row& wage = *person.wage;
    common::Values amounts;
    // Relies on names(), from which readWages() built its columns, having the order of all().
    for (int i = 0; i < wage_.all().size(); ++i)
        amounts[wage_.all()[i].name] = wage.number(Wage::FirstAmount + i);
    if (amounts.value("E5831").toDouble() > 0) {  // a post would be paid on top
        person.right.problem = "在领见习期工资";
        return;
    }
    // The new amounts replace the stored ones before the totals are formed, so basic and total
    // rest on the corrected wages and the person's other amounts. If no C5804 comes back, basic is
    // the plain sum: 1045 and 500 give 1545.
    amounts["I5807"] = person.right.post;
    amounts["I5809"] = person.right.scale;
    const common::Values totals = wage_.totals({"I5807", "I5809"}, amounts);
    person.basic = totals.value("C5804", person.right.post + person.right.scale).toDouble();
    person.total = totals["C5877"].toDouble();
    // A wrong sum is enough: somebody whose post and scale wages are right still differs if his
    // stored basic wage or total doesn't fit them.
    person.differs = wage.number(Wage::Post) != person.right.post ||
                     wage.number(Wage::ScaleWage) != person.right.scale ||
                     wage.number(Wage::Basic) != person.basic || wage.number(Wage::Total) != person.total;
}

void Correction::computeAll() {
    QSet<QString> inBusiness;
    for (const ado::Row row : businesses_) inBusiness << row.text(0);
    // Both signs count: the mark on the wage record itself and an open business of the person in
    // the buffer table.
    const auto isSettled = [&](const QString& person, const QString& mark) {
        return common::WageAmounts::isSettled(mark) && !inBusiness.contains(person);
    };
    standards::gzbz standards(sets_.cn());
    // Keyed by the four trimmed texts, problems included, so the standards are asked once for each
    // combination. Totals aren't kept here, since they depend on each person's own allowances.
    std::map<Staff, Amounts> known;  // many persons have the same
    persons_.reserve(size_t(staff_.RecordCount()));
    const ado::Turn::Part rest(0.5, 1);
    ado::Steps steps(staff_.RecordCount());
    for (const ado::Row main : staff_) {
        steps.next();
        const QString key = main.text(0);
        const auto wage = wages_.last(key);
        Person& person = persons_.emplace_back(Person{main, wage, {}});
        if (!wage) {
            person.right.problem = "没有当前工资记录";
        } else if (!isSettled(key, wage->text(Wage::Mark))) {
            person.right.problem = "有未办结的工资业务";
        } else {
            const Staff staff{wage->text(Wage::PostGrade).trimmed(), wage->text(Wage::Scale).trimmed(),
                              main.text(Main::Group).trimmed(), main.text(Main::Rate).trimmed()};
            auto found = known.find(staff);
            if (found == known.end()) found = known.emplace(staff, amounts(standards, staff)).first;
            person.right = found->second;
            if (person.right.problem.isEmpty()) compare(person);
        }
    }
    // Stable, so persons with the same place stay in the order in which they were read.
    std::ranges::stable_sort(persons_, {},
                             [](const Person& person) { return person.main.integer(Main::Place); });
}

QStringList Correction::changed() const {
    QStringList out;
    for (const Person& person : persons_) {
        if (!person.differs) continue;
        QString change;
        // The parts come before the sums, because a changed part usually changes the sums too.
        // With post 1000 to 1045 and basic 2000 to 2045 only the post wage is told. The wage can
        // be dereferenced, as differs is set only by compare().
        for (const auto& [field, caption, right] :
             {std::tuple(Wage::Post, "岗位工资", double(person.right.post)),
              {Wage::ScaleWage, "薪级工资", double(person.right.scale)},
              {Wage::Basic, "基本工资", person.basic},
              {Wage::Total, "工资总额", person.total}})
            if (const double old = person.wage->number(field); change.isEmpty() && old != right)
                change = caption + amountText(old) + "改为" + amountText(right);
        out << person.main.text(Main::Name).trimmed() + "（" + change + "）";
    }
    return out;
}

QStringList Correction::kept() const {
    QStringList out;
    for (const Person& person : persons_)
        if (!person.right.problem.isEmpty())
            out << person.main.text(Main::Name).trimmed() + "：" + person.right.problem;
    return out;
}

QStringList Correction::log() const {
    QStringList out{order_.UnitName + "校正总记录数：#- " + QString::number(persons_.size()) + "  -#人次"};
    ado::Steps steps(persons());
    for (const Person& person : persons_) {
        steps.next();
        const auto old = [&](int field) {
            return person.wage ? person.wage->text(field).trimmed() : QString();
        };
        const Amounts& right = person.right;
        // The heading is already in the list, so its size numbers the first person 1.
        QString lines = "##   " + QString::number(out.size()) +
                        "          姓名: " + person.main.text(Main::Name).trimmed() +
                        "         出生日期: " + person.main.text(Main::Birth).left(10);
        // Trimming takes away the blanks that remain at the end when a value is empty, as all old
        // values are for a person without a wage record.
        lines = lines.trimmed() + "\n原工资项目:   岗位等级: " + old(Wage::PostGrade) +
                "   岗位工资: " + old(Wage::Post) + "       薪级: " + old(Wage::Scale) +
                "   薪级工资: " + old(Wage::ScaleWage) + "   基本工资: " + old(Wage::Basic) +
                "   工资合计: " + old(Wage::Total);
        lines = lines.trimmed();
        if (right.problem.isEmpty()) {
            // Thousandths become a percentage: 100 is shown as 10.00.
            if (right.rate > 0) lines += "\n提高:" + QString::number(right.rate / 10, 'f', 2);
            lines += "\n修改后工资:   岗位等级: ### 岗位工资: " + QString::number(right.post) +
                     "       薪级: ###  薪级工资: " + QString::number(right.scale) +
                     "   基本工资: " + amountText(person.basic) + "   工资合计: " + amountText(person.total);
        } else {
            lines += "\n工资不变: " + right.problem;
        }
        out << lines;
    }
    if (const QStringList unchanged = kept(); !unchanged.isEmpty()) out << "\n不能校正的人员：" << unchanged;
    return out;
}

void Correction::write() const {
    ado::Connection& cn = sets_.cn();
    ado::Transaction transaction(cn, "A002");
    // The version is the quick test; when it is unchanged nothing is read again. Another version
    // may come from rows that don't matter here, so only readings that really differ stop the
    // writing. The transaction is opened before this check, so check and updates belong together.
    if (version() != version_ &&
        (!ado::asPart(0, 0.05, [&] { return readBusinesses(); }).hasSameValues(businesses_) ||
         !readStaff().hasSameValues(staff_) ||
         !ado::asPart(0.05, 0.3, [&] { return readWages(); }).hasSameValues(wages_.rows)))
        throw std::runtime_error("工资或人员信息刚刚被别人修改，没有校正。请重新校正。");
    const ado::Turn::Part writing(0.3, 1);
    ado::Steps steps(persons());
    constexpr size_t portion = 1000;
    std::vector<QVariantList> rows;
    const auto store = [&] {
        cn.WriteRows("update A058A002 set I5807=?,I5809=?,C5804=?,C5877=? where B0110=? and A0100=? and ID=?",
                     rows);
        rows.clear();
    };
    for (const Person& person : persons_) {
        // The values follow the question marks of the statement: four amounts, then unit, person
        // and ID, which pick out the one wage record that was read.
        if (const Amounts& right = person.right; person.differs)
            rows.push_back({right.post, right.scale, person.basic, person.total,
                            person.wage->text(Wage::Unit), person.wage->text(Wage::Code),
                            person.wage->value(Wage::Id)});
        if (rows.size() == portion) store();
        steps.next();
    }
    // Stores what the last full portion left: 2500 changes go out as 1000, 1000 and 500. The list
    // is empty here when nothing differs or the number is a multiple of 1000, so WriteRows has to
    // accept that.
    store();
    transaction.commit();
}

}  // namespace reportkit
