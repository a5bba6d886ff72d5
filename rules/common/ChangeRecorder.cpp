/*
 * Puts a row into sr_tkp_change for each changed field that is linked. RecordChanges asks
 * linkedFields about the set of each change and passes the hits on to RecordChange, with a mode
 * that depends on whether the set is the main one.
 */
#include "common/ChangeRecorder.h"

#include "files/Log.h"

namespace common {

// In capitals, because RecordChanges compares them with field names case by case.
QStringList ChangeRecorder::linkedFields(const SetTable& table) const {
    QStringList out;
    for (
        const ado::Row row : cn_.Execute(
            "select relationfield from sr_tkp_relation where relationsetid=? and typeid=? order by relationfield",
            {table.set(), table.category()}))
        out << row.text(0).trimmed().toUpper();
    return out;
}

void ChangeRecorder::RecordChange(const PersonKey& person, const SetTable& table, const QString& field,
                                  Mode mode) {
    cn_.Execute(
        "insert into sr_tkp_change(B0110,A0100,typeid,setid,fieldname,mode,username,changed) "
        "values(?,?,?,?,?,?,?,?)",
        {person.unit, person.person, table.category(), table.set(), field, int(mode), cn_.login().user,
         ado::serverTime()});
}

void ChangeRecorder::RecordChanges(const QString& category, const QVector<Change>& changes) {
    // The whole loop stands in one guard: after a failure the remaining changes aren't noted
    // either.
    files::tolerate("Linked fields", [&] {
        for (const Change& change : changes) {
            const SetTable table(change.field.set, category);
            if (linkedFields(table).contains(change.field.name))
                RecordChange(change.row.person, table, change.field.name,
                             table.isMain() ? NewRecordOrMove : RowEdited);
        }
    });
}

}  // namespace common
