/*
 * Turns an officer's choice into a package of records, within the rights of one viewer. sets()
 * offers the sets and fields that he may read, allowed() narrows a key query to the rows that he
 * may see, and pack() joins both before a PackageBuilder writes the rows. count() runs over the
 * same narrowed query as pack().
 */
#include "exchange/RecordSender.h"

#include "ado/Turn.h"
#include "common/PersonKeys.h"

namespace exchange {

// Read once and kept, so a later change of rights or dictionary shows only in a new sender. As
// long as nothing was found, each call asks again.
const std::vector<RecordSender::Set>& RecordSender::sets() {
    if (!sets_.empty()) return sets_;
    for (const ado::Row row : viewer_.Cn->Execute(
             "select setid,description from sr_builtcollect where typeid=? and left(setid,1)=? and "
             "isnull(description,'')<>'' order by ordersame,setid",
             {viewer_.TypeID, viewer_.mainSet().set().left(1)})) {
        const QString id = row.text(0).trimmed().toUpper();
        if (!viewer_.rights.T_Priv.has(id)) continue;
        const auto fields = common::readFields(*viewer_.Cn, {id, viewer_.TypeID}, viewer_.rights);
        // Names of units are received with their codes only.
        if (std::ranges::any_of(fields, [](const common::Field& field) { return field.name != "B0105"; }))
            sets_.push_back({{id, row.text(1).trimmed()}, fields});
    }
    return sets_;
}

// An empty key query sets no condition of its own, but the clause of the rights stays. Without
// either, 1=1 keeps the statement whole.
QString RecordSender::allowed(const QString& persons) const {
    const common::SetTable main = viewer_.mainSet();
    const QString key = main.key(), seen = viewer_.rights.clause(main);
    return "select " + key + " person from " + main.name() + " where " + (seen.isEmpty() ? "1=1" : seen) +
           (persons.trimmed().isEmpty() ? QString() : " and " + key + " in (" + persons + ")");
}

int RecordSender::count(const QString& persons) const {
    return viewer_.Cn->value("select count(*) from (" + allowed(persons) + ") a").toInt();
}

// Chosen fields that sets() doesn't offer fall out silently; it refuses only when none is left.
std::unique_ptr<RecordPackage> RecordSender::pack(const SendChoice& choice) {
    SetFields fields;
    for (const Set& set : sets())
        for (const common::Field& field : set.fields)
            if (choice.fields[set.id].contains(field.name)) fields[set.id] << field.name;
    if (fields.isEmpty()) refuse("请选择欲发送子集及指标项!");
    // Inside one transaction all sets are of the same moment.
    ado::Transaction moment(*viewer_.Cn, viewer_.TypeID);
    const auto persons =
        ado::asPart(0, 0.05, [&] { return common::PersonKeys(*viewer_.Cn, allowed(choice.persons)); });
    if (persons.isEmpty()) refuse("没有可以发送的人员或机构。");
    // The package needs the sender's name from the builder, and the builder needs the package's
    // connection. So it starts with none and gets it below, before BuildPackage().
    PackageBuilder builder{viewer_.Cn, nullptr, viewer_.TypeID, persons.query()};
    auto package = std::make_unique<RecordPackage>(viewer_.TypeID, builder.Sender());
    builder.PackageConnection = &package->cn();
    builder.FieldList = fields;
    builder.CurrentOnly = choice.currentOnly;
    builder.WithMedia = choice.withMedia;
    builder.Count = persons.count();
    const ado::Turn::Part packing(0.05, 1);
    builder.BuildPackage();
    return package;
}

}  // namespace exchange
