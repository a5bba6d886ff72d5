/*
 * Merges the records of given persons from one category into another, set by set. For a sub-set
 * the former rows go into a work table, are paired in memory with the rows of the target, and get
 * the ID of their partner as OwnID. Paired target rows are then filled by a join on OwnID, before
 * the placement runs over the work table. The main set needs no pairing, since its rows meet by
 * person, and the media come last. No transaction is opened here.
 */
#include "persons/FormerRecords.h"

#include <algorithm>
#include <functional>

#include "common/ApprovalMark.h"
#include "common/FieldModel.h"
#include "common/MediaStore.h"
#include "common/Placement.h"
#include "common/Tables.h"

namespace persons {

using common::SetTable;

namespace {

struct SharedColumn {
    QString name;
    bool isText;
};

// The query with 1=0 brings no rows, just the columns and their types. Keys, ID and status columns
// are left out, so they are neither compared between rows nor filled.
QVector<SharedColumn> sharedColumns(ado::Connection& cn, const QString& from, const QString& to) {
    const QStringList there = common::columnsOf(cn, to);
    QVector<SharedColumn> out;
    const ado::Recordset model = cn.Execute("select * from " + from + " where 1=0");
    for (const tsql::Column& column : model.columns())
        if (const QString name = QString::fromStdString(column.name);
            there.contains(name, Qt::CaseInsensitive) &&
            !QStringList{"B0110", "A0100", "ID", "Status", "Status2"}.contains(name, Qt::CaseInsensitive))
            out << SharedColumn{name, column.type.isText()};
    return out;
}

// "t" takes what it lacks from "s".
void fill(ado::Connection& cn, const QVector<SharedColumn>& columns, const QString& rows) {
    QStringList values;
    // In text an empty string counts as lacking, in other types just null. So a text '' takes 'x'
    // from s, while a number 0 in t stays 0.
    for (const auto& [name, isText] : columns)
        values << QString(isText ? "%1=isnull(nullif(t.%1,''),s.%1)" : "%1=isnull(t.%1,s.%1)").arg(name);
    if (!values.isEmpty()) cn.Execute("update t set " + values.join(',') + rows);
}

// The date that tells the rows of a set apart.
QString dateOf(ado::Connection& cn, const SetTable& set, const QVector<SharedColumn>& columns) {
    // The first date field that both tables have wins. An empty answer means there is none, and
    // then no rows can be paired by day.
    for (const common::Field& field : common::readFields(cn, set, common::Rights::everything()))
        if (field.isDate() && std::ranges::find(columns, field.name, &SharedColumn::name) != columns.end())
            return field.name;
    return {};
}

// Which of a person's rows there says the same as one that he has here.
class Pairs {
  public:
    Pairs(const QVector<SharedColumn>& columns, const QString& date) : columns_(columns), date_(date) {}

    // Numbers of here and there. Offices count them on by themselves, so equal ones don't mean much.
    QVector<std::pair<int, int>> of(const QVector<ado::Row>& here, QVector<ado::Row> there) const {
        const auto isNumber = [](const ado::Row& one, const ado::Row& other) {
            return one.integer("ID") == other.integer("ID");
        };
        // Three passes, from the surest match to the weakest: same number and content, content
        // alone, same number and day. Say here has 1 = A and 2 = B, there has 1 = B and 2 = C,
        // without dates. The first pass finds nothing, the second pairs here 2 with there 1, and
        // the third finds no equal numbers left. Here 1 stays without a partner.
        QVector<ado::Row> left = here;
        QVector<std::pair<int, int>> out;
        for (const auto& fits : std::initializer_list<std::function<bool(const ado::Row&, const ado::Row&)>>{
                 [&](const ado::Row&a, const ado::Row&b) { return isNumber(a, b) && says(a, b); },
                 [&](const ado::Row&a, const ado::Row&b) { return says(a, b); },
                 [&](const ado::Row&a, const ado::Row&b) { return isNumber(a, b) && isSameDay(a, b); }})
            for (qsizetype i = 0; i < left.size();) {
                const auto found =
                    std::ranges::find_if(there, [&](const ado::Row& each) { return fits(left[i], each); });
                if (found == there.end()) {
                    ++i;
                    continue;
                }
                out << std::pair(int(left[i].integer("ID")), int(found->integer("ID")));
                // Both rows leave the search, so none is paired twice. The index stays, because
                // the next row has moved up to it.
                there.erase(found);
                left.removeAt(i);
            }
        return out;
    }

  private:
    bool isSameDay(const ado::Row& here, const ado::Row& there) const {
        return !date_.isEmpty() && !there.value(date_).isNull() && here.value(date_) == there.value(date_);
    }
    // The one there says nothing else, and more than a day.
    bool says(const ado::Row& here, const ado::Row& there) const {
        bool out = false;
        for (const SharedColumn& column : columns_) {
            const QString value = there.text(column.name);
            if (value.isEmpty()) continue;
            if (value != here.text(column.name)) return false;
            // Empty values there were passed over, so a row with day and post fits one here with
            // the same day, post and a note. A row there with nothing but its day leaves this
            // false, as a day alone proves no match.
            out |= column.name != date_;
        }
        return out;
    }

    // A reference: the vector passed in must outlive this object.
    const QVector<SharedColumn>& columns_;
    const QString date_;
};

void mergeSet(ado::Connection& cn, const SetTable& from, const SetTable& to,
              const common::PersonKeys& persons) {
    const common::WorkTable rows(cn, "Former"), pairs(cn, "Pairs");
    // An empty table with the columns of the target and one more, OwnID, which later holds the
    // number of the paired target row.
    cn.Execute("select *,ID OwnID into " + rows + " from " + to.name() + " where 1=0");
    common::copyRows(cn, from.name(), rows, persons.condition());
    const QVector<SharedColumn> columns = sharedColumns(cn, from.name(), to.name());
    const QString date = dateOf(cn, to, columns);

    // Rows awaiting approval are not offered as partners, so no pair points to one of them.
    const ado::Recordset here = cn.Execute("select * from " + rows + " order by B0110,A0100,ID"),
                         there =
                             cn.Execute("select * from " + to.name() + " where " + persons.condition() +
                                        " and not " + common::awaitsApproval() + " order by B0110,A0100,ID");
    QMap<QString, std::pair<QVector<ado::Row>, QVector<ado::Row>>> all;
    for (const ado::Row row : here) all[row.text("B0110") + "." + row.text("A0100")].first << row;
    for (const ado::Row row : there) all[row.text("B0110") + "." + row.text("A0100")].second << row;
    std::vector<QVariantList> found;
    // The key is cut at its first dot: "01.A.7" gives unit "01" and person "A.7". A dot in the
    // person's code does no harm, one in the unit's code would.
    for (const auto& [person, both] : all.asKeyValueRange())
        for (const auto& [id, own] : Pairs(columns, date).of(both.first, both.second))
            found.push_back({person.section('.', 0, 0), person.section('.', 1), id, own});
    // The primary key holds because a former row is paired once at most.
    cn.Execute("create table " + pairs +
               "(B0110 varchar(20),A0100 varchar(30),ID int,OwnID int,primary key(B0110,A0100,ID))");
    cn.WriteRows("insert into " + pairs + " values(?,?,?,?)", found);
    cn.Execute("update s set OwnID=p.OwnID from " + rows + " s inner join " + pairs +
               " p on p.B0110=s.B0110 and p.A0100=s.A0100 and p.ID=s.ID");
    fill(cn, columns,
         " from " + to.name() + " t inner join " + rows +
             " s on s.B0110=t.B0110 and s.A0100=t.A0100 and s.OwnID=t.ID");
    common::Placement placement(cn, to, date, common::SameDay::Before);
    placement.place(rows);
    placement.add(rows);
}

void mergeMedia(ado::Connection& cn, const SetTable& from, const SetTable& to,
                const common::PersonKeys& persons) {
    const QString isThere = "B0110+A0100 in (select B0110+A0100 from " + to.media() + ")";
    // Whoever has no media row in the target gets his row copied by the server, without its files
    // passing through this program.
    common::copyRows(cn, from.media(), to.media(), persons.condition() + " and not " + isThere);
    // Photos are large.
    for (const ado::Row each : cn.Execute("select B0110,A0100 from " + from.media() + " where " +
                                          persons.condition() + " and " + isThere)) {
        // The files are fetched for one person at a time, so no result holds the pictures of
        // everybody.
        const common::PersonKey key{each.text(0), each.text(1)};
        const ado::Recordset files = cn.Execute(QString("select ") + common::MediaStore::columns + " from " +
                                                    from.media() + " where B0110=? and A0100=?",
                                                {key.unit, key.person});
        common::MediaStore(cn, to.category(), key).take(files.row(), common::MediaStore::Kept);
    }
}

}  // namespace

void mergeRecords(ado::Connection& cn, const QString& from, const QString& to,
                  const common::PersonKeys& persons) {
    const SetTable main("A001", from), target("A001", to);
    const QStringList known = common::tablesOfCategory(cn, to);
    for (const QString& table : common::tablesOfCategory(cn, from)) {
        if (!common::isSetTable(table) || table == main.name()) continue;
        const SetTable set(table.left(4), from), there(table.left(4), to);
        // A set that the target category doesn't have is passed over, and its rows are not carried
        // across.
        if (known.contains(there.name())) mergeSet(cn, set, there, persons);
    }
    // The inner join fills existing rows only; it adds no main row for a person who has none in
    // the target.
    fill(cn, sharedColumns(cn, main.name(), target.name()),
         " from " + target.name() + " t inner join " + main.name() +
             " s on s.B0110=t.B0110 and s.A0100=t.A0100 where t.B0110+t.A0100 in (" + persons.query() + ")");
    mergeMedia(cn, main, target, persons);
}

}  // namespace persons
