#include "business/BusinessUndo.h"

#include "business/BusinessSettings.h"
#include "business/OrderMarks.h"
#include "common/CurrentRows.h"
#include "common/Tables.h"
#include "common/TransferMark.h"
#include "common/WorkTable.h"

namespace business {

QString OpenBusiness::item() const {
    const auto parts = common::BusinessMark::of(mark);
    return parts ? parts->itemName : QString();
}

// Orders in the buffer, as "b", of the persons "a".
QString BusinessUndo::open() const {
    const common::SetTable orders("A055", category_);
    const QString main = orders.main().name(), buffer = orders.buffer();
    return main + " a inner join " + buffer +
           " b on a.B0110=b.B0110 and a.A0100=b.A0100 where a.B0110+a.A0100 in "
           "(select B0110+A0100 from " +
           main + " where " + QueryString_ + ") and isnull(b.Status2,'')<>'' and not exists(select * from " +
           buffer + " c where c.B0110=b.B0110 and c.A0100=b.A0100 and c.ID>=b.ID and (" + isReported("c.") +
           " or " + common::marksTransfer("c.Status2") + "))";
}

QVector<OpenBusiness> BusinessUndo::all() const {
    QVector<OpenBusiness> out;
    for (const ado::Row row : cn_.Execute("select a.B0110,a.E0122,a.A0100,a.A0101,b.Status2 from " + open() +
                                          " order by a.B0110,a.E0122,a.ID,a.A0100,b.ID")) {
        const OpenBusiness found{
            row.text(0), row.text(1).trimmed(), {row.text(0), row.text(2)}, row.text(3), row.text(4)};
        if (out.isEmpty() || out.last().key() != found.key()) out << found;
    }
    return out;
}

void BusinessUndo::remove(const QVector<OpenBusiness>& businesses) {
    const common::WorkTable chosen(cn_, "Undo"), all(cn_, "Undo");
    ado::Transaction transaction(cn_);
    cn_.Execute("create table " + chosen + "(person varchar(50),Status2 varchar(250))");
    std::vector<QVariantList> rows;
    for (const OpenBusiness& each : businesses) rows.push_back({each.person.joined(), each.mark});
    cn_.WriteRows("insert into " + chosen + " values(?,?)", rows);
    cn_.Execute("select distinct b.B0110+b.A0100 person,b.Status2 into " + all + " from " + open() +
                " and b.ID>=(select min(f.ID) from " + common::SetTable("A055", category_).buffer() +
                " f inner join " + chosen +
                " n on n.person=f.B0110+f.A0100 and n.Status2=f.Status2 where f.B0110=b.B0110 and "
                "f.A0100=b.A0100)");
    if (cn_.value("select top 1 n.person from " + chosen + " n left join " + all +
                  " t on t.person=n.person and t.Status2=n.Status2 where t.person is null")
            .isValid())
        throw std::runtime_error("部分业务刚被上报或撤销，请重新选择。");
    removeBusinesses(cn_, category_, all);
    transaction.commit();
}

void removeBusinesses(ado::Connection& cn, const QString& category, const QString& chosen) {
    for (const QString& set : SelectSet(cn, category)) {
        const common::SetTable table(set, category);
        if (!common::ensureSetBuffers(cn, table)) continue;
        for (const QString& buffer : {table.buffer(), table.calculation()})
            cn.Execute("delete from " + buffer + " where B0110+A0100 in (select person from " + chosen +
                       ") and B0110+A0100+Status2 in (select person+Status2 from " + chosen + ")");
        common::clsModifyStatus(cn).doModifySetId(set, category, "select person from " + chosen);
    }
}

}  // namespace business
