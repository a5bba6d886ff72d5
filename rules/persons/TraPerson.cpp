#include "persons/TraPerson.h"

#include <QHash>
#include <QRegularExpression>
#include <optional>

#include "common/Categories.h"
#include "common/ChangeRecorder.h"
#include "common/KeptRows.h"
#include "common/Refuse.h"
#include "common/SetRights.h"
#include "common/Tables.h"
#include "files/Log.h"

namespace persons {

using common::PersonKey;
using common::refuse;
using common::SetTable;

namespace {

constexpr auto ofPerson = " where B0110=? and A0100=?";

// The tables of a category that can hold a person; one question tells which of them do.
class Holdings {
  public:
    Holdings(ado::Connection& cn, const QStringList& tables) : cn_(cn), tables_(tables) {
        QStringList parts;
        for (qsizetype i = 0; i < tables.size(); ++i)
            parts << QString("select %1 where exists(select * from %2%3)").arg(i).arg(tables[i], ofPerson);
        query_ = parts.join(" union all ");
    }
    std::vector<qsizetype> of(const PersonKey& key) const {
        QVariantList values;
        for (qsizetype i = 0; i < tables_.size(); ++i) values << key.unit << key.person;
        std::vector<qsizetype> out;
        for (const ado::Row row : cn_.Execute(query_, values)) out.push_back(row.integer(0));
        return out;
    }

  private:
    ado::Connection& cn_;
    const QStringList tables_;
    QString query_;
};

// A missing right names the set as officers know it.
QString reason(ado::Connection& cn, const ado::Error& error) {
    static const QRegularExpression table("[AB]\\d{3}(?=[AC]\\d{3})");
    const auto set = table.match(error.text());
    if (error.number() != tsql::PermissionDenied || !set.hasMatch()) return error.text();
    return "您没有对指标集 " + common::setName(cn, set.captured()) + " 的操作权限！请重新设置操作权限！";
}

// The step moves a person in a transaction of his own. Its failure is an answer.
Moved attempt(ado::Connection& cn, const SetTable& main, const PersonKey& person,
              const std::function<void(const ado::Row& now)>& step, bool* denied = nullptr) {
    Moved out{person, {}, {}};
    try {
        ado::Transaction transaction(cn);
        const ado::Recordset now =
            cn.Execute("select * from " + main.name() + ofPerson, {person.unit, person.person});
        if (now.RecordCount() == 0) refuse("已被其他用户调动或删除，请刷新！");
        out.name = now.text("A0101");
        step(now.row());
        transaction.commit();
    } catch (const ado::Error& error) {
        out.refusal = reason(cn, error);
        if (denied) *denied = error.number() == tsql::PermissionDenied;
    } catch (const std::runtime_error& error) {
        out.refusal = QString::fromUtf8(error.what());
    }
    if (!out.refusal.isEmpty()) files::log("Transfer of " + person.joined() + ": " + out.refusal);
    return out;
}

}  // namespace

QVector<Moved> TraPerson::Transfer(const QVector<Move>& moves) {
    const common::SetRights rights(cn_);
    const SetTable main("A001", typeId_);
    QStringList tables = common::tablesOfCategory(cn_, typeId_);
    tables.removeAll(main.name());
    const Holdings holdings(cn_, tables);
    common::ChangeRecorder recorder(cn_);
    const QStringList linked = recorder.linkedFields(main), columns = common::columnsOf(cn_, main.name());

    const auto move = [&](const Move& move, const ado::Row& now) {
        const auto& [person, unit, department, post] = move;
        for (const QString& code : {unit, department, post})
            if (!code.isEmpty() &&
                !cn_.value("select code from sr_department where code=?", {code}).isValid())
                refuse("目的机构已被其他用户撤消，请刷新！");
        const bool leaves = unit.compare(person.unit, Qt::CaseInsensitive) != 0;
        if (leaves &&
            cn_.value("select A0100 from " + main.name() + ofPerson, {unit, person.person}).isValid())
            refuse("目的单位中已有相同编码的人员！");

        // The department tells more than the unit: one of them is noted.
        const auto note = [&](const QString& field, const QString& target) {
            if (!linked.contains(field) || !columns.contains(field) ||
                now.isNull(field.toUtf8().constData()) || now.text(field).trimmed() == target)
                return false;
            recorder.RecordChange(person, main, field, common::ChangeRecorder::NewRecordOrMove);
            return true;
        };
        if (!note("E0122", department)) note("B0110", unit);
        note("M9021", post);

        QString assignments = "B0110=?";
        QVariantList values{unit};
        if (columns.contains("E0122")) {
            assignments += ",E0122=?";
            values << (department.isEmpty() ? QVariant() : department);
        }
        if (columns.contains("M9021")) {
            assignments += ",M9021=?";
            values << post;
        }
        cn_.Execute("update " + main.name() + " set " + assignments + ofPerson,
                    values << person.unit << person.person);
        if (!leaves) return;
        for (const qsizetype i : holdings.of(person))
            cn_.Execute("update " + tables[i] + " set B0110=?" + ofPerson,
                        {unit, person.unit, person.person});
    };
    QVector<Moved> out;
    for (const Move& each : moves) {
        out << attempt(cn_, main, each.person, [&](const ado::Row& now) { move(each, now); });
        progress(int(out.size()));
    }
    return out;
}

QVector<Moved> TraPerson::TransferTo(const QString& category, const QVector<PersonKey>& persons,
                                     Former former) {
    const common::SetRights rights(cn_);
    const SetTable main("A001", typeId_), target("A001", category);
    const QStringList known = common::tablesOfCategory(cn_, category);
    QStringList tables, copies, buffers;
    for (const QString& table : common::tablesOfCategory(cn_, typeId_)) {
        if (table.startsWith("GZ_")) {
            buffers << table;
            continue;
        }
        const QString other = table.chopped(typeId_.size()) + category;
        tables << table;
        copies << (known.contains(other) ? common::copyStatement(cn_, table, other, QString(ofPerson).mid(7))
                                         : QString());
    }
    const Holdings holdings(cn_, tables), orders(cn_, buffers);
    common::KeptRows kept(cn_, typeId_, category);
    // Whoever is there under another unit is the same person: codes of persons are given out once.
    QSet<QString> there;
    for (const ado::Row row : cn_.Execute("select A0100 from " + target.name())) there << row.text(0);

    const auto move = [&](const PersonKey& person) {
        if (there.contains(person.person)) refuse("在当前目地人员类别中已存在！此人不再转换为当前目地类别！");
        if (!orders.of(person).empty()) refuse("工资业务尚未入库或放弃，或者已经上报、尚未批复！");
        const QVariantList key{person.unit, person.person};
        if (former == Delete) kept.keep(person);
        for (const qsizetype i : holdings.of(person)) {
            if (!copies[i].isEmpty()) cn_.Execute(copies[i], key);
            if (former == Delete) cn_.Execute("delete from " + tables[i] + ofPerson, key);
        }
        kept.giveBack(person);
    };
    QVector<Moved> out;
    bool denied = false;
    for (const PersonKey& person : persons) {
        out << attempt(
            cn_, main, person, [&](const ado::Row&) { move(person); }, &denied);
        progress(int(out.size()));
        if (denied) break;
    }
    // Without a right the others needn't try.
    while (out.size() < persons.size()) out << Moved{persons[out.size()], {}, out.last().refusal};
    return out;
}

}  // namespace persons
