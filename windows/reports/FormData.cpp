/*
 * Reads what a form needs about persons or units and then answers by field number and place. First
 * use, useFormer and useHistory collect sets and columns. Then load reads the main set, which
 * fixes the persons and their order, and the further sets, whose rows are divided into one span
 * for each person. Finally value and text look up rows in these spans. A field registered after
 * load has no column in the rows already read, so this order must be kept.
 */
#include "reports/FormData.h"

#include <QRegularExpression>

#include "ado/Turn.h"
#include "common/ApprovalMark.h"
#include "common/Categories.h"
#include "common/CommonUnit.h"
#include "common/Tables.h"
#include "common/TransferMark.h"
#include "common/WageAmounts.h"

namespace reports {

namespace {

constexpr int firstColumn = 3;  // behind the key, the state and the ID

}  // namespace

using common::Field;
using common::SetTable;

FormData::FormData(ado::Connection& cn, const QString& category, const Reading& reading)
    : cn_(cn), category_(category.trimmed().toUpper()), reading_(reading), codes_(cn), texts_(codes_) {
    // The main set has number 0 from here on; load, use and useFormer know it by that place.
    sets_.push_back({SetTable::mainOf(category_).set()});
    built_["B0110"] = sets_[0].id;
    for (const ado::Row row :
         cn.Execute("select fieldname,setid from sr_builtitem where typeid=?", {category_}))
        built_[row.text(0).trimmed().toUpper()] = row.text(1).trimmed().toUpper();
}

int FormData::setOf(const QString& id) {
    const auto known = std::ranges::find(sets_, id, &Set::id);
    if (known != sets_.end()) return int(known - sets_.begin());
    // -1 tells the caller that the user may not see this set.
    if (!reading_.rights.T_Priv.has(id)) return -1;
    sets_.push_back({id});
    return int(sets_.size()) - 1;
}

int FormData::useHistory(const QString& set) {
    const int number = setOf(set);
    if (number >= 0) sets_[size_t(number)].history = true;
    return number;
}

int FormData::use(const QString& name) {
    const QString id = built_.value(name);
    const std::optional<Field> field = id.isEmpty() ? std::nullopt : common::findField(cn_, name);
    if (!field || !reading_.rights.T_Priv.has(id) || !reading_.rights.seesField(id, name)) return -1;
    const int number = setOf(id);
    // Several orders in force are several rows, so the current row alone wouldn't do.
    if (reading_.allOrders && number > 0) sets_[size_t(number)].history = true;
    QStringList& columns = sets_[size_t(number)].columns;
    if (!columns.contains(name)) columns << name;
    // A second use of a name gives a new number but shares the column, so the select names it
    // once.
    fields_.push_back({*field, number, int(columns.indexOf(name))});
    return int(fields_.size()) - 1;
}

void FormData::useFormer(int number) {
    const int set = fields_[size_t(number)].set;
    // The former row stands before the current one, so the current rows alone wouldn't do.
    sets_[size_t(set)].history = true;
    // One reform_ serves all fields. It concerns persons, and of their sets the main one and A058.
    if (reform_ || isForUnits() || (set != 0 && sets_[size_t(set)].id != "A058")) return;
    reform_ = Reform{common::FormerWage(category_)};
    const QStringList former = reform_->wage.fields();
    if (former.isEmpty()) return;
    // The wage before the reform is computed from these fields; one that may not be seen is
    // missing from the input.
    for (const QString& field : former)
        if (const int found = use(field); found >= 0) reform_->former[field] = found;
    reform_->paid = use("E5845");
    reform_->basicWage = use(common::WageAmounts::basicWage);
    // Who has retired since has the wage of another category.
    for (const QString& category : common::categoriesWith(cn_, "A058"))
        if (category == category_ || category_ == "A003")
            reform_->basic << common::WageAmounts(cn_, {"A058", category}).basicParts();
}

QString FormData::tableOf(const Set& set) const {
    const SetTable table(set.id, category_);
    const bool buffered = reading_.withBuffers && !table.isMain() && common::hasTable(cn_, table.buffer());
    return buffered ? common::withBusinesses(table) : table.name();
}

void FormData::load(const QString& condition, const QVariantList& values) {
    const ado::Turn::Part all(0, 1);
    // The amounts kept for a person number belong to the persons of the load before.
    if (reform_) reform_->person = -1;
    // The main set has to come first: it fills numbers_, by which findPersons assigns the rows of
    // the other sets.
    for (Set& set : sets_) {
        const auto part = ado::Turn::Part::of(sets_, set, ado::Turn::Part::OneStatement);
        &set == &sets_[0] ? readPersons(condition, values) : read(set, condition, values);
        findPersons(set);
    }
}

void FormData::readPersons(const QString& condition, const QVariantList& values) {
    Set& main = sets_[0];
    const SetTable table(main.id, category_);
    const QString rights = reading_.rights.clause(table), person = isForUnits() ? "''" : "A0100";
    // The first three columns match those in read, and the constant '1' marks each row as current
    // for findPersons. The condition is followed by "and", so one with "or" must bring its own
    // brackets.
    main.rows = cn_.Execute("select " + (QStringList{table.key(), "'1'", "ID"} + main.columns).join(',') +
                                ",B0110," + person + " from " + table.name() + " where " + condition +
                                (rights.isEmpty() ? QString() : " and " + rights) + " order by B0110" +
                                (isForUnits() ? "" : ",E0122,ID"),
                            values);
    // With 2 columns in use B0110 is column 5 and the person is column 6.
    const int unit = int(main.columns.size()) + firstColumn;
    keys_.clear();
    numbers_.clear();
    for (const ado::Row row : main.rows) {
        keys_.push_back({row.text(unit), row.text(unit + 1)});
        numbers_[row.text(0)] = int(keys_.size()) - 1;
    }
}

// The field that says since when a row holds: the first date of the set, other than the birthday of a
// relative. Empty: it has none.
QString FormData::beginOf(const Set& set) const {
    return cn_
        .value(
            "select top 1 b.fieldname from sr_builtitem b inner join sr_sourceitem i on i.SetId=b.setid and "
            "i.FieldName=b.fieldname where b.setid=? and b.typeid=? and i.FieldType like '%DATE%' and "
            "i.Description not like '%出生%' order by "
            "b.ordersame,b.fieldname",
            {set.id, category_})
        .toString()
        .trimmed();
}

// The wages from which such a person rises wait beside his order.
bool FormData::hasReportedTransfer(const Set& set) const {
    for (const ado::Row row : set.rows) {
        // Status2 stands behind the columns in use, where read puts it for a set with history.
        const QString mark = row.text(int(set.columns.size()) + firstColumn);
        if (!common::awaitsApproval(mark)) continue;
        if (const auto business = common::BusinessMark::of(mark); common::isTransfer(business->businessId))
            return true;
    }
    return false;
}

// Rows of a person stand together, in their order.
void FormData::read(Set& set, const QString& condition, const QVariantList& values) {
    const QString begin = reading_.at.isValid() ? beginOf(set) : QString(), key = mainSet().key();
    // At a date: what had begun by then and has nothing in Status2; a row without a date counts as
    // begun in 1900. Otherwise the whole history, or just the rows whose Status begins with 1.
    const QString which = !begin.isEmpty()
                              ? " and isnull(" + begin +
                                    ",'1900-01-01')<=" + common::quoted(reading_.at.toString(Qt::ISODate)) +
                                    " and isnull(Status2,'')=''"
                          : set.history ? QString()
                                        : " and left(Status,1)='1'";
    // Keeps the last row of a year: one drops out if the same person has another in that year with
    // a later date, or with the same date and a higher ID.
    const QString again = lastAssessments_ && set.history && set.id == "A025"
                              ? " and not exists(select 1 from " + tableOf(set) +
                                    " l where l.B0110=r.B0110 and l.A0100=r.A0100 and "
                                    "year(l.A2510)=year(r.A2510) and (l.A2510>r.A2510 or l.A2510=r.A2510 and "
                                    "l.ID>r.ID))"
                              : QString();
    // At a date each row gets a 1, so that findPersons takes the last one by date as current. With
    // rows from 2006, 2009 and 2012 and the date 2010-06-01, the first two are read and that of
    // 2009 is current.
    QStringList columns{key, begin.isEmpty() ? "left(Status,1)" : "'1'", "ID"};
    columns << set.columns;
    if (set.history) columns << "isnull(Status2,'')";
    const auto rowsOf = [&](const QString& table) {
        // Sorting by the key first keeps the rows of a person together, for a span is just a first
        // row and a count.
        return cn_.Execute("select " + columns.join(',') + " from " + table + " r where " + condition +
                               which + again + " order by " + key + "," +
                               (begin.isEmpty() ? "ID" : begin + ",ID"),
                           values);
    };
    set.rows = rowsOf(tableOf(set));
    // The marks stand in the rows themselves, so a first reading has to show whether the histories
    // are needed.
    if (set.history && !reading_.withBuffers && hasReportedTransfer(set))
        set.rows = rowsOf(common::withHistories({set.id, category_}));
}

// Of these rows the last one with a "1" is the person's current one.
void FormData::findPersons(Set& set) const {
    set.spans.assign(keys_.size(), {});
    for (int i = 0; i < set.rows.RecordCount(); ++i) {
        const ado::Row row = set.rows.at(i);
        const auto person = numbers_.constFind(row.text(0));
        // The clause for the rights isn't part of the select in read. Rows of persons whom
        // readPersons left out are dropped here.
        if (person == numbers_.constEnd()) continue;
        Set::Span& span = set.spans[size_t(*person)];
        if (span.count++ == 0) span.first = i;
        if (row.text(1) == "1") span.current = i;
    }
    // Without history there is neither a former row to find nor the Status2 column that the lambda
    // below reads; the main set has none either.
    if (!set.history || set.id == sets_[0].id) return;
    // Several orders of one report stand together: the former row is that before the first of them.
    const auto report = [&, mark = int(set.columns.size()) + firstColumn](int row) {
        const auto business = common::BusinessMark::of(set.rows.at(row).text(mark));
        return business ? business->serial : QString();
    };
    for (Set::Span& span : set.spans) {
        if (span.current < 0) continue;
        const QString own = report(span.current);
        // With rows 10 to 14, 14 current, and 13 and 14 from the same report, former steps from 13
        // back to 12 and order becomes 13.
        span.former = span.current - 1;
        while (span.former >= span.first && !own.isEmpty() && report(span.former) == own) --span.former;
        span.order = span.former + 1;
        // Must come after order is taken: if one report fills the span up to the current row,
        // order is the first row and there is no former one.
        if (span.former < span.first) span.former = -1;
    }
}

int FormData::records(int person, int set) const {
    return set < 0 || person >= count() ? 0 : sets_[size_t(set)].spans[size_t(person)].count;
}

int FormData::rowOf(const Used& used, const Place& place) const {
    if (place.person >= count()) return -1;
    const Set::Span& span = sets_[size_t(used.set)].spans[size_t(place.person)];
    // Elsewhere than in a list of this set, the current row speaks for the person.
    if (place.set != used.set) return span.current;
    return place.record < span.count ? span.first + place.record : -1;
}

int FormData::formerOf(const Used& used, const Place& place) const {
    if (place.person >= count()) return -1;
    const Set::Span& span = sets_[size_t(used.set)].spans[size_t(place.person)];
    if (place.set != used.set) return span.former;
    // In a list the former row is the one above. For a record past the end this gives -2, which
    // counts as none like -1.
    return place.record > 0 ? rowOf(used, place) - 1 : -1;
}

QVariant FormData::value(int field, const Place& place, bool former) const {
    const Used& used = fields_[size_t(field)];
    const Set& set = sets_[size_t(used.set)];
    const int row = former ? formerOf(used, place) : rowOf(used, place);
    // Without a former row the former value may still be computed, for a wage that came with the
    // reform.
    if (row < 0) return former ? beforeReform(used.field, place) : QVariant();
    return set.rows.at(row).value(used.column + firstColumn);
}

// The reform changed the basic wage; whatever somebody has beside it he had before.
QVariant FormData::beforeReform(const Field& field, const Place& place) const {
    if (!reform_ || reform_->paid < 0 || !field.isNumber() || place.person >= count() ||
        !common::FormerWage::isOfReform(value(reform_->paid, place).toDate()))
        return {};
    // The amounts are kept until another person is asked for, since a form asks for several fields
    // of one person.
    if (std::exchange(reform_->person, place.person) != place.person) {
        common::Values main;
        for (const auto& [name, number] : reform_->former.asKeyValueRange())
            main[name] = value(number, place);
        reform_->amounts = reform_->wage.amounts(main);
    }
    const common::Values& amounts = reform_->amounts;
    if (const auto known = amounts.constFind(field.name); known != amounts.constEnd()) return *known;
    // A part of the present basic wage that has no amount of its own in the former wage stays
    // empty.
    if (amounts.isEmpty() || field.set != "A058" || reform_->basic.contains(field.name)) return {};
    if (field.name == common::WageAmounts::basicWage) return common::FormerWage::sum(amounts);
    const auto now = std::ranges::find(fields_, field.name, [](const Used& used) { return used.field.name; });
    const QVariant present = value(int(now - fields_.begin()), place);
    if (!common::WageAmounts::isTotal({"A058", category_}, field.name)) return present;
    if (reform_->basicWage < 0) return {};
    // The total changes by the basic wage alone: 3000 now, with a basic wage of 1200 that was 900
    // before, gives 3000 - 1200 + 900 = 2700.
    return present.toDouble() - value(reform_->basicWage, place).toDouble() +
           common::FormerWage::sum(amounts);
}

int FormData::id(int field, const Place& place) const {
    const Used& used = fields_[size_t(field)];
    const int row = rowOf(used, place);
    return row < 0 ? 0 : int(sets_[size_t(used.set)].rows.at(row).integer(2));
}

// Short names by their codes; empty where there is none.
const QHash<QString, QString>& FormData::shortNames(const QString& codeClass) const {
    QHash<QString, QString>& known = shortNames_[codeClass];
    if (!known.isEmpty()) return known;
    // For units, unitNames 2 takes alias1 and 3 takes alias2; 1 takes shortname.
    const ado::Recordset rows =
        codeClass != "UN" ? cn_.Execute("select code,shortname from sr_codeitem where codeid=?", {codeClass})
        : reading_.unitNames > 1
            ? cn_.Execute(QString("select code,alias%1 from sr_department").arg(reading_.unitNames - 1))
            : cn_.Execute("select code,shortname from sr_department");
    for (const ado::Row row : rows) known[row.text(0).trimmed()] = row.text(1).trimmed();
    return known;
}

QString FormData::nameOf(const QString& codeClass, const QString& code) const {
    const bool units = codeClass == "UN" || codeClass == "UM";
    const bool isShort = units ? reading_.unitNames > 0 : reading_.shortCodes;
    // UM is looked up under UN, since the names of both come from sr_department. Without a short
    // name the full one is used.
    const QString name = isShort ? shortNames(units ? "UN" : codeClass).value(code.trimmed()) : QString();
    return name.isEmpty() ? codes_.description(codeClass, code) : name;
}

QString FormData::commonUnit() const {
    // Narrows down to what the units have in common. Once that is empty it stays empty, and 全部单位
    // is shown if there are persons.
    QString unit = keys_.empty() ? QString() : keys_[0].unit;
    for (const common::PersonKey& key : keys_)
        if (key.unit != unit && !unit.isEmpty()) unit = common::commonUnit(codes_, unit, key.unit);
    return unit.isEmpty() && count() > 0 ? "全部单位" : nameOf("UN", unit);
}

QString FormData::text(int number, const QVariant& value) const {
    const Field& field = this->field(number);
    const QString name = field.isCoded() ? nameOf(field.codeClass, value.toString()) : QString();
    if (!name.isEmpty()) return name;
    if (!field.isDate() || reading_.dates.isEmpty()) return texts_.text(field, value);
    // For a month the day leaves the pattern: yyyy.MM.dd becomes yyyy.MM.
    static const QRegularExpression day("[.-]?dd日?");
    return value.toDateTime().toString(field.type == Field::Month ? QString(reading_.dates).remove(day)
                                                                  : reading_.dates);
}

QString FormData::text(int number, const Place& place, bool former) const {
    const Used& used = fields_[size_t(number)];
    const Set& set = sets_[size_t(used.set)];
    const int current = former ? -1 : rowOf(used, place);
    const int first = place.set == used.set || current < 0 ? -1 : set.spans[size_t(place.person)].order;
    if (!reading_.allOrders || first < 0) return text(number, value(number, place, former));
    QStringList out;
    // Joins the rows from order to the current one, without empty or repeated texts: 甲, 甲 and 乙
    // become 甲、乙.
    for (int row = first; row <= current; ++row)
        if (const QString each = text(number, set.rows.at(row).value(used.column + firstColumn));
            !each.isEmpty() && !out.contains(each))
            out << each;
    return out.join("、");
}

}  // namespace reports
