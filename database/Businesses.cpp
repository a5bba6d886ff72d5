#include <QMap>
#include <QRegularExpression>
#include <map>

#include "ado/Connection.h"
#include "common/Names.h"
#include "common/Tables.h"
#include "database/Create.h"
#include "standards/RaiseRate.h"
#include "standards/StaffKinds.h"

namespace database {

namespace {

// "{名}" stands for a text of its own.
QString filled(QString text, const std::map<QString, QString>& names) {
    static const QRegularExpression name("\\{(.+?)\\}");
    for (auto found = name.match(text); found.hasMatch(); found = name.match(text)) {
        const auto known = names.find(found.captured(1));
        if (known == names.end()) qFatal("businesses.txt: %s", qPrintable(found.captured()));
        text.replace(found.capturedStart(), found.capturedLength(), known->second);
    }
    return text;
}

void createBusiness(ado::Connection& cn, const QStringList& head, std::map<QString, QString>& names,
                    QMap<QString, QString>& has) {
    const QString category = head[2], main = common::SetTable("A001", category).name();
    names["类别"] = category;
    const auto list = [&](const char* word) {
        const QString entries = has.take(word);
        return entries.isEmpty() ? entries : entries + ",";
    };
    const QString sets = list("指标集"), due = filled(has.take("人员"), names),
                  limit = due.isEmpty()
                              ? due
                              : QString("SELECT %1.B0110+%1.A0100 FROM %1 WHERE (%1.B0110+%1.A0100 IN (%2))")
                                    .arg(main, due);
    cn.Execute(
        "insert into GZ_BusinessItem(AccountID,BusinessID,Typeid,BIName,SetidList,SF_List,LimitExpr,DJb_List,"
        "HMCList,TJBList,CardpadList,UnitType,UserNameList,TaxSF_List,InitLoad,datamode,overstate,Editstatus,"
        "menuVisible) values(?,?,?,?,?,?,?,?,?,?,?,'C001','SA,','','ROWPAD',1,1,1,'1')",
        {head[0], head[1], category, head[3], sets, list("计算"), limit, list("登记表"), list("花名册"),
         list("统计表"), list("卡片")});
    cn.Execute("insert into GZ_SendScheme(BusinessID,accountid,BIName,Fields,sets) values(?,?,?,?,?)",
               {head[1], head[0], head[3], has.take("核对").remove(' '), sets});
    if (!has.isEmpty()) qFatal("businesses.txt: %s", qPrintable(has.firstKey()));
}

}  // namespace

void createBusinesses(ado::Connection& cn) {
    static const QRegularExpression goesOn("\n +");
    // What formulas do, too. "w" is the present wage, "s.gzbz" an amount and "a" the main record.
    const auto paid = [](const char* set, const char* category) {
        return standards::paidRow(set, category, "w", "f.ID<=w.ID", "y.ID<=o.ID");
    };
    std::map<QString, QString> names{
        {"所发职务", paid("A007", "A001")},
        {"所发等级", paid("A013", "A021")},
        {"提高", standards::raisedSql("s.gzbz", standards::raiseRateSql("a.C9539"))}};
    QMap<QString, QString> has;
    QStringList head;
    const auto finish = [&] {
        if (!head.isEmpty()) createBusiness(cn, head, names, has);
    };
    for (const QString& line :
         resource("businesses.txt").replace(goesOn, " ").split('\n', Qt::SkipEmptyParts)) {
        if (line.startsWith('#')) continue;
        const QString word = line.section(' ', 0, 0);
        if (word == "=") {
            names[line.section(' ', 1, 1)] = line.section(' ', 2);
        } else if (line.startsWith('[')) {
            finish();
            head = line.mid(1).chopped(1).split(' ');
        } else {
            has[word] = line.section(' ', 1);
        }
    }
    finish();
}

void followCaptions(ado::Connection& cn) {
    if (!common::hasTable(cn, "GZ_SendScheme")) return;
    const ado::Recordset renamed = cn.Execute(
        "select a.BusinessID,a.AccountID,a.Typeid,b.BIName,a.BIName from GZ_BusinessItem a inner join "
        "GZ_SendScheme b on b.BusinessID=a.BusinessID and b.accountid=a.AccountID where a.BIName<>b.BIName");
    for (const ado::Row row : renamed) {
        const QString before = row.text(0) + "," + row.text(3) + ",",
                      after = row.text(0) + "," + row.text(4) + ",";
        for (const QString& table : common::tablesOfCategory(cn, row.text(2)))
            if (common::hasColumn(cn, table, "Status2"))
                cn.Execute(
                    "update " + table + " set Status2=?+substring(Status2,?,200) where left(Status2,?)=?",
                    {after, before.size() + 1, before.size(), before});
        cn.Execute("update GZ_SendScheme set BIName=? where BusinessID=? and accountid=?",
                   {row.value(4), row.value(0), row.value(1)});
    }
}

}  // namespace database
