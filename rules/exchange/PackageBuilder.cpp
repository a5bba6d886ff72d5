#include "exchange/PackageBuilder.h"

#include "common/CurrentRows.h"
#include "common/Tables.h"
#include "common/TransferMark.h"
#include "common/WorkTable.h"

namespace exchange {

using common::SetTable;

QStringList PackageBuilder::sets() const {
    QStringList out;
    for (const ado::Row row : SourceConnection->Execute(
             "select setid from sr_builtcollect where typeid=? and left(setid,1)='A' order by setid",
             {TypeId}))
        if (common::hasTable(*SourceConnection, SetTable(row.text(0).trimmed(), TypeId).name()))
            out << row.text(0).trimmed();
    return out;
}

void PackageBuilder::pack(const QString& table) const {
    QStringList columns;
    const ado::Recordset model = SourceConnection->Execute("select * from " + table + " where 1=0");
    for (const tsql::Column& column : model.columns())
        columns << common::bracketed(QString::fromStdString(column.name)) + " " +
                       QString::fromStdString(column.type.declared());
    PackageConnection->Execute("create table " + table + "(" + columns.join(',') + ")");
    common::copyRows(*SourceConnection, table, *PackageConnection, table, persons());
}

void PackageBuilder::unpack(const QString& table, const QString& into) const {
    if (!common::hasTable(*PackageConnection, table)) return;
    const QString own = " from " + table + " where " + persons();
    for (const QString& wrong :
         {"select A0100" + own + " and (ID is null or not exists(select * from Persons p where p.B0110=" +
              table + ".B0110 and p.A0100=" + table + ".A0100))",
          "select A0100" + own + " group by B0110,A0100,ID having count(*)>1"})
        if (PackageConnection->Execute(wrong).RecordCount() > 0)
            throw std::runtime_error("数据包中有重复的记录，或者不属于任何人员的记录，没有接收。");
    common::copyRows(*PackageConnection, table, *SourceConnection, into, persons());
}

void PackageBuilder::BuildPackage() const {
    ado::Transaction transaction(*PackageConnection);
    PackageConnection->Execute(
        "create table sr_viewitem(typeid char(4),setid char(4),fieldname varchar(10),description varchar(50),"
        "primary key(typeid,setid,fieldname))");
    std::vector<QVariantList> fields;
    for (
        const ado::Row row : SourceConnection->Execute(
            "select b.typeid,b.setid,b.fieldname,s.description from sr_builtitem b inner join sr_sourceitem s on "
            "s.setid=b.setid and s.fieldname=b.fieldname where b.typeid=?",
            {TypeId}))
        fields.push_back({row.value(0), row.value(1), row.value(2), row.value(3)});
    PackageConnection->WriteRows("insert into sr_viewitem values(?,?,?,?)", fields);
    for (const QString& set : sets()) pack(SetTable(set, TypeId).name());
    transaction.commit();
}

void PackageBuilder::ReceivePackage() const {
    ado::Transaction transaction(*SourceConnection);
    for (const QString& set : sets()) {
        const QString table = SetTable(set, TypeId).name();
        const common::WorkTable arrived(*SourceConnection, "In");
        SourceConnection->Execute("select * into " + arrived + " from " + table + " where 1=0");
        unpack(table, arrived);
        SourceConnection->Execute("delete from " + arrived + " where isnull(Status2,'') not in ('',?)",
                                  {common::transferMark});
        if (SetTable(set, TypeId).isMain()) {
            SourceConnection->Execute("update " + arrived + " set Status='1000000000'");
        } else {
            common::repairCurrentRows(*SourceConnection, arrived);
        }
        common::copyRows(*SourceConnection, arrived, table);
    }
    transaction.commit();
}

}  // namespace exchange
