/*
 * Moves persons between places of one category or into another category, and reports for each of
 * them whether he went. Transfer and TransferTo prepare what holds for everybody and hand a step
 * over a range of indices to inPortions. That cuts the list into portions, and Attempt runs the
 * step in a transaction and halves a range that fails. The list of Moved is shared by all of them:
 * the steps and Attempt write refusals there by index, so its order must stay that of the moves.
 */
#include "persons/TraPerson.h"

#include <QHash>
#include <QRegularExpression>
#include <QSet>

#include "ado/Turn.h"
#include "common/Categories.h"
#include "common/ChangeRecorder.h"
#include "common/KeptRows.h"
#include "common/SetRights.h"
#include "common/Tables.h"
#include "files/Log.h"
#include "persons/FormerUnits.h"
#include "persons/RetiredPersons.h"
#include "persons/clsSalaryRecordToDb.h"

namespace persons {

using common::PersonKey;
using common::PersonKeys;
using common::SetTable;

namespace {

// The tables of a category that can hold persons; one question tells which of them do.
std::vector<qsizetype> holding(ado::Connection& cn, const QStringList& tables, const PersonKeys& persons) {
    QStringList parts;
    for (qsizetype i = 0; i < tables.size(); ++i)
        parts << QString("select %1 where exists(select * from %2 where %3)")
                     .arg(QString::number(i), tables[i], persons.condition());
    std::vector<qsizetype> out;
    for (const ado::Row row : cn.Execute(parts.join(" union all "))) out.push_back(row.integer(0));
    return out;
}

// A missing right names the set as officers know it.
QString reason(ado::Connection& cn, const ado::Error& error) {
    // Takes the set from a table name in the error text, as A058 from A058A001. The lookahead
    // leaves the category out.
    static const QRegularExpression table("[AB]\\d{3}(?=[AC]\\d{3})");
    const auto set = table.match(error.text());
    if (error.number() != tsql::PermissionDenied || !set.hasMatch()) return error.text();
    return "您没有对指标集 " + common::setName(cn, set.captured()) + " 的操作权限！请重新设置操作权限！";
}

// Several persons in one transaction. Where it fails they try in halves, down to the one who can't go.
class Attempt {
  public:
    using Step = std::function<void(qsizetype first, qsizetype last)>;
    Attempt(ado::Connection& cn, QVector<Moved>& all, Step step, bool endsWithoutRight)
        : cn_(cn), all_(all), step_(std::move(step)), endsWithoutRight_(endsWithoutRight) {}

    // The range must hold at least one person. If of 8 only index 5 fails, then 0-7 fails, 0-3
    // goes, 4-7 and 4-5 fail, 4 goes, 5 is refused, and 6-7 goes. A step may thus run several
    // times for the same person and must not rely on what an earlier failed try left behind.
    void operator()(qsizetype first, qsizetype last) {
        // Also wipes the refusals that a failed try of a larger range wrote: they are found again
        // if they still hold.
        for (qsizetype i = first; i < last; ++i) all_[i].refusal = missingRight_;
        if (!missingRight_.isEmpty()) return;
        QString refusal;
        try {
            // Within the try block, so that a failed transaction has ended before the error is
            // worded and the halves begin their own.
            ado::Transaction transaction(cn_);
            step_(first, last);
            transaction.commit();
            return;
        } catch (const ado::Error& error) {
            // A stop by the user is no refusal of a person: it must leave all the nested tries.
            if (error.number() == tsql::Stopped) throw;
            refusal = reason(cn_, error);
            // Only the failure of a single person is taken as final for the others.
            if (last - first == 1 && endsWithoutRight_ && error.number() == tsql::PermissionDenied)
                missingRight_ = refusal;
        } catch (const NotFiled&) {
            throw;
        } catch (const std::runtime_error& error) {
            refusal = QString::fromUtf8(error.what());
        }
        if (last - first == 1) {
            all_[first].refusal = refusal;
            return;
        }
        const qsizetype middle = (first + last) / 2;
        (*this)(first, middle);
        (*this)(middle, last);
    }

  private:
    ado::Connection& cn_;
    QVector<Moved>& all_;
    const Step step_;
    const bool endsWithoutRight_;
    QString missingRight_;  // the others needn't try
};

constexpr auto gone = "已被其他用户调动或删除，请刷新！";

// Makes the table of those from "first" up to "last" and their places, by their numbers. Who can't go there
// is told so.
void listMoves(ado::Connection& cn, const QString& going, const QVector<Move>& moves, qsizetype first,
               qsizetype last, const SetTable& main, QVector<Moved>& out) {
    cn.Execute("create table " + going +
               "(Number int,B0110 varchar(50),A0100 varchar(50),DesB0110 varchar(50),"
               "DesE0122 varchar(50),DesM9021 varchar(50))");
    // Number is the index in the list of moves, by which later queries find their way back to the
    // result. A refused move is inserted all the same; the caller deletes it from the table.
    std::vector<QVariantList> rows;
    // Each code is looked up once for a range. The empty code counts as existing, since department
    // and post may be left open.
    QHash<QString, bool> exists{{"", true}};
    for (qsizetype i = first; i < last; ++i) {
        const auto& [person, unit, department, post] = moves[i];
        for (const QString& code : {unit, department, post}) {
            if (!exists.contains(code))
                exists[code] = cn.value("select code from sr_department where code=?", {code}).isValid();
            if (!exists[code]) out[i].refusal = "目的机构已被其他用户撤消，请刷新！";
        }
        rows.push_back({int(i), person.unit, person.person, unit, department, post});
    }
    cn.WriteRows("insert into " + going + " values(?,?,?,?,?,?)", rows);
    // Only a change of unit can meet another person with the same code; within the unit the row
    // found would be his own.
    for (const ado::Row row :
         cn.Execute("select g.Number from " + main.name() + " t inner join " + going +
                    " g on t.B0110=g.DesB0110 and t.A0100=g.A0100 where g.DesB0110<>g.B0110"))
        out[row.integer(0)].refusal = "目的单位中已有相同编码的人员！";
}

}  // namespace

void TraPerson::inPortions(QVector<Moved>& all, const Step& step, MissingRight missing) {
    constexpr qsizetype most = 1000;
    Attempt attempt(cn_, all, step, missing == ConcernsAll);
    for (qsizetype begun = 0, end = 0; begun < all.size(); begun = end) {
        // A code that comes again begins a new portion, so the later move sees what the earlier
        // one did: a, b, a, c gives the portions a, b and a, c. Only the code is compared, because
        // the unit changes with a move. The first person is always taken, so no portion is empty.
        QSet<QString> codes;  // who comes twice is moved twice
        while (end < all.size() && end - begun < most && !codes.contains(all[end].person.person))
            codes << all[end++].person.person;
        const ado::Turn::Part portion(double(begun) / double(all.size()), double(end) / double(all.size()));
        attempt(begun, end);
    }
    for (const Moved& each : all)
        if (!each.refusal.isEmpty()) files::log("Transfer of " + each.person.joined() + ": " + each.refusal);
}

QVector<Moved> TraPerson::Transfer(const QVector<Move>& moves) {
    const common::SetRights rights(cn_);
    const SetTable main("A001", typeId_);
    QStringList tables = common::tablesOfCategory(cn_, typeId_);
    // The main table gets its own update below, with department and post, and also for those who
    // stay in their unit.
    tables.removeAll(main.name());
    common::ChangeRecorder recorder(cn_);
    const QStringList linked = recorder.linkedFields(main), columns = common::columnsOf(cn_, main.name());
    QVector<Moved> out;
    for (const Move& move : moves) out << Moved{move.person, {}, {}};

    // The department tells more than the unit: one of them is noted.
    const auto noteChanges = [&](const Move& move, const ado::Row& now) {
        // Tells whether a change was recorded. An unlinked or missing field, a null and an
        // unchanged value record nothing.
        const auto note = [&](const QString& field, const QString& target) {
            if (!linked.contains(field) || !columns.contains(field) ||
                now.isNull(field.toUtf8().constData()) || now.text(field).trimmed() == target)
                return false;
            recorder.RecordChange(move.person, main, field, common::ChangeRecorder::NewRecordOrMove);
            return true;
        };
        // The unit is noted only if the department wasn't; the post is noted independently of
        // both.
        if (!note("E0122", move.DesE0122)) note("B0110", move.DesB0110);
        note("M9021", move.DesM9021);
    };

    QString assignments = "B0110=g.DesB0110";
    // A missing department is written as null, a missing post as the empty text. Categories
    // without these columns leave them out.
    if (columns.contains("E0122"))
        assignments += ",E0122=case when g.DesE0122='' then null else g.DesE0122 end";
    if (columns.contains("M9021")) assignments += ",M9021=g.DesM9021";

    // Checks come first, then the settling, then the writing. The work table holds old and new
    // places side by side, so each table can still be joined by the old unit after others have
    // been updated.
    const auto step = [&](qsizetype first, qsizetype last) {
        const common::WorkTable going(cn_, "Going");
        const QString joined = " t inner join " + going + " g on t.B0110=g.B0110 and t.A0100=g.A0100";
        listMoves(cn_, going, moves, first, last, main, out);
        // Read before the update: the rows serve once to see who is still there and once more for
        // the old values that noteChanges compares.
        const ado::Recordset now = cn_.Execute("select g.Number,t.* from " + main.name() + joined);
        QSet<qsizetype> present;
        for (const ado::Row row : now) {
            out[row.integer(0)].name = row.text("A0101");
            present << row.integer(0);
        }
        std::vector<QVariantList> staying;
        for (qsizetype i = first; i < last; ++i) {
            if (!present.contains(i)) out[i].refusal = gone;
            if (!out[i].refusal.isEmpty()) staying.push_back({int(i)});
        }
        // From here on the table holds only those who really go, and the statements below need no
        // further check.
        if (!staying.empty()) cn_.WriteRows("delete from " + going + " where Number=?", staying);
        if (qsizetype(staying.size()) == last - first) return;

        if (settle_) settle_(PersonKeys(cn_, "select B0110+A0100 from " + going));
        for (const ado::Row row : now)
            if (out[row.integer(0)].refusal.isEmpty()) noteChanges(moves[row.integer(0)], row);
        // Whoever only changes department or post is done with the main row, as the other tables
        // carry just the unit.
        const PersonKeys leaving(cn_, "select B0110+A0100 from " + going + " where DesB0110<>B0110");
        cn_.Execute("update t set " + assignments + " from " + main.name() + joined);
        if (leaving.isEmpty()) return;
        noteFormerUnits(cn_, "select A0100,B0110 from " + going + " where DesB0110<>B0110");
        for (const qsizetype i : holding(cn_, tables, leaving))
            cn_.Execute("update t set B0110=g.DesB0110 from " + tables[i] + joined +
                        " where g.DesB0110<>g.B0110");
    };
    inPortions(out, step, ConcernsOne);
    return out;
}

QVector<Moved> TraPerson::TransferTo(const QString& category, const QVector<PersonKey>& persons,
                                     Former former) {
    const common::SetRights rights(cn_);
    const SetTable main("A001", typeId_), target("A001", category);
    const QStringList known = common::tablesOfCategory(cn_, category);
    QStringList tables, copies, buffers;
    for (const QString& table : common::tablesOfCategory(cn_, typeId_)) {
        // Rows of open businesses aren't copied. These tables serve only to find who must be
        // refused.
        if (table.startsWith("GZ_")) {
            buffers << table;
            continue;
        }
        // Puts the other category in place of this one at the end, as A058A001 becomes A058A002.
        // The lists tables and copies run in parallel; an empty copy means that the target lacks
        // the table.
        const QString other = table.chopped(typeId_.size()) + category;
        tables << table;
        copies << (known.contains(other) ? common::copyStatement(cn_, table, other) : QString());
    }
    common::KeptRows kept(cn_, typeId_, category);
    // Whoever is there under another unit is the same person: codes of persons are given out once.
    QSet<QString> there;
    for (const ado::Row row : cn_.Execute("select A0100 from " + target.name())) there << row.text(0);
    QVector<Moved> out;
    for (const PersonKey& person : persons) out << Moved{person, {}, {}};

    // Refuses whom it must, settles the rest, and only then looks for open businesses. The order
    // matters: whoever is settled should have no buffer rows left and may go.
    const auto step = [&](qsizetype first, qsizetype last) {
        const PersonKeys asked(cn_, persons.mid(first, last - first));
        const auto joined = [&](const QString& table) {
            return " from " + asked.table() + " k inner join " + table + " t on t.B0110+t.A0100=k.B0110A0100";
        };
        QHash<QString, QString> names;
        for (const ado::Row row : cn_.Execute("select k.B0110A0100,t.A0101" + joined(main.name())))
            names[row.text(0)] = row.text(1);
        QVector<PersonKey> free;
        for (qsizetype i = first; i < last; ++i) {
            const QString key = persons[i].joined();
            out[i].name = names.value(key);
            if (!names.contains(key))
                out[i].refusal = gone;
            else if (there.contains(persons[i].person))
                out[i].refusal = "在当前目地人员类别中已存在！此人不再转换为当前目地类别！";
            else
                free << persons[i];
        }
        if (settle_ && !free.isEmpty()) settle_(PersonKeys(cn_, free));
        // The first query finds nobody, but keeps the statement valid for a category without
        // buffers.
        QStringList waiting{"select B0110A0100 from " + asked.table() + " where 1=0"};
        for (const QString& buffer : buffers) waiting << "select k.B0110A0100" + joined(buffer);
        QSet<QString> ordered;
        for (const ado::Row row : cn_.Execute(waiting.join(" union "))) ordered << row.text(0);
        QVector<PersonKey> rest;
        for (qsizetype i = first; i < last; ++i) {
            if (!out[i].refusal.isEmpty()) continue;
            if (ordered.contains(persons[i].joined()))
                out[i].refusal = "工资业务尚未入库或放弃，或者已经上报、尚未批复！";
            else
                rest << persons[i];
        }
        if (rest.isEmpty()) return;
        const PersonKeys going(cn_, rest);
        const QString theirs = " where " + going.condition();
        // Must come before the deletion, which takes away what the target has no room for. With
        // Retain the former rows stay, so nothing needs keeping.
        if (former == Delete) kept.keep(going);
        // Each table is copied before its rows are deleted. One without a counterpart is only
        // emptied, and with Retain it isn't touched.
        for (const qsizetype i : holding(cn_, tables, going)) {
            if (!copies[i].isEmpty()) cn_.Execute(copies[i] + theirs);
            if (former == Delete) cn_.Execute("delete from " + tables[i] + theirs);
        }
        kept.giveBack(going);
        // Looks for the last real wage in the target's wage table, so the copies must already be
        // there.
        if (typeId_ == retiredCategory) restoreWages(cn_, category, going);
    };
    // A right missing for one person is taken as missing for all who follow: they get the same
    // refusal without a try. Transfer, in contrast, lets each of them try.
    inPortions(out, step, ConcernsAll);
    return out;
}

}  // namespace persons
