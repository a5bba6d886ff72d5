/*
 * Computes the wage histories of a set of persons in one transaction. The import runs first for
 * all of them, then each person goes to the clsBusiness method for his kind of staff, and at the
 * end the back fill runs for those whose history was written. Who gets none is listed with a
 * reason and doesn't stop the others.
 */
#include "postmove/Histories.h"

#include "common/FieldModel.h"
#include "postmove/TransferTables.h"
#include "postmove/clsBusiness.h"
#include "standards/StaffKinds.h"

namespace postmove {

namespace {

using Transfer = bool (clsBusiness::*)(const QString&, const QString&, const QString&);

// Looked up by the regular code of a staff kind, not by the kind itself, so several kinds can
// share a way.
constexpr std::pair<const char*, Transfer> ways[]{
    {"13", &clsBusiness::doTransferJgJsGrBusiness}, {"14", &clsBusiness::doTransferJgPtGrBusiness},
    {"21", &clsBusiness::doTransferSyXzglBusiness}, {"22", &clsBusiness::doTransferSyZyjsBusiness},
    {"23", &clsBusiness::doTransferSyJsgrBusiness}, {"24", &clsBusiness::doTransferSyPtgrBusiness},
};

// By the kind of staff that the person's current order names. Civil servants have one way only.
Transfer wayOf(const QString& category, const QString& kind) {
    if (category == "A001") return &clsBusiness::doTransferJgGwyBusiness;
    const standards::StaffKind* staff = standards::staffKind(kind);
    // A kind that belongs to another category has no way here. Null tells computeHistories() to
    // report the person instead of computing him.
    if (!staff || category != staff->category) return nullptr;
    // Has to come before the table, which knows nothing of athletes.
    if (staff->isAthlete()) return &clsBusiness::doTransferYDYBusiness;
    for (const auto& [regular, transfer] : ways)
        if (QString(staff->regular) == regular) return transfer;
    return nullptr;
}

const char* importOf(const QString& category) {
    return category == "A001"   ? "GT_JG_DataImport"
           : category == "A021" ? "GT_JGGR_DataImport"
                                : "GT_SY_DataImport";
}

}  // namespace

Histories computeHistories(ado::Connection& cn, const QString& category, const common::PersonKeys& persons,
                           const QString& AppPath) {
    registerProcedures();
    const QString orders = common::SetTable("A055", category).name(),
                  main = common::SetTable("A001", category).name();
    clsBusiness library;
    library.setCn(&cn);
    library.setAppPath(AppPath);
    library.doConnectToMDB();
    library.doConnectToSQL();

    ado::Transaction all(cn);
    cn.Call(importOf(category), {" and " + persons.condition()});
    Histories out;
    QVector<common::PersonKey> done;
    // The left join keeps persons without a current order. Their kind is empty, which leads to the
    // request to fill it in.
    for (const ado::Row person :
         cn.Execute("select m.B0110,m.A0100,m.A0101,o.A5510 from " + main + " m left join " + orders +
                    " o on o.B0110=m.B0110 and o.A0100=m.A0100 and left(o.Status,1)='1' where "
                    "m.B0110+m.A0100 in (" +
                    persons.query() + ") order by m.B0110,m.ID")) {
        const QString name = person.text(2).trimmed(), kind = person.text(3).trimmed();
        const Transfer transfer = wayOf(category, kind);
        if (transfer) (library.*transfer)(person.text(0), person.text(1), category);
        // Taken after each person, so that the messages are listed with the one they concern.
        const QStringList told = library.takeMessages();
        // Succeeded() is asked only after a transfer for this person; without one it could only
        // speak of somebody before him.
        if (transfer && library.Succeeded()) {
            done << common::PersonKey{person.text(0), person.text(1)};
            out.remarks << told;
        } else {
            out.left << common::PersonKey{person.text(0), person.text(1)};
            // The library's own messages come first. Without any, the reason is a missing reform
            // result if a way was found, else an empty kind or a kind without rules.
            out.missing << (!told.isEmpty()  ? told.join('\n')
                            : transfer       ? name + "：没有套改结果"
                            : kind.isEmpty() ? name + "：请填写“人员类别”"
                                             : name + "：人员类别" + common::quotedName(cn, "C0125", kind) +
                                                   "没有逐年计算工资的规则");
        }
    }
    out.written = int(done.size());
    if (out.written > 0) {
        const auto backFill = [&](const common::PersonKeys& written) {
            cn.Call("GT_WageAndWageChange_BackFill",
                    {category, " and a.B0110+a.A0100 in (" + written.query() + ")"});
        };
        // If nobody is missing, the given set serves as it is. With one of three left out, a new
        // set is made of the two in done, so his rows aren't back filled.
        out.missing.isEmpty() ? backFill(persons) : backFill(common::PersonKeys(cn, done));
    }
    // Reached with persons missing too: what was written for the others is kept.
    all.commit();
    return out;
}

}  // namespace postmove
