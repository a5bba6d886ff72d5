/*
 * Decides whether a card may be saved, writes it and takes a save back. A caller asks refusal
 * first and then save or saveRow, which check the rights again just before they write. What comes
 * back is an act that takeBack uses to undo the save. The settings are shared by reference:
 * refusal sets the two reform flags in them, and saving a new person sets his keys, although some
 * of these methods are const.
 */
#include "cards/CardStore.h"

#include <map>

#include "common/ChangeRecorder.h"
#include "files/Log.h"

namespace cards {

using common::Records;

std::optional<Refusal> CardStore::refusal(CardRecord& record, bool isDraft) const {
    if (auto wrong = record.recheck()) return wrong;
    const int start = record.find("A0141");
    // Without a date both flags become false, since an invalid QDate sorts before valid ones.
    // 2006-03-15 sets only EnteredAfter2005, 2006-07-01 only EnteredAfter2006. This has to come
    // before missing, which reads both.
    const QDate date = start < 0 ? QDate() : record[start].value.toDate();
    settings_.EnteredAfter2006 = date >= QDate(2006, 7, 1);
    settings_.EnteredAfter2005 = date >= QDate(2005, 7, 1) && !settings_.EnteredAfter2006;
    if (auto empty = isDraft ? std::nullopt : missing(record)) return empty;
    const bool isNewPerson = settings_.InputType == Adding && settings_.isMainSet();
    const int unit = record.find("B0110");
    if (isNewPerson && !record[unit].value.isValid())
        return Refusal{"必须输入单位", "信息录入", desktop::Icon::Critical, unit};
    const common::Granted places = settings_.rights.units();
    // The right to either the unit or the department is enough; a field that isn't on the card
    // counts as not granted.
    const auto isGranted = [&](const char* field) {
        const int entry = record.find(field);
        return entry >= 0 && places.has(record[entry].value.toString());
    };
    if (isNewPerson && !isGranted("B0110") && !isGranted("E0122"))
        return Refusal{"没有部门或岗位的权限！", "信息提示", desktop::Icon::Information, unit};
    const int name = record.find("A0101");
    if (isNewPerson && name >= 0 && record[name].value.toString().trimmed().isEmpty())
        return Refusal{"必须输入姓名", "信息录入", desktop::Icon::Critical, name};
    return std::nullopt;
}

std::optional<Refusal> CardStore::missing(const CardRecord& record) const {
    // An empty list switches off the whole check, that of C0125 included.
    if (settings_.ForbidFieldsEmpty.trimmed().isEmpty() || !settings_.isMainSet()) return std::nullopt;
    const int kind = record.find("C0125");
    if (kind < 0 || !record[kind].value.isValid())
        return Refusal{"人员类别不能为空值！", "信息提示", desktop::Icon::Information, kind};
    // Who began to work after a reform doesn't need the fields that it asks for, only a name.
    const bool isLater = settings_.EnteredAfter2006 || settings_.EnteredAfter2005;
    // With a flag set, an empty required A0107 passes, but an empty required A0101 is still
    // refused.
    for (int i = 0; i < record.count(); ++i)
        if (record[i].isRequired && !record[i].value.isValid() && (!isLater || i == record.find("A0101")))
            return Refusal{record[i].field.caption + "指标项不能为空值！", "信息提示",
                           desktop::Icon::Information, i};
    return std::nullopt;
}

std::optional<Refusal> CardStore::Check(const CardRecord& record, const common::FieldValues& texts) {
    for (int i = 0; i < record.count(); ++i) {
        const common::Field& field = record[i].field;
        // The value is turned into text and checked like an entry, so values that came from the
        // database are tested too.
        const QString stored = texts.text(field, record[i].value, false);
        const QString reason = texts.checked(field, stored).refusal;
        if (!reason.isEmpty()) return Refusal{reason, "数据检测", desktop::Icon::Warning, i};
    }
    return std::nullopt;
}

void CardStore::see(CardRecord& record) const {
    if (settings_.isAlone) return;
    // Each set is read once, however many entries share it. The set alone is the key, so its rows
    // on one card must belong to the same person.
    std::map<QString, ado::Recordset> sets;
    for (const CardEntry& entry : record.entries()) {
        common::RowKey row = record.row(entry.row);
        if (row.id == 0 || entry.field.set.isEmpty() || table(entry.field.set).isMain()) continue;
        const common::SetTable set = table(entry.field.set);
        const auto [his, isNew] = sets.try_emplace(set.set());
        if (isNew) his->second = Records(*settings_.Cn, set).readAll(row.person);
        // When the ID is no longer there, the row keeps the mark that it had.
        for (int i = 0; i < his->second.RecordCount(); ++i)
            if (his->second.at(i).integer("ID") == row.id) row.mark = common::markOf(set, his->second, i);
        record.setRow(entry.row, row);
    }
}

CardAct CardStore::save(const CardRecord& record) {
    if (settings_.InputType == Batch) {
        settings_.requireStill(settings_.table(), {}, &common::Rights::T_Priv3);
        // The act of a batch is empty and mustn't go to takeBack, which needs a change or an added
        // row.
        if (addForAll(record) == 0) throw std::runtime_error("没有选中任何人，没有增加记录。");
        return {};
    }
    // Only row 0 is written here; a card with several rows calls saveRow for each.
    if (settings_.InputType != Adding || !settings_.isMainSet()) return saveRow(record, 0);
    const CardAct act = addPerson(record);
    settings_.B0110 = act.added->person.unit;
    settings_.A0100 = act.added->person.person;
    return act;
}

CardAct CardStore::saveRow(const CardRecord& record, int row) {
    CardAct act;
    // The row must have at least one change, since the set is taken from changes[0]. The entries
    // of one row must therefore share a set.
    const QVector<common::Change> changes = record.changes(row);
    const bool isNew = record.row(row).id == 0;
    settings_.requireStill(table(changes[0].field.set), {record.row(row).person},
                           isNew ? &common::Rights::T_Priv3 : &common::Rights::T_Priv2);
    if (isNew) {
        // A new row gets all its filled values, not only the changed ones.
        act = addRow(changes[0].field.set, record.row(row).person, record.filled(row));
    } else {
        act.changes = common::writeChanges(*settings_.Cn, settings_.TypeID, changes);
    }
    // addRow has committed by now, so the recorder works on a row that is already stored.
    report(act);
    return act;
}

CardAct CardStore::addPerson(const CardRecord& record) {
    const QString set = settings_.SetID;
    settings_.requireStill(table(set), {}, &common::Rights::T_Priv3);
    Records records(*settings_.Cn, table(set));
    // The unit is passed on its own because filled leaves out entries without a set.
    const common::PersonKey person =
        records.addPerson(record[record.find("B0110")].value.toString(), record.filled(), settings_.NumberCn);
    const CardAct act{.added = common::rowAt(*settings_.Cn, table(set), person, records.currentId(person)),
                      .set = set};
    report(act);
    return act;
}

CardAct CardStore::addRow(const QString& set, const common::PersonKey& whose, const common::Values& values) {
    ado::Transaction transaction(*settings_.Cn, settings_.TypeID);
    // From here on the key that present returns counts, not the one the card was opened with.
    const common::PersonKey person = Records(*settings_.Cn, table(set)).present(whose);
    // No current row in the main set means that the person is gone, and nothing is added.
    if (Records(*settings_.Cn, table(set).main()).currentId(person) == 0)
        throw common::Outdated(settings_.isForUnits() ? "这个单位已被删除。" : "这个人员已被删除或调走。");
    Records records(*settings_.Cn, table(set));
    // Read before the add, which makes the new row the last one; takeBack needs the row that was
    // current until then.
    const common::RowKey former = common::rowAt(*settings_.Cn, table(set), person, records.currentId(person));
    common::requireDecided(*settings_.Cn, table(set), former);
    const CardAct act{.added = common::rowAt(*settings_.Cn, table(set), person, records.add(person, values)),
                      .set = set,
                      .former = former};
    transaction.commit();
    return act;
}

int CardStore::addForAll(const CardRecord& record) {
    const common::SetTable table = settings_.table(), main = table.main();
    const QString wanted = settings_.BakAddWhere.trimmed(), allowed = settings_.rights.clause(main),
                  key = main.key(main.name());
    QStringList conditions;
    // An empty key query must select nobody, for without a condition the statement would take
    // everybody. "UN" adds no condition, so only the rights limit it. With "UN" and no clause from
    // the rights, the where is left out.
    if (wanted.isEmpty()) conditions << "1=0";
    if (!wanted.isEmpty() && wanted.compare("UN", Qt::CaseInsensitive) != 0)
        conditions << key + " in (" + wanted + ")";
    if (!allowed.isEmpty()) conditions << allowed;
    return Records(*settings_.Cn, table)
        .addForAll("select " + key + " from " + main.name() +
                       (conditions.isEmpty() ? QString() : " where " + conditions.join(" and ")),
                   record.filled());
}

void CardStore::takeBack(const CardAct& act) {
    ado::Connection& cn = *settings_.Cn;
    // Without an added row the act was an edit, which is undone by writing the reversed changes
    // like any others.
    if (!act.added) {
        const QVector<common::Change> changes = common::reversed(act.changes);
        settings_.requireStill(table(changes[0].field.set), {changes[0].row.person});
        common::writeChanges(cn, settings_.TypeID, changes);
        return report({.changes = changes});
    }
    const common::SetTable set = table(act.set);
    // A new person can be taken back only as long as no other set has rows of his.
    if (set.isMain() && Records(cn, set).hasOtherRows(act.added->person))
        throw common::Outdated("这个人员已有其他子集的记录，不能撤消增加。");
    // The former row goes along because adding the new one had superseded it.
    if (!common::takeBackRow(cn, set, *act.added, act.former))
        throw common::Outdated("这条记录已被其他人修改，不能撤消增加。");
}

void CardStore::report(const CardAct& act) const {
    if (!settings_.IsContractField) return;
    common::ChangeRecorder recorder(*settings_.Cn);
    recorder.RecordChanges(settings_.TypeID, act.changes);
    if (!act.added) return;
    files::tolerate("Linked fields", [&] {
        // One entry under the first linked field stands for the whole new row; a set without
        // linked fields records nothing.
        const QStringList linked = recorder.linkedFields(table(act.set));
        if (!linked.isEmpty())
            recorder.RecordChange(act.added->person, table(act.set), linked[0],
                                  common::ChangeRecorder::NewRecordOrMove);
    });
}

}  // namespace cards
