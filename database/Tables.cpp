/*
 * Creates the tables of a new database and fills those that describe them. createTables runs one
 * SQL resource before and one after the steps that follow the dictionary: a table for each set and
 * category, media tables, codes, retirement ages and the description of sets and fields. createSet
 * and describe walk the same dictionary, so the columns and their descriptions agree. Create
 * statements run at once, while rows are queued in a Batch and written when their step ends.
 */
#include <QRegularExpression>

#include "ado/Connection.h"
#include "common/Initials.h"
#include "database/Batch.h"
#include "database/Create.h"
#include "database/Dictionary.h"

namespace database {

namespace {

// A set gets one table per category, named by both ids, with only the fields that belong to that
// category. The columns before them are the same in all sets, except A0100, which only sets of
// persons have.
void createSet(ado::Connection& cn, const Set& set, const QString& category) {
    QStringList columns{"B0110 varchar(20)"};
    if (set.isPersons()) columns << "A0100 varchar(30)";
    columns << "ID int"
            << "Status varchar(10)"
            << "Status2 varchar(250)";
    for (const Field& field : set.fields)
        if (field.categories.contains(category)) columns << field.name + " " + field.columnType();
    const QString table = set.id + category, all = columns.join(',');
    // Sub-sets have none: "set ID=ID+100" would take much longer.
    const QString key = !set.isMain()     ? ""
                        : set.isPersons() ? ",primary key(B0110,A0100)"
                                          : ",primary key(B0110)";
    cn.Execute("create table " + table + "(" + all + key + ")");
    // The two buffer tables take the very same column list, because the _ALL view joins them to
    // the main table with "select *", which needs equal columns in equal order. They have no
    // primary key, even for a main set.
    if (!set.buffers) return;
    cn.Execute("create table GZ_" + table + "(" + all + ")");
    cn.Execute("create table GZ_CAL_" + table + "(" + all + ")");
    cn.Execute("create view VIEW_" + table + " as select * from " + table);
    cn.Execute("create view VIEW_" + table + "_ALL as select * from " + table +
               " union all select * from GZ_" + table);
}

void createMedia(ado::Connection& cn, const Category& category) {
    QString media;
    for (int i = 1; i <= 5; ++i) media += QString(",caption%1 varchar(100)").arg(i);
    for (int i = 1; i <= 5; ++i) media += QString(",ole%1 image").arg(i);
    if (category.isPersons())
        cn.Execute("create table Amedia" + category.id + "(B0110 varchar(20),A0100 varchar(30)" + media +
                   ",primary key(B0110,A0100))");
    else
        cn.Execute("create table Bmedia" + category.id + "(B0110 varchar(20)" + media +
                   ",primary key(B0110))");
}

void describeField(Batch& all, const Set& set, const Field& field, int order) {
    // Splits a declared type into name, length and decimals: "decimal(10,2)" gives DECIMAL, 10 and
    // 2, and "varchar(20)" gives VARCHAR, 20 and 0, as a missing part converts to 0.
    static const QRegularExpression form(R"((\w+)(?:\((\d+)(?:,(\d+))?\))?)");
    const QRegularExpressionMatch type = form.match(field.type);
    const QString name = field.type == "month" ? "DATETIME6" : type.captured(1).toUpper();
    // Dates and int declare no length, so they get a fixed one. DATETIME6, the name given to
    // months, starts with DATE too and gets 10.
    const int length = name.startsWith("DATE") ? 10 : name == "INT" ? 8 : type.captured(2).toInt();
    all.add(
        "insert into sr_sourceitem(SetId,FieldName,Description,FieldType,FieldLen,FieldDec,CodeId,Flag) "
        "values(?,?,?,?,?,?,?,?)",
        {set.id, field.name, field.caption, name, length, type.captured(3).toInt(), field.codes,
         "0000000000"});
    for (const QString& category : field.categories)
        all.add("insert into sr_builtitem(setid,typeid,fieldname,codeid,ordersame) values(?,?,?,?,?)",
                {set.id, category, field.name, field.codes, order});
}

// Character 3 tells the kind of period, 4 to 8 its field.
QString flagOf(const Set& set) {
    // A period of "year=E5507" gives 001E5507, and any other word before the sign gives 002. A set
    // without a period gets ten zeros.
    if (set.period.isEmpty()) return "0000000000";
    return (set.period.startsWith("year") ? "001" : "002") + set.period.section('=', 1);
}

void describe(ado::Connection& cn) {
    Batch all;
    for (const Category& category : dictionary().categories)
        all.add("insert into sr_unittype(typeid,description,typecodeid,typeidtype) values(?,?,'UN',?)",
                {category.id, category.name, category.kind});
    // createSet adds B0110 by itself and not from the fields of the set, so its description is
    // written by hand.
    cn.Execute(
        "insert into sr_sourceitem(SetId,FieldName,Description,FieldType,FieldLen,FieldDec,CodeId,Flag) "
        "values('A001','B0110','单位编码','VARCHAR',20,0,'UN','0000000000')");
    int order = 0;
    for (const Set& set : dictionary().sets) {
        all.add("insert into sr_sourcecollect(SetId,Description,haveshadow) values(?,?,?)",
                {set.id, set.name, set.buffers ? "1" : ""});
        ++order;
        for (const QString& category : set.categories())
            all.add(
                "insert into sr_builtcollect(setid,typeid,description,ordersame,systemused,flag) "
                "values(?,?,?,?,'1111111111',?)",
                {set.id, category, set.name, order, flagOf(set)});
        int field = 0;
        // A field without a caption has its column but no description, and it takes no number, so
        // the order of the described ones has no gaps.
        for (const Field& each : set.fields)
            if (!each.caption.isEmpty()) describeField(all, set, each, ++field);
    }
    all.write(cn);
}

void addCode(Batch& all, const QString& id, const QString& code, const QString& text,
             const QString& shortText = {}) {
    all.add(
        "insert into sr_codeitem(codeid,code,description,pptr,cptr,flag,spell,shortname) "
        "values(?,?,?,?,'0',0,?,?)",
        {id, code, text, id, common::initials(text), shortText});
}

void createCodes(ado::Connection& cn) {
    Batch all;
    // Holds the class of the last "class" line for all the lines after it, so a class must come
    // before its codes.
    QString id;
    static const QRegularExpression range(R"(^\{(\d+)\.\.(\d+)\}$)");
    for (const QString& line : resource("codes.txt").split('\n', Qt::SkipEmptyParts)) {
        if (line.startsWith('#')) continue;
        const QStringList words = line.split(' ', Qt::SkipEmptyParts);
        if (words[0] == "class") {
            id = words[1];
            // Classes that begin with U get flag 0 and no view of their codes.
            const bool units = words[1].startsWith('U');
            all.add("insert into sr_codecollect(codeid,description,flag) values(?,?,?)",
                    {id, words[2], units ? 0 : 1});
            if (!units)
                cn.Execute("create view codeview_" + id +
                           " as select codeid,code,description,pptr,cptr,flag,spell from sr_codeitem where "
                           "codeid='" +
                           id + "'");
        } else if (const auto numbers = range.match(words[0]); numbers.hasMatch()) {
            // "{1..3} x" stands for three codes, 01, 02 and 03, with the texts 1x, 2x and 3x. The
            // code is padded to two digits, the number in the text isn't.
            for (int i = numbers.captured(1).toInt(); i <= numbers.captured(2).toInt(); ++i)
                addCode(all, id, QString("%1").arg(i, 2, 10, QChar('0')), QString::number(i) + words[1]);
        } else {
            addCode(all, id, words[0], words[1], words.value(2));
        }
    }
    all.write(cn);
}

void createRetirementAges(ado::Connection& cn) {
    Batch all;
    QStringList staff;
    for (const QString& line : resource("retirement.txt").split('\n', Qt::SkipEmptyParts)) {
        const QStringList words = line.split(' ', Qt::SkipEmptyParts);
        if (line.startsWith('#')) continue;
        if (words[0] == "ages") {
            // An "ages" line names the groups, as sex:staff, for the lines up to the next one.
            // Each of those lines gives one row per group, so lines before the first "ages" give
            // none.
            staff = words.mid(1);
            continue;
        }
        // The month of birth loses its hyphen, so 1965-01 is stored as 196501. The age is stored
        // in months: 60 years and 3 months are 60 * 12 + 3 = 723, and a missing third word counts
        // as 0.
        for (const QString& each : staff)
            all.add("insert into sr_retireage(sex,staff,born,months) values(?,?,?,?)",
                    {each.section(':', 0, 0), each.section(':', 1), QString(words[0]).remove('-').toInt(),
                     words[1].toInt() * 12 + words.value(2).toInt()});
    }
    all.write(cn);
}

}  // namespace

void createTables(ado::Connection& cn) {
    createFixedStandards(cn);
    // Codes, retirement ages and descriptions go into sr_ tables that the functions here don't
    // create, so this script must run before them.
    cn.Execute(resource("tables.sql"));
    for (const Set& set : dictionary().sets)
        for (const QString& category : set.categories()) createSet(cn, set, category);
    for (const Category& category : dictionary().categories) createMedia(cn, category);
    createCodes(cn);
    createRetirementAges(cn);
    describe(cn);
    cn.Execute(resource("start.sql"));
    createBusinesses(cn);
}

}  // namespace database
