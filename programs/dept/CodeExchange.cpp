/*
 * Carries a code tree between offices as a small database file with one table. Writing fills a
 * fresh file from a subtree and then puts it in the target's place; reading turns the rows back
 * into nodes.
 */
#include "dept/CodeExchange.h"

#include <QFileInfo>
#include <QTemporaryDir>

#include "common/Refuse.h"
#include "files/NewFile.h"

namespace dept {

int writeCodes(const Structure& structure, const QString& code, const QString& path) {
    // Lies beside the target, so the finished file stays on one volume; a failure before the
    // replacement leaves the old file as it was.
    const QTemporaryDir folder(path + ".XXXXXX");
    const QString fresh = folder.filePath("codes");
    ado::Connection file;
    file.OpenFile(fresh, ado::Connection::Create);
    ado::Transaction transaction(file);
    file.Execute(
        "create table sr_department(code varchar(20),codeid varchar(2),pptr varchar(20),cptr "
        "char(1),codelevel int,description varchar(100),"
        "shortname varchar(70),addcode varchar(20),dtype char(4),flag varchar(10),unitflag char(1),privilege "
        "char(1),alias1 varchar(70),"
        "alias2 varchar(70),alias3 varchar(70),alias4 varchar(70),alias5 varchar(70),primary key(code))");
    std::vector<QVariantList> rows;
    for (const QString& each : structure.subtree(code)) {
        const Node& node = structure.node(each);
        // The root gets no row and isn't counted in the answer either.
        if (node.kind == Kind::Root) continue;
        // The insert goes by position: these twelve values and the five aliases must keep the
        // order of the seventeen columns.
        QVariantList values{node.code,           node.kind == Kind::Unit ? "UN" : "UM",
                            node.parent,         node.hasChildren ? "1" : "0",
                            node.level,          node.name,
                            node.shortName,      node.addCode,
                            node.type,           QString::number(node.order),
                            unitFlag(node.kind), "1"};
        for (int i = 0; i < 5; ++i) values << node.aliases.value(i);
        rows.push_back(values);
    }
    file.WriteRows("insert into sr_department values(?,?,?,?,?,?,?,?,?,?,?,?,?,?,?,?,?)", rows);
    transaction.commit();
    file.Close();
    files::replaceFile(path, fresh);
    return int(rows.size());
}

QVector<Node> readCodes(const QString& path) try {
    ado::Connection file;
    file.OpenFile(path);
    QVector<Node> out;
    // The order is stored as text; without the cast "10" would come before "9".
    for (const ado::Row row :
         file.Execute("select * from sr_department order by codelevel,cast(flag as integer),code"))
        out << nodeOf(row);
    return out;
} catch (const ado::Error& error) {
    // These two keep their own error; another failure, such as a missing table, is put down to a
    // wrong file.
    if (error.number() == tsql::Stopped || !QFileInfo(path).isReadable()) throw;
    common::refuse("“" + QFileInfo(path).fileName() +
                   "”不是机构编码文件。请选择对方在“机构/岗位设置”中用“发送”写出的文件。");
}

}  // namespace dept
