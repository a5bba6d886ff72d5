/*
 * Makes the record changes of a grid and remembers what it added. Adding and removing go the same
 * way: open a transaction, ask requireStill about the set, person and right, touch the rows,
 * commit last, so an exception on the way leaves the commit out. Rows added to a sub-set go into
 * added_ with the row that was current before them, a new person into newcomer_; removeEmpty and
 * yieldEmpty work from these two, and removeOne strikes out what it deletes. History goes through
 * eachHistory, so counting and deleting choose rows by the same rule.
 */
#include "grid/RowpadRecords.h"

#include <stdexcept>

#include "common/ApprovalMark.h"
#include "common/CurrentRows.h"
#include "common/Records.h"
#include "common/SavedOrders.h"
#include "common/Tables.h"
#include "common/WorkTable.h"

namespace grid {

using common::PersonKey;

// A name of blanks alone counts as none; any other is quoted as it stands, with its outer blanks.
QString quotedPerson(const QString& name) {
    return name.trimmed().isEmpty() ? "这个没有姓名的人员" : "“" + name + "”";
}

// Reads the row anew. An empty list means that it holds nothing or has gone, so who must tell
// these apart has to look for the row first, as emptyId does.
QStringList valuesOf(const common::Viewer& viewer, const common::SetTable& table, const RowKey& row) {
    const common::CodeBook codes(*viewer.Cn, viewer.rights.DEP_TREE);
    const common::FieldValues texts(codes);
    const ado::Recordset found = common::Records(*viewer.Cn, table).read(row.person, row.id);
    QStringList out;
    if (found.RecordCount() == 0) return out;
    // Fields that are never empty would make a row that nobody has filled in look filled, and
    // removeEmpty would then leave it.
    for (const common::Field& field : common::readFields(*viewer.Cn, table, viewer.rights))
        if (const QString text = texts.text(field, found.row().value(field.name));
            !text.isEmpty() && !common::neverEmpty(field))
            out << field.caption + "：" + text;
    return out;
}

// The first reason found is answered: the grid's own settings, then the main set of units, then
// the right to this set. add looks at the right again but not at AllowRecordEdit or Instead, so
// callers ask here first.
QString RowpadRecords::addRefusal() const {
    if (!settings_.AllowRecordEdit || !shown_.Instead.isEmpty()) return "这里不能增加记录。";
    if (shown_.isUnitSet() && table().isMain()) return "单位、部门和岗位在“机构/岗位设置”中增加。";
    return settings_.rights.T_Priv3.has(shown_.SetID) ? QString() : "您没有增加这个子集记录的权限。";
}

QString RowpadRecords::removeRefusal() const {
    if (!settings_.AllowRecordEdit || !shown_.Instead.isEmpty()) return "这里不能删除记录。";
    if (shown_.isUnitSet() && table().isMain()) return "单位、部门和岗位在“机构/岗位设置”中撤消。";
    return settings_.rights.T_Priv4.has(shown_.SetID) ? QString() : "您没有删除这个子集记录的权限。";
}

// The condition joins unit and person in the same order as joined() does, so both sides compare as
// one string.
QString RowpadRecords::ordersOf(const common::PersonKey& removed) const {
    return common::ordersOfDeleted(shown_.dataCn(), table().category(),
                                   "B0110+A0100=" + common::quoted(removed.joined()));
}

// Unit, department and post of a new person: those of the row that it stands before, else what the host gave.
common::Place RowpadRecords::placeOf(const std::optional<RowKey>& before) const {
    if (!before) return settings_.AddRecordValues;
    const auto valueOf = [&](const char* field) {
        // Not each main set has these columns, and a select of a missing one would fail. addPerson
        // leaves out a code that is empty.
        if (!common::hasColumn(shown_.dataCn(), table().name(), field)) return QString();
        return shown_.dataCn()
            .value("select " + QString(field) + " from " + table().name() + " where B0110=? and A0100=?",
                   {before->person.unit, before->person.person})
            .toString();
    };
    return {before->person.unit, valueOf("E0122"), valueOf("M9021")};
}

RowKey RowpadRecords::addPerson(const common::Place& place, const std::optional<RowKey>& before) {
    if (place.isEmpty()) throw std::runtime_error("请先在机构树上选择新人员所在的单位。");
    ado::Connection& cn = shown_.dataCn();
    common::Records records(cn, table());
    const PersonKey person = records.nextPerson(place.unit);
    ado::Transaction transaction(cn, table().category());
    // No person is named here, since the new one has no row yet.
    shown_.requireStill(table(), {}, &common::Rights::T_Priv3);
    common::Values values;
    for (const auto& [field, code] : {std::pair("E0122", place.department), std::pair("M9021", place.post)})
        if (!code.isEmpty() && common::hasColumn(cn, table().name(), field)) values[field] = code;
    records.addPerson(person, values);
    RowKey made{person, records.currentId(person)};
    // The move gives the row another ID, and the caller must get that one.
    if (before) made.id = moveBefore(made, *before);
    transaction.commit();
    // Read after the move, so that removeEmpty later looks for the row under its final ID.
    newcomer_ = common::rowAt(cn, table(), person, made.id);
    return made;
}

RowKey RowpadRecords::add(const PersonKey& person, const std::optional<RowKey>& before) {
    if (table().isMain()) return addPerson(placeOf(before), before);
    ado::Connection& cn = shown_.dataCn();
    ado::Transaction transaction(cn, table().category());
    shown_.requireStill(table(), {person}, &common::Rights::T_Priv3);
    // The person may have been deleted since the grid was read; without this look his new row
    // would belong to nobody.
    if (!isThere(person))
        throw std::runtime_error(shown_.isUnitSet() ? "请先选择一个单位。" : "请先选择一个人员。");
    common::Records records(cn, table());
    // Must be read before the insertion, since a row that is appended becomes the current one
    // itself.
    const RowKey former = common::rowAt(cn, table(), person, records.currentId(person));
    // An appended row takes over from the current one, which therefore has to pass requireDecided.
    // An inserted one needs its neighbour to be still as it was shown.
    if (before)
        common::requireShown(cn, table(), *before);
    else
        common::requireDecided(cn, table(), former);
    const RowKey made = common::rowAt(
        cn, table(), person, before ? records.insertBefore(person, before->id) : records.add(person));
    transaction.commit();
    // Only after the commit, so that an insertion that failed isn't remembered.
    added_ << Added{made, former};
    return made;
}

// Totals that were typed aren't in its mark.
int RowpadRecords::emptyId(const Added& added) const {
    // A row found under ID 3 answers 3 while it has no values and 0 as soon as it has one; a row
    // that isn't found is not read at all.
    const int id = common::findShown(shown_.dataCn(), table(), added.row);
    return id > 0 && valuesOf(shown_, table(), {added.row.person, id}).isEmpty() ? id : 0;
}

// Their unit may have another code by now.
void RowpadRecords::follow() {
    if (added_.isEmpty() && newcomer_.person.isEmpty()) return;
    const common::Records records(shown_.dataCn(), table());
    // Both keys of an entry belong to the same person, so one lookup serves them.
    for (Added& each : added_) each.row.person = each.former.person = records.present(each.row.person);
    newcomer_.person = records.present(newcomer_.person);
}

// Entries that can't be taken back stay in added_ and are tried again at the next call.
QVector<PersonKey> RowpadRecords::removeEmpty() {
    QVector<PersonKey> out;
    follow();
    // Backwards, so that takeAt shifts only entries already seen, and so that the latest goes
    // first: if 5 and then 6 were appended for one person, 6 goes while its former row 5 still
    // stands, then 5.
    for (qsizetype i = added_.size(); i-- > 0;)
        if (emptyId(added_[i]) > 0 &&
            common::takeBackRow(shown_.dataCn(), table(), added_[i].row, added_[i].former))
            out << added_.takeAt(i).row.person;
    // The grid may show a sub-set by now, but a new person's row stands in the main set. The
    // exchange hands out his key and forgets him in one step.
    if (!newcomer_.person.isEmpty() && common::takeBackRow(shown_.dataCn(), table().main(), newcomer_, {}))
        out << std::exchange(newcomer_, {}).person;
    return out;
}

void RowpadRecords::yieldEmpty() {
    common::Records records(shown_.dataCn(), table());
    for (const Added& each : added_) {
        const int id = emptyId(each), former = common::findShown(shown_.dataCn(), table(), each.former);
        // If another row has become current since, that one stays. Without a former row there is
        // nothing to go back to.
        if (id > 0 && former > 0 && records.currentId(each.row.person) == id)
            records.makeCurrent(each.row.person, former);
    }
}

// Nothing is answered when there is no newcomer, another set is shown, or he has gone or has a
// name. An empty list is different: his name is missing and he holds nothing else either.
std::optional<QStringList> RowpadRecords::heldWithoutName() const {
    if (newcomer_.person.isEmpty() || !table().isMain()) return std::nullopt;
    common::Records records(shown_.dataCn(), table());
    const ado::Recordset his = records.readAll(newcomer_.person);
    if (his.RecordCount() == 0 || !his.text("A0101").trimmed().isEmpty()) return std::nullopt;
    QStringList out = valuesOf(shown_, table(), newcomer_);
    if (records.hasOtherRows(newcomer_.person)) out << "子集中的记录";
    return out;
}

// Looks in the main set even if a sub-set is shown, since a person without rows there exists all
// the same. Units are found by their code alone.
bool RowpadRecords::isThere(const PersonKey& person) const {
    const bool units = shown_.isUnitSet();
    return !person.isEmpty() &&
           shown_.dataCn()
               .value("select top 1 B0110 from " + table().main().name() + " where B0110=?" +
                          (units ? "" : " and A0100=?"),
                      units ? QVariantList{person.unit} : QVariantList{person.unit, person.person})
               .isValid();
}

int RowpadRecords::moveBefore(const RowKey& row, const RowKey& before) {
    // In a sub-set an ID counts within one person, so a place among another's rows means nothing.
    // In the main set the rows are persons, and the keys differ as a rule.
    if (!table().isMain() && row.person != before.person)
        throw std::runtime_error("只能在同一个人员的记录之间移动。");
    ado::Transaction transaction(shown_.dataCn(), table().category());
    // Both rows are looked up, in this order, before the move changes any ID.
    const int to = common::requireShown(shown_.dataCn(), table(), before),
              from = common::requireShown(shown_.dataCn(), table(), row),
              made = common::Records(shown_.dataCn(), table()).moveBefore(row.person, from, to);
    transaction.commit();
    return made;
}

void RowpadRecords::remove(const RowKey& row) {
    ado::Transaction transaction(shown_.dataCn(), table().category());
    shown_.requireStill(table(), {row.person}, &common::Rights::T_Priv4);
    removeOne(row);
    transaction.commit();
}

// Opens no transaction and doesn't ask for the right: remove and removeAll do both before they
// call it.
void RowpadRecords::removeOne(const RowKey& row) {
    common::Records records(shown_.dataCn(), table());
    common::requireShown(shown_.dataCn(), table(), row);
    if (table().isMain()) {
        // A person goes with his rows in the other sets, so the whole category is asked, not this
        // table alone.
        common::requireDecided(shown_.dataCn(), table().category(), row.person);
        records.removePerson(row.person);
    } else {
        common::requireDecided(shown_.dataCn(), table(), row);
        records.remove(row.person, row.id);
    }
    added_.removeIf([&](const Added& each) { return each.row == row; });  // somebody else may get its number
    if (table().isMain() && row.person == newcomer_.person) newcomer_ = {};
}

void RowpadRecords::removeAll(const RowpadRows& rows, const TellDone& progress) {
    ado::Transaction transaction(shown_.dataCn(), table().category());
    QVector<PersonKey> whose;
    // Somebody with several rows in the list is named several times here.
    for (int row = 0; row < rows.count(); ++row) whose << rows.key(row).person;
    shown_.requireStill(table(), whose, &common::Rights::T_Priv4);
    for (int row = 0; row < rows.count(); ++row) {
        // shown() throws if a row has gone meanwhile. As the commit comes after the loop, the rows
        // before it aren't deleted then either.
        removeOne(rows.shown(row));
        progress(row, rows.count());
    }
    transaction.commit();
}

void RowpadRecords::eachHistory(const QString& persons, const History& history,
                                const HistoryWork& work) const {
    if (table().isMain()) throw std::runtime_error("基本情况子集没有历史记录!");
    ado::Connection& cn = shown_.dataCn();
    const QString set = table().name(), key = table().key(), main = table().main().name(),
                  allowed = settings_.rights.clause(table().main());
    // Rows that await approval are neither counted nor given to the work, so they don't shift the
    // places of the others.
    const QString rowsShown = shown_.rowCondition(),
                  scope = " from " + set + " where not " + common::awaitsApproval() +
                          (rowsShown.isEmpty() ? QString() : " and " + rowsShown) + " and ";
    const ado::Turn::Part all(0, 1);
    // The right clause is put on the main set, so that persons outside the user's range drop out
    // before any row is read.
    common::PersonKeys(cn, "select distinct " + key + scope + "(" + persons + ")" +
                               (allowed.isEmpty() ? QString()
                                                  : " and " + key + " in (select " + key + " from " + main +
                                                        " where " + allowed + ")"))
        .inPortions([&](const common::PersonKeys& some) {
            std::vector<QVariantList> chosen;
            int place = 0;
            QString person;
            for (const ado::Row row :
                 cn.Execute("select " + key + " person,ID" + scope + key + " in (" + some.query() +
                            ") order by person,ID" + (history.fromLast ? " desc" : ""))) {
                // Relies on the order by person: the place starts again at 1 with each new one.
                // With IDs 1, 2, 3, fromLast and a count of 2, the places 1, 2, 3 fall to 3, 2, 1;
                // onlyOne chooses 2, otherwise 3 and 2 are chosen.
                place = row.text(0) == person ? place + 1 : 1;
                person = row.text(0);
                if (history.onlyOne ? place == history.count : place <= history.count)
                    chosen.push_back({person + ":" + row.text(1)});
            }
            work(some, chosen);
        });
}

std::pair<int, int> RowpadRecords::countHistory(const QString& persons, const History& history) const {
    int concerned = 0, all = 0;
    QString last;
    eachHistory(persons, history, [&](const common::PersonKeys&, const std::vector<QVariantList>& rows) {
        all += int(rows.size());
        // A person's rows follow each other, so a change of the part before the colon is a new
        // person: "a:1", "a:2", "b:1" make two persons and three rows.
        for (const QVariantList& row : rows)
            if (const QString person = row[0].toString().section(':', 0, 0); person != last)
                ++concerned, last = person;
    });
    return {concerned, all};
}

void RowpadRecords::removeHistory(const QString& persons, const History& history) {
    ado::Connection& cn = shown_.dataCn();
    const QString set = table().name(), key = table().key();
    // Spans all portions, so an error in a later one also leaves the earlier ones uncommitted.
    ado::Transaction transaction(cn, table().category());
    eachHistory(persons, history,
                [&](const common::PersonKeys& some, const std::vector<QVariantList>& chosen) {
                    const common::WorkTable rows(cn, "Rows");
                    cn.Execute("create table " + rows + "(RowKey varchar(70))");
                    cn.WriteRows("insert into " + rows + " values(?)", chosen);
                    // The left side must be built exactly like the "person:ID" of eachHistory, or
                    // nothing matches.
                    cn.Execute("delete from " + set + " where " + key +
                               "+':'+cast(ID as varchar(12)) in (select RowKey from " + rows + ") and " +
                               key + " in (" + some.query() + ")");
                    // The current row may be among the deleted ones, above all when counting from
                    // the last.
                    common::repairCurrentRows(cn, set, some.query());
                });
    transaction.commit();
}

}  // namespace grid
