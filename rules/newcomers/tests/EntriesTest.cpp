// What the officer enters is what the wage follows from, in all three programs: Payreform and Staffbook
// reform an office, the wizard one person. Each amount was worked out by hand from the standards of the
// sample:
//   civil servants: grade 24 (post 10) less years in post / 4, step 1 + years of work / 4
//   technical workers: step 1 + years of work / 4 + years in grade / 4
//   institutions: scale 1 + years of work / 2 + years in post / 2 + 2 for each post above the lowest
#include <gtest/gtest.h>

#include "common/Tables.h"
#include "newcomers/Intake.h"
#include "reform/tests/Office.h"

namespace {

using newcomers::Intake;

// The person is added without a name, and reformOffice finds its people by that empty A0101. The
// fields are a piece of SQL that goes into the set clause as it stands, so an entry must bring its
// own quotes and commas; just the key is bound as a parameter.
common::PersonKey enter(ado::Connection& cn, const common::SetTable& main, const QString& fields) {
    const common::PersonKey person = common::Records(cn, main).addPerson("0101");
    cn.Execute("update " + main.name() + " set " + fields + " where A0100=?", {person.person});
    return person;
}

// The cast to int lets the amount compare as bare digits with the text of an entry. A first digit
// of 1 in Status picks the record in force where the table has several for one person.
QString wageOf(ado::Connection& cn, const QString& category, const common::PersonKey& person) {
    return cn
        .value("select cast(C5804 as int) from A058" + category + " where left(Status,1)='1' and A0100=?",
               {person.person})
        .toString();
}

// All that there is of a person, but not who he is.
std::string rowsOf(ado::Connection& cn, const QString& category, const common::PersonKey& person) {
    // One line for each record, led by its table, so that a failed comparison shows at once where
    // two persons differ.
    QString out;
    for (const QString& table : common::tablesOfCategory(cn, category)) {
        // Tables under another prefix are passed over; the comparison is about the records
        // themselves.
        if (!table.startsWith("A0")) continue;
        // By ID, because both persons must list their records in the same order for the texts to
        // be equal.
        const ado::Recordset found =
            cn.Execute("select * from " + table + " where A0100=? order by ID", {person.person});
        for (const ado::Row row : found) {
            out += "\n" + table;
            // The first three columns are skipped: two persons entered alike still have different
            // keys. Empty cells are left out too, so a null and an empty text count as the same.
            for (int i = 3; i < int(found.columns().size()); ++i)
                if (!row.text(i).isEmpty()) out += " " + found.columnName(i) + "=" + row.text(i);
        }
    }
    return out.toStdString();
}

// Searches by the name member through a projection. The name must be one of newcomers::kinds,
// since the result is dereferenced at once.
const newcomers::Kind& kindNamed(const char* name) {
    return *std::ranges::find(newcomers::kinds, std::string_view(name), &newcomers::Kind::name);
}

// One case for the tests: a card is entered with fields, must give before, is changed by
// correction and must then give after. Both outcomes are either a wage in digits or the reason why
// there is none. The tests tell them apart with toInt, which makes 0 of a reason, so a wage of 0
// can't be expected here.
struct Entry {
    const char* kind;
    QString fields;
    // For example, the worker of 1990 in his grade since 2000 has 1 + 17/4 + 7/4 = step 6, which
    // is 845. With C0124='11' and C0145='11' he stands a step higher at 873; the correction to
    // C0124='12' puts him a step below 845, at 817.
    const char *before, *correction, *after;
    // Letters are looked up one by one, so their order is free. Where the wizard words a reason
    // differently, the same case stands twice, once with "PS" or "P" and once with "W".
    const char* programs = "PSW";  // Payreform, Staffbook, wizard
};

// Cards to which the entries append more fields after a comma. Several lack the one date their
// wage depends on, so that the bare card gives a reason; clerk and cadre give a wage as they
// stand. They must stay above the table of entries, which is built from them at the start of the
// program in the order of definition.
const QString
    civil = "A0141='1990-08-01',G0144='04',C0125='11',C0117='210'",
    worker = "A0141='1990-08-01',G0144='07',C0125='13',G0114='0203'",
    manager = "A0141='1990-08-01',G0144='04',C0125='21',C0170='0306'",
    teacher = "A0141='1994-08-01',G0144='04',C0125='22',C0170='0102'",
    craftsman = "A0141='1990-08-01',G0144='07',C0125='23',C0170='0203'",
    clerk = "A0141='2001-08-01',G0144='04',C0125='11',C0117='211',G0132='2002-05-01'",
    athlete = "A0141='2000-08-01',G0144='06',C0125='51',A8100='18',A3104='102'",
    army = "A0141='1990-08-01',G0144='04',C0125='11',C0158='0',C0300='09',C0400='10',C0410='1994-03-01'",
    clerkInArmy = "A0141='1990-08-01',G0144='04',C0125='11',C0158='0',C0300='12'",
    cadre =
        "A0141='1990-08-01',G0144='04',C0125='21',C0128='11',C0158='0',C0300='08',C0400='09',C0409='1999-03-01'";

// Years count both ends: a post since 2000 has 7 in 2006. The civil servant of 1990 gets grade 24
// - 7/4 = 23 and step 1 + 17/4 = 5, together 964. Begun in 1994 and in the post since 2004, he has
// grade 24 and step 4, 886. The teacher has scale 1 + 13/2 + 7/2 + 6 = 16 and 997; five years
// more, or a post since 1995, both lead to scale 19 and 1071. Cases of one category should stay
// together, as the wizard's test builds a new office at each change.
const std::vector<Entry> entries{
    // The years in a post are never 0, and follow its date.
    {"OptJggwy", civil, "请填写“现职任职时间”，套改的结果由任职年限决定", "G0132='2000-05-01'", "964"},
    {"OptJggwy", civil + ",G0132='2000-05-01'", "964", "A0141='1994-08-01',G0132='2004-05-01'", "886"},
    {"OptJggwy", civil + ",G0132='2008-05-01'", "“现职任职时间”晚于2006年6月，请填写2006年7月时的职务",
     "G0132='2000-05-01'", "964", "PS"},
    {"OptJggwy", civil + ",G0132='2008-05-01'",
     "“现职任职时间”晚于2006年6月，请填写2006年7月时的职务，以后的职务在“职务变动”中填写",
     "G0132='2000-05-01'", "964", "W"},
    {"OptJggwy", civil + ",G0132='2000-05-01'", "964", "A0141=null", "请填写“参加工作时间”"},
    {"OptJggwy", civil + ",G0132='2000-05-01'", "964", "C0117=null", "请填写“现任职务”"},
    // A wrong year; a post some months before the start of work is none.
    {"OptSyZyjs", teacher + ",C0151='1985-05-01'",
     "“专技任职时间”（1985-05-01）早于“参加工作时间”（1994-08-01），请检查", "C0151='1993-12-01'", "1097"},
    {"OptSyZyjs", teacher + ",C0155=33", "“专技任职年限”超过参加工作以来的年数，请检查", "C0155=7", "997",
     "PS"},
    {"OptJggwy", civil + ",G0132='2000-05-01',A0111='1991-01-01'",
     "“参加工作时间”（1990-08-01）早于“出生日期”（1991-01-01），请检查", "A0111='1971-01-01'", "964"},
    {"OptJggwy", civil + ",G0132='2000-05-01',A0111='1981-01-01'",
     "“参加工作时间”时不满10岁，请检查“出生日期”", "A0111='1971-01-01'", "964"},
    {"OptJggwy", clerk, "760", "G0144='01'", "856", "PW"},
    {"OptJggwy", "A0141='2005-08-01',G0144='04',C0125='11'",
     "请填写“现任职务”，当时在试用期（见习期）的也要选择", "C0117='213'", "685"},
    // The army's post 208 for 8 years; a leading one pays 50 more.
    {"OptJGjzgb", army, "请填写“部队任职时间”", "C0409='1999-03-01'", "1460", "PW"},
    {"OptJGjzgb", army + ",C0409='1999-03-01',C0299='2007-03-01'", "1460", "C0418='0'", "1510", "PW"},

    {"OptJGjzgb", army + ",C0409='1979-03-01'",
     "“部队任职时间”（1979-03-01）早于“参加工作时间”（1990-08-01），请检查", "C0409='1999-03-01'", "1460",
     "PW"},
    {"OptJGjzgb", army + ",C0409='1999-03-01',C0299='1997-03-01'",
     "“转业时间”（1997-03-01）早于“部队任职时间”（1999-03-01），请检查", "C0299='2000-03-01'", "1460", "PW"},

    {"OptJGjzgb", clerkInArmy + ",C0409='2016-05-01'",
     "“部队任职时间”晚于2006年，请填写2006年7月时的部队职务", "C0300='09',C0409='1999-03-01'", "1460", "P"},
    {"OptJGjzgb", clerkInArmy + ",C0409='2016-05-01'",
     "“部队任职时间”晚于2006年，请填写2006年7月时的部队职务，以后的职务在“职务变动”中填写",
     "C0300='09',C0409='1999-03-01'", "1460", "W"},

    // Who wasn't in the army after all has his own post again, and years that don't count his own former
    // wage.
    {"OptJGjzgb", army + ",C0409='1999-03-01',C0117='211',G0132='2003-05-01'", "1460", "C0158='1'", "816",
     "P"},
    {"OptSYjzgb", cadre + ",C0146='0306',C0170='0306',C0150='2003-05-01'", "1544", "C0158='1'", "1061", "P"},
    {"OptJggwy", civil + ",G0132='2000-05-01',G0110=18,G0141=868", "964", "C0163=14", "964", "PS"},
    {"OptSyZyjs", teacher + ",C0151='2000-05-01',C0116=500,G0135=50", "997", "G0135=60", "997", "P"},

    // Half an entry
    {"OptJggwy", civil + ",G0132='2003-05-01',C0118='211'", "964", "C0118='209'",
     "请填写“低职任职年限”，或删去“低一职务”", "PS"},
    {"OptJggwy", civil + ",G0132='2000-05-01',C0124='11'", "请填写“高低定级数”或“高低定档数”", "C0145='11'",
     "997", "P"},
    {"OptSyxzgl", manager + ",C0150='2003-05-01',C0199=4", "请填写“管理低一职务”，或删去“管理低职任职年限”",
     "C0199=null", "1061", "PS"},
    {"OptSyxzgl", manager + ",C0150='2003-05-01',C0133='11'", "请填写“高定低定”", "C0124='11'", "1085", "P"},
    {"Optydy", athlete + ",A3105='110',C0124='11'", "请填写“高低定档数”", "C0145='11'", "1505", "P"},
    {"OptJggwy", QString(clerk).remove("G0144='04',"), "请填写“学历”，套改的结果与学历有关", "G0144='04'",
     "760", "P"},
    {"OptSyZyjs", "A0141='2003-08-01',C0125='22',C0170='0104',C0151='2003-08-01'",
     "请填写“学历”，套改的结果与学历有关", "G0144='02'", "731", "P"},

    // The local post doesn't count beside a higher one of the army, and its years follow its date.
    {"OptJGjzgb", army + ",C0409='1999-03-01',C0117='211',G0132='2003-05-01'", "1460", "G0132='2006-03-01'",
     "1460", "PW"},
    {"OptSYjzgb", cadre + ",C0146='0306',C0150='2003-05-01'", "1544", "C0150='2006-03-01'", "1544", "PW"},
    {"OptSYjzgb", cadre, "1544", "C0409='2003-03-01'", "1488", "PW"},

    {"OptJgjsgr", worker, "请填写“技术等级时间”，套改的结果由任职年限决定", "G0115='2000-05-01'", "845"},
    {"OptJgjsgr", worker + ",G0115='2000-05-01'", "845", "G0115='1995-05-01'", "901"},
    {"OptJgjsgr", worker + ",G0115='2000-05-01',C0124='11',C0145='11'", "873", "C0124='12'", "817", "PW"},

    {"OptSyxzgl", manager, "请填写“管理任职时间”，套改的结果由任职年限决定", "C0150='2003-05-01'", "1061"},
    {"OptSyxzgl", manager + ",C0150='2003-05-01'", "1061", "C0150='1999-05-01'", "1111"},
    {"OptSyxzgl", "A0141='1990-08-01',G0144='04',C0125='21',C0146='0102',C0150='2003-05-01'",
     "“管理职务”中选择的是其他人员的职务，请检查", "C0146='0306'", "1061", "W"},
    {"OptSyjsgr", craftsman, "请填写“工人任职时间”，套改的结果由任职年限决定", "C0152='1999-05-01'", "823"},
    {"OptSyjsgr", craftsman + ",C0152='1999-05-01'", "823", "C0152='2005-05-01'", "777"},
    {"OptSyZyjs", teacher, "请填写“专技任职时间”，套改的结果由任职年限决定", "C0151='2000-05-01'", "997"},
    {"OptSyZyjs", teacher + ",C0151='2000-05-01'", "997", "C0151='1995-05-01'", "1071"},
    {"OptSyZyjs", teacher + ",C0151='2000-05-01'", "997", "C9539='100'", "1097"},
    {"OptSyZyjs", teacher + ",C0151='2000-05-01',G0146='0'",
     "“百分之十标志”是提高百分之十，请在“工资提高千分比”中填写100，不提高的填写0", "C9539='100'", "1097",
     "P"},
    {"OptSyZyjs", teacher + ",C0151='2000-05-01'", "997", "G0103=5", "1071"},
    {"OptSyZyjs", teacher + ",C0151='2000-05-01'", "997", "G0104=4", "953"},
    {"OptSyZyjs", teacher + ",C0151='2000-05-01'", "997", "C0163=24", "975"},
    {"OptSyZyjs", teacher + ",C0151='2000-05-01'", "997", "C0124='11',C0133='12'", "1045", "PW"},
    {"OptSyZyjs", teacher + ",C0151='2005-05-01'", "953", "C0161='0103',C0102=12", "975"},
    {"OptSyZyjs", teacher + ",C0151='2005-05-01',C0161='0103',C0102=12", "975", "C0151='1995-05-01'", "1071"},
    {"OptSyZyjs", teacher + ",C0151='2005-05-01',C0161='0103',C0102=60",
     "“专技低职任职年限”超过参加工作以来的年数，请检查", "C0102=12", "975"},
    {"OptSyZyjs", teacher + ",C0151='2000-05-01',A0111='1972-02-01',G0103=30",
     "“套改年限”太多，请检查“增加年限”和“出生日期”", "G0103=5", "1071"},
    // An ordinary worker needs no grade.
    {"OptSyptgr", "A0141='2003-05-01',G0144='11',C0125='24'", "652", "A0141='1990-08-01'", "822", "W"},
    {"OptJgptgr", "A0141='1990-08-01',G0144='11',C0125='14'", "610", "A0141='1994-08-01'", "586", "W"},
    {"OptSYjzgb", "A0141='1990-08-01',G0144='04',C0125='22'", "请填写“专业技术职务”",
     "C0147='0102',C0151='2000-05-01'", "1045", "W"},
    {"OptSyZyjs", "A0141='2005-08-01',C0125='26',C0170='0105'", "请填写“学历”，见习期工资由学历决定",
     "G0144='04'", "685"},
    // 735 after seven years; second place in a competition of level 110, then counted as the third one.
    {"Optydy", athlete + ",A3105='110'", "1485", "A3107='02'", "1405", "PW"},
    {"Optydy", athlete + ",A3105='105'", "1735", "A8115='1'", "2735", "PW"},
};

// Puts all fitting entries into one office and reforms them together, first as entered and then
// corrected. Beside each corrected person a second one is entered with the correction before his
// first reform; both must end with the same records, so that nothing of the mistaken reform stays
// behind.
void reformOffice(const QString& category, char program, const reform::Options& options) {
    testing::Office office(category);
    office.request.options = options;
    const common::SetTable main("A001", category);
    std::vector<std::pair<const Entry*, common::PersonKey>> persons;
    // Keeps a pointer to the entry beside the key of its person. The entries are a constant at
    // namespace scope, so the pointers hold, and they serve as keys of the hash below.
    for (const Entry& entry : entries)
        if (category == kindNamed(entry.kind).category && QString(entry.programs).contains(program))
            persons.emplace_back(&entry, enter(office.cn, main, entry.fields));
    // The expected member comes as a pointer to member, so that one pass can check both before and
    // after.
    const auto run = [&](const char* Entry::*due) {
        // Repeated in each run, because the persons for comparison are added between the two and
        // need the mark as well.
        office.cn.Execute("update " + main.name() + " set A0160='1' where isnull(A0101,'')=''");
        // The selection goes by the missing name, which keeps the sample's own people out. It also
        // takes in the persons for comparison on the second run.
        office.request.persons = "select B0110+A0100 from " + main.name() + " where isnull(A0101,'')=''";
        QHash<QString, QString> reasons;
        // Reasons are kept by the number of the person alone, which is enough within one category
        // of one office.
        for (const reform::LeftOut& each : reform::run(office.cn, office.request).leftOut)
            reasons[each.key.person] = each.reason;
        // The wage is the default of the lookup: who was left out shows his reason, and whoever
        // was reformed shows his amount. After a correction that can't be reformed, the reason
        // therefore wins over the wage of the first run.
        for (const auto& [entry, person] : persons)
            EXPECT_EQ(reasons.value(person.person, wageOf(office.cn, category, person)), entry->*due)
                << program << " " << entry->kind << " " << entry->correction;
    };
    // The first run must come before any correction, or there would be no earlier result for the
    // second run to replace.
    run(&Entry::before);
    QHash<const Entry*, common::PersonKey> right;  // entered rightly at the first try
    for (const auto& [entry, person] : persons) {
        const QString correction =
            QString("update %1 set %2 where A0100=?").arg(main.name(), entry->correction);
        // The same text of SQL changes both persons, bound to a different key each time, so that
        // their cards are equal when the second run starts.
        office.cn.Execute(correction, {person.person});
        right[entry] = enter(office.cn, main, entry->fields);
        office.cn.Execute(correction, {right[entry].person});
    }
    run(&Entry::after);
    // Where a reason is due, the person keeps records of his first run that the other one doesn't
    // have, so the comparison is for wages alone.
    for (const auto& [entry, person] : persons)
        if (QString(entry->after).toInt() > 0)
            EXPECT_EQ(rowsOf(office.cn, category, person), rowsOf(office.cn, category, right[entry]))
                << program << " " << entry->kind << " " << entry->correction;
}

// Each call builds an office of its own, so what Payreform did to a category can't influence what
// Staffbook finds there.
TEST(Entries, DecideTheWagesOfAnOffice) {
    for (const char* category : {"A001", "A002", "A021"}) {
        reformOffice(category, 'P', reform::payreform);
        reformOffice(category, 'S', reform::staffbook);
    }
}

// The wizard handles one person at a time, so the entries go through begin, reform, leaveReform
// and a second reform one after another. Instead of a second person, the same card is begun again
// for the comparison.
TEST(Entries, DecideTheWageOfANewcomer) {
    // The order of these three matters at the end of the test: the intake was given both
    // connections and must be destroyed before them.
    std::unique_ptr<testing::Office> office;
    ado::Connection calculation;
    std::unique_ptr<Intake> intake;
    for (const Entry& entry : entries) {
        if (!QString(entry.programs).contains('W')) continue;
        const newcomers::Kind& kind = kindNamed(entry.kind);
        // An office is costly to set up, so it serves as long as the category stays the same;
        // begin clears the way for the next person.
        if (!intake || intake->settings().PersonType != kind.category) {
            // The intake goes first because it works on both connections. The calculation must be
            // closed before it is opened on the new office.
            intake.reset();
            calculation.Close();
            office = std::make_unique<testing::Office>(kind.category);
            office->installation.open(calculation, "WageCalc");
            // Of the three businesses, Typeid picks the one of this category; its number and name
            // go into the settings.
            const ado::Recordset item = office->cn.Execute(
                "select BusinessID,BIName from GZ_BusinessItem where BusinessID in(9,10,11) and Typeid=?",
                {kind.category});
            intake = std::make_unique<Intake>(
                Intake::Place{calculation, office->cn, "SA", "李梅"},
                business::BusinessSettings::read(office->cn, int(item.row().integer(0)), item.row().text(1),
                                                 "C001", kind.category),
                Intake::ReformSettings{office->request.entries, office->request.sets});
        }
        const common::SetTable main = intake->table("A001");
        const auto begin = [&] {
            intake->begin(kind);
            const common::PersonKey person = enter(calculation, main, entry.fields);
            intake->enter(person, {});
        };
        // There is no where clause, so the calculation database must hold nobody but the newcomer.
        const auto correct = [&] {
            calculation.Execute("update " + main.name() + " set " + entry.correction);
        };
        // A refusal comes as an exception here, not in a list as in an office. Its text becomes
        // the result, so that both tests can share the same expectations.
        const auto wage = [&]() -> QString {
            try {
                intake->reform();
            } catch (const std::exception& reason) {
                return reason.what();
            }
            return wageOf(calculation, kind.category, intake->person());
        };
        begin();
        EXPECT_EQ(wage(), entry.before) << entry.kind << " " << entry.correction;
        // Back to the card before it is corrected, as an officer would go; the second reform then
        // has to replace what the first one filled in.
        intake->leaveReform();
        correct();
        EXPECT_EQ(wage(), entry.after) << entry.kind << " " << entry.correction;
        if (QString(entry.after).toInt() == 0) continue;
        // Taken as text now, because begin starts the same database over for the comparison.
        const std::string corrected = rowsOf(calculation, kind.category, intake->person());
        begin();
        correct();
        // The amount was checked above; this call is just for the records it leaves.
        wage();
        EXPECT_EQ(corrected, rowsOf(calculation, kind.category, intake->person()))
            << entry.kind << " " << entry.correction;
    }
}

}  // namespace
