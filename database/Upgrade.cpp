/*
 * Brings the databases of a folder to the program's version and keeps what the office entered
 * itself. upgrade describes a fresh model in a temporary folder and unpacks the former delivery
 * into another, so each database can be compared with what was delivered then and what is
 * delivered now. What an update could replace is read before it and written back after it, which
 * fixes the order of the steps. upgradeOnServer carries a server's database into a temporary
 * folder, runs the same upgrade there and commits the result to the server.
 */
#include <QDirIterator>
#include <QFile>
#include <QRegularExpression>
#include <QTemporaryDir>
#include <QUrl>

#include "ado/Connection.h"
#include "ado/Overhaul.h"
#include "common/Databases.h"
#include "common/Tables.h"
#include "common/TransferMark.h"
#include "database/Accounts.h"
#include "database/Create.h"
#include "database/Delivery.h"
#include "database/OwnRows.h"

namespace database {

namespace {

// The table whose columns another one must have too: buffers and kept rows of a set, and each user's copy of
// the units.
QString modelOf(const QString& table) {
    if (table.startsWith("dep_", Qt::CaseInsensitive)) return "sr_department";
    // The longer prefix comes first, so GZ_CAL_A007A001 gives A007A001 at once and isn't tried as
    // CAL_A007A001. A name that matches a prefix but leaves no set table has no model.
    for (const char* prefix : {"GZ_CAL_", "GZ_", "KEPT_"})
        if (table.startsWith(prefix, Qt::CaseInsensitive) &&
            common::isSetTable(table.mid(int(strlen(prefix)))))
            return table.mid(int(strlen(prefix)));
    return {};
}

void alignCopies(ado::Connection& cn) {
    for (const ado::Row row : cn.Execute("select name from sysobjects where xtype='U'")) {
        const QString table = row.text(0), model = modelOf(table);
        if (model.isEmpty() || !common::hasTable(cn, model)) continue;
        // The condition is never true, so the query brings the columns of the model without any
        // rows. Missing columns are added to the copy, while extra ones and differing types stay
        // as they are.
        const ado::Recordset columns = cn.Execute("select * from " + model + " where 1=0");
        for (const tsql::Column& column : columns.columns()) {
            const QString name = QString::fromStdString(column.name);
            if (!common::hasColumn(cn, table, name))
                cn.Execute("alter table " + common::bracketed(table) + " add " + common::bracketed(name) +
                           " " + QString::fromStdString(column.type.declared()));
        }
    }
}

// Files of a described folder beside its databases: standards, packages.
QStringList filesBeside(const QString& folder) {
    QStringList out;
    // The names are relative to the folder, so that the same name finds a file in the fresh folder
    // and in the one being upgraded. The 1 takes off the slash.
    for (QDirIterator files(folder, {"*.mdb"}, QDir::Files, QDirIterator::Subdirectories); files.hasNext();)
        out << files.next().mid(folder.size() + 1);
    return out;
}

void addFile(const QString& from, const QString& to) {
    // QFile::copy doesn't overwrite, so a file that already exists ends in this error too. The
    // caller comes here only for missing ones.
    if (!QDir().mkpath(QFileInfo(to).path()) || !QFile::copy(from, to))
        throw ado::Error(tsql::NotReached, "不能写文件：" + to);
}

// What an office loaded in a place that is written from another one now.
struct Loaded {
    // Each row holds the values for the question marks in their order: first the new values, then
    // the keys of the row to change.
    QString update;
    std::vector<QVariantList> rows;
    void store(const QString& path) const {
        ado::Connection cn;
        cn.OpenFile(path, ado::Connection::ReadWrite);
        cn.WriteRows(update, rows);
    }
};

Loaded loadedTechnicalWages(const QString& path) {
    Loaded out{"update tjJggr_gwgz_new set djgz=? where jb=?", {}};
    ado::Connection cn;
    cn.OpenFile(path);
    // The rows are read only while this name is still a table. If it is a view or doesn't exist,
    // nothing is carried over.
    if (cn.value("select xtype from sysobjects where name='ZZ_JG_JSGR_GWJSDJGZ_STANDARDTABLE'") == "U")
        for (const ado::Row row : cn.Execute("select [20],JSDJ from ZZ_JG_JSGR_GWJSDJGZ_STANDARDTABLE"))
            out.rows.push_back({row.value(0), row.value(1)});
    return out;
}

// From a standards file that wasn't written from the database yet.
Loaded loadedPositions(const QString& path) {
    Loaded out{"update ZZ_SYQ_POSITION set ZW=?,JB=?,DC=?,GWDJ=?,XJ=? where TYPEID=? and XLCODE=?", {}};
    ado::Connection file;
    file.OpenFile(path);
    if (!common::hasTable(file, "Written"))
        for (const ado::Row row :
             file.Execute("select ZW,JB,DC,GWDJ,XJ,TYPEID,XLCODE from SM_WAGE_SYQ_INFO")) {
            QVariantList values;
            // Five values and two keys, selected in the order in which the update above takes
            // them.
            for (int i = 0; i < 7; ++i) values << row.value(i);
            out.rows.push_back(values);
        }
    return out;
}

struct Rule {
    QString name, text;
};

// What businesses compute, and for whom, by its number.
QMap<QString, Rule> rulesOf(const QString& file) {
    QMap<QString, Rule> out;
    if (file.isEmpty()) return out;
    ado::Connection cn;
    cn.OpenFile(file);
    // The letter keeps numbers of different tables apart. A business gives two rules, so account
    // 12 has its formula as B12 and its condition as L12.
    for (const char* rules : {"select 'F',FormulaID,'公式'+FormulaName,Formula from ST_Formula",
                              "select 'S',stmID,'标准表'+stmName,Formula from ST_Main",
                              "select 'B',AccountID,'业务'+BIName+'的公式',SF_List from GZ_BusinessItem",
                              "select 'L',AccountID,'业务'+BIName+'的条件',LimitExpr from GZ_BusinessItem"})
        for (const ado::Row row : cn.Execute(rules))
            out[row.text(0) + row.text(1)] = {row.text(2), row.text(3)};
    return out;
}

// An office's own rules may miss what records hold since.
QStringList keptRules(const QString& own, const QString& fresh, const QString& former) {
    const QMap<QString, Rule> here = rulesOf(own), before = rulesOf(former);
    QStringList out;
    // A rule is named only if the delivery changed it and the office has something else. With a
    // former text a and a fresh text b, an own text c is named and an own b isn't. If the former
    // text was b already, an own c isn't named either, as the office misses nothing new.
    for (const auto& [number, rule] : rulesOf(fresh).asKeyValueRange())
        if (here.contains(number) && here[number].text != rule.text && before[number].text != rule.text)
            out << here[number].name;
    return out;
}

// A post that lifted the salary scale has the rise of the next January in it. Orders once told the year of
// the post itself, and of every post that it lifted the scale.
void correctPostYears(ado::Connection& cn) {
    const QString before =
        "(select top 1 f.I5808 from %1A058A002 f where f.B0110=w.B0110 and "
        "f.A0100=w.A0100 and f.ID<w.ID order by f.ID desc)";
    // Compares the scale with that of the row before it, taken from the buffer first and then from
    // the main table. Without any earlier row the comparison is with NULL and so isn't true, and a
    // first post doesn't count as lifted.
    const QString isLifted = "w.I5808>isnull(" + before.arg("GZ_") + "," + before.arg("") + ")";
    // The month before the date decides the year: a post of January 2024 gives 2023 + 1 = 2024,
    // and one of March 2024 gives 2025. Only a year equal to that of the date is changed, so a
    // second run leaves the corrected ones alone.
    for (const char* buffer : {"", "GZ_", "GZ_CAL_"})
        cn.Execute(
            QString("update o set E5511=case when %1 then '16' when o.E5511='16' then '17' else o.E5511 end,"
                    "E5507=case when %1 and o.E5507=year(o.A5545) then year(dateadd(month,-1,o.A5545))+1 "
                    "else o.E5507 end from %2A055A002 o inner join %2A058A002 w on w.B0110=o.B0110 and "
                    "w.A0100=o.A0100 and left(w.Status,1)='1' where left(o.Status,1)='1' and o.A5515='19'")
                .arg(isLifted, buffer));
}

// What fields such as 基本工资 add up, by table and field, as SQL.
using Sums = QMap<std::pair<QString, QString>, QString>;

Sums sumsOf(ado::Connection& cn) {
    static const QRegularExpression part(R"((\w{4})\.(\w+))"), sum(R"(^\w{4}\.\w+(\+\w{4}\.\w+)*$)");
    Sums out;
    if (!common::hasTable(cn, "sr_builtitem") || !common::hasColumn(cn, "sr_builtitem", "formula"))
        return out;
    for (const ado::Row row : cn.Execute("select setid,typeid,fieldname,formula from sr_builtitem")) {
        const QString set = row.text(0).trimmed(), formula = row.text(3).trimmed();
        // Only plain sums within one set are taken, since they can be computed from a single row.
        // A007.X1+A007.X2 in set A007 becomes isnull(X1,0)+isnull(X2,0), and a formula that names
        // a second set has more dots than "A007." and is left out.
        if (sum.match(formula).hasMatch() && formula.count(set + ".") == formula.count('.'))
            out[{set + row.text(1).trimmed(), row.text(2).trimmed()}] =
                QString(formula).replace(part, "isnull(\\2,0)");
    }
    return out;
}

// Amounts that follow from others and are missing, or still are what they were by the former formula.
void computeSums(ado::Connection& cn, const Sums& former) {
    for (const auto& [field, sum] : sumsOf(cn).asKeyValueRange())
        for (const char* buffer : {"", "GZ_", "GZ_CAL_"}) {
            // A field without a former formula takes the present one, and then only missing
            // amounts are filled. If the formula changed, amounts equal to the old sum are renewed
            // too, while one that differs from it was entered otherwise and stays. A missing
            // amount whose sum is 0 stays NULL.
            const QString table = buffer + field.first, before = former.value(field, sum);
            if (common::hasTable(cn, table))
                cn.Execute(QString("update %1 set %2=%3 where %3<>isnull(%2,0) and (%2 is null%4)")
                               .arg(table, field.second, sum,
                                    before == sum ? "" : " or " + field.second + "=" + before));
        }
}

// Posts that a transfer found once kept its mark, and rosters of a day passed them over.
void settleFoundPosts(ado::Connection& cn) {
    for (const char* posts : {"A007A001", "A013A021", "A030A002"})
        cn.Execute(QString("update ") + posts + " set Status2='' where Status2=?", {common::transferMark});
}

void finish(const QString& path, const Sums& formerSums) {
    ado::Connection cn;
    cn.OpenFile(path, ado::Connection::ReadWrite);
    ado::Transaction all(cn);
    // The copies come first, as the steps below also work on the GZ_ buffers and may need columns
    // that only this adds. All of them share one transaction, so a database is finished as a whole
    // or not at all.
    alignCopies(cn);
    computeSums(cn, formerSums);
    correctPostYears(cn);
    settleFoundPosts(cn);
    // A role that the database already has is kept. The file's name decides only where there is
    // none.
    const bool isCalculation = path.endsWith("/" + QString(calculation) + ".db", Qt::CaseInsensitive);
    common::setDatabase(
        cn, common::roleOf(cn).value_or(isCalculation ? common::Role::Calculation : common::Role::Standard));
    all.commit();
}

}  // namespace

Upgrade upgrade(const QString& folder) {
    // Both folders vanish when the function ends, so whatever is needed from them must be copied
    // or stored before that.
    const QTemporaryDir fresh, former;
    describe(fresh.path(), madePassword());
    const Delivery delivery(fresh.path());
    const QStringList beside = filesBeside(fresh.path());

    ado::Overhaul overhaul(folder, beside);
    const auto path = [&](const QString& name) { return folder + "/" + name; };
    ado::Connection cn;
    cn.OpenFile(path(databaseFile), ado::Connection::ReadWrite);
    Upgrade out{common::versionOf(cn), common::installationVersion(), {}};
    // A newer installation is refused before any database is updated.
    if (out.from > out.to) throw ado::Error(tsql::Refused, "此安装比本程序新，请先更新程序。");
    // The name stays empty if the database was up to date, and upgradeOnServer takes that as a
    // sign to leave the server as it is.
    if (!common::isUpToDate(cn)) out.copy = path("before-version-" + QString::number(out.to));
    // Compares the two files as the office left them, so it must come before either of them is
    // updated.
    if (QFile::exists(path(standardsFile)))
        out.replaced = standards::strangeRows(path(databaseFile), path(standardsFile));
    QMap<QString, QString> delivered;
    // Unpacking reads the former delivery through cn, so it comes before the close, and
    // delivery.store replaces it only near the end.
    for (const char* name : {databaseFile, standardsFile})
        delivered[name] = Delivery::unpack(cn, name, former.path());
    cn.Close();

    ado::bringUpToDate(path("master.db"), fresh.filePath("master.db"), {});
    const Loaded positions =
        QFile::exists(path(standardsFile)) ? loadedPositions(path(standardsFile)) : Loaded();
    QStringList databases;
    for (const QString& name : overhaul.databases()) databases << path(name);
    // One object serves all the databases, so the OwnRows of each draw on the same numbers.
    FreeNumbers numbers(databases);
    for (const QString& name : overhaul.databases()) {
        std::optional<OwnRows> own;
        // Without a former delivery there is nothing to tell own rows by, and the step is left
        // out. The object is made before the update and settled after it.
        if (!delivered[databaseFile].isEmpty()) {
            own.emplace(path(name), fresh.filePath(databaseFile), delivered[databaseFile], numbers);
            out.moved << own->moved;  // a database of a former year, or of businesses, needn't have them
        }
        const Loaded wages = loadedTechnicalWages(path(name));
        cn.OpenFile(path(name));
        // The update can replace the formulas, so the former ones are read now for computeSums to
        // recognise amounts that still follow them.
        const Sums formerSums = sumsOf(cn);
        cn.Close();
        ado::bringUpToDate(path(name), fresh.filePath(databaseFile), delivered[databaseFile]);
        if (own) own->settle();
        // Stored before finish. Where nothing was loaded, the update text can be empty, so such a
        // one is passed over.
        for (const Loaded& loaded : {wages, positions})
            if (!loaded.rows.empty()) loaded.store(path(name));
        finish(path(name), formerSums);
    }
    // For names other than the two unpacked above, delivered has an empty path. Files that the
    // folder lacks are copied whole.
    for (const QString& name : beside)
        if (QFile::exists(path(name)))
            ado::bringUpToDate(path(name), fresh.filePath(name), delivered[name]);
        else
            addFile(fresh.filePath(name), path(name));
    out.moved.removeDuplicates();
    standards::outdateFile(path(standardsFile));
    // Read after the updates, so that own holds what the office really has now.
    out.kept = keptRules(path(databaseFile), fresh.filePath(databaseFile), delivered[databaseFile]);
    cn.OpenFile(path(databaseFile), ado::Connection::ReadWrite);
    // Keeps this delivery in the database, where the next upgrade unpacks it as the former one.
    delivery.store(cn);
    cn.Close();
    overhaul.commit(out.copy);
    return out;
}

Upgrade upgradeOnServer(const QString& address) {
    ado::ServerOverhaul overhaul(address);
    const QTemporaryDir folder;
    const QStringList left = overhaul.carryInto(folder.path(), madePassword());
    Upgrade out = upgrade(folder.path());
    out.left = left;
    if (out.copy.isEmpty()) return out;
    // The copy that upgrade made lies in the temporary folder and isn't needed, as the server gets
    // one under its own name. With a path of /wages and version 12 that is
    // wages-before-version-12, so out.copy now names a database and not a folder.
    QDir(out.copy).removeRecursively();
    out.copy = QUrl(address).path().mid(1) + "-before-version-" + QString::number(out.to);
    overhaul.commit(folder.path(), out.copy, serverRules());
    return out;
}

}  // namespace database
