/*
 * Fills a database with sample units and persons, either the described ones from resources or any
 * number of generated ones. Both ways end in Writer::write(), which has career() work out the wage
 * changes and turns person and changes into rows of the sets. The rows gather in a batch that is
 * written at every thousandth number and by finish(), which also stores the next free number.
 * Units come before persons: createManyPersons() spreads its persons over the departments that
 * createManyUnits() adds.
 */
#include <QRandomGenerator>
#include <QRegularExpression>
#include <optional>

#include "ado/Connection.h"
#include "common/Initials.h"
#include "database/Amounts.h"
#include "database/Batch.h"
#include "database/Careers.h"
#include "database/Create.h"
#include "database/Dictionary.h"
#include "database/Lives.h"

namespace database {

namespace {

// Reads a line of at least seven words parted by spaces: category, unit or department, name, sex,
// birth, month of starting, education. Further words are options or posts, in any order except
// that posts are kept as they come.
Person readPerson(const QString& line) {
    const QStringList words = line.split(' ', Qt::SkipEmptyParts);
    Person person;
    person.category = words[0];
    // A longer code is that of a department and begins with its unit: 010202 lies in 0102. A code
    // of four characters leaves the department empty.
    person.unit = words[1].left(4);
    person.department = words[1].size() > 4 ? words[1] : "";
    person.name = words[2];
    person.sex = words[3];
    person.birth = QDate::fromString(words[4], "yyyy-MM-dd");
    // The line gives year and month only, so work starts on the first day.
    person.start = QDate::fromString(words[5] + "-01", "yyyy-MM-dd");
    person.education = words[6];
    for (const QString& word : words.mid(7)) {
        // What follows the first @ or =. The word 207@2001 gives the year 2001 here and the post
        // 207 in the last branch.
        const QString value = word.section(QRegularExpression("[@=]"), 1);
        if (word.startsWith("until="))
            person.until = value.toInt();
        else if (word.startsWith("left="))
            person.left = value.toInt();
        else if (word.startsWith("retired="))
            person.left = lastAssessment(), person.leftMonth = value.toInt();
        else if (word.startsWith("group="))
            person.group = value;
        else if (word.startsWith("station="))
            person.station = value;
        else if (word.startsWith('!'))
            person.results[value.toInt()] = word.mid(1, 2);
        else
            person.posts.push_back({value.toInt(), word.section('@', 0, 0)});
    }
    // Comes after the options, since it depends on them. Somebody without any post gets the first
    // one in the year of confirmation; an athlete, or somebody whose confirmation lies after the
    // last year wanted, stays without.
    if (const int year = person.confirmed().year();
        person.posts.empty() && !person.isAthlete() && year <= person.until)
        person.posts.push_back({year, person.firstPost()});
    return person;
}

// Writes the sets of one person after the other.
class Writer {
  public:
    // Continues from the number stored in the database, so persons that are already there keep
    // theirs.
    explicit Writer(ado::Connection& cn, bool lives) : cn_(cn), codes_(cn), lives_(lives) {
        number_ = cn.value("select pNumber from sr_pno").toLongLong();
    }

    // Writes one person under the current number. Key and category are set first, because every
    // insert below uses them. At most mostChanges of the wage changes are written, the latest
    // ones.
    void write(const Person& person, size_t mostChanges = 1000) {
        key_ = {{"B0110", person.unit},
                {"A0100",
                 person.unit.rightJustified(20, '0') + QString::number(number_).rightJustified(10, '0')}};
        category_ = person.category;
        std::vector<WageChange> changes = career(person);
        // Has to see all changes: it takes the first one for the result of the reform, and the
        // lines below may erase that.
        main(person, changes);
        if (changes.size() > mostChanges)
            changes.erase(changes.begin(), changes.end() - qsizetype(mostChanges));
        education(person);
        posts(person);
        if (person.isAthlete()) competition(person);
        assessments(person);
        life(person);
        wages(changes);
        // The number moves on only after all sets of the person are queued, as key, identity
        // number and invented details depend on it.
        if (++number_ % 1000 == 0) rows_.write(cn_);
    }

    // Must follow the last person: rows since the last full thousand are still waiting, and the
    // stored numbers would otherwise be given again.
    void finish() {
        rows_.write(cn_);
        for (const char* name : {standard, calculation})
            cn_.Execute("update " + QString(name) + "..sr_pno set pNumber=?", {number_});
    }

  private:
    // Columns that the category doesn't have are passed over.
    void insert(const QString& set, int id, bool current, const Columns& columns) {
        const QStringList& known = columnsOf(set);
        QString names = "ID,Status,Status2", marks = "?,?,?";
        QVariantList values{id, current ? "1000000000" : "0000000000", ""};
        for (const Columns* each : {&std::as_const(key_), &columns})
            for (const auto& [name, value] : *each) {
                // The key columns are exempt from the check and go into every row.
                if (each == &columns && !known.contains(name)) continue;
                names += ',' + name;
                marks += ",?";
                values << value;
            }
        rows_.add("insert into " + set + category_ + "(" + names + ") values(" + marks + ")", values);
    }
    // An empty list means that the category doesn't have the set, which education(), assessments()
    // and life() ask for. The result refers into columns_, so looking up another set may
    // invalidate it.
    const QStringList& columnsOf(const QString& set) {
        QStringList& known = columns_[set + category_];
        // The dictionary is searched at the first use of a table; later calls find the names in
        // the cache.
        if (known.isEmpty())
            for (const Set& each : dictionary().sets)
                if (each.id == set)
                    for (const Field& field : each.fields)
                        if (field.categories.contains(category_)) known << field.name;
        return known;
    }

    // Identity numbers begin with a region that doesn't exist.
    QString identity(const Person& person) const {
        const QString digits =
            "990101" + person.birth.toString("yyyyMMdd") +
            QString::number(number_ % 500 * 2 + (person.sex == "1")).rightJustified(3, '0');
        int sum = 0;
        // The check digit of Chinese identity numbers: the weights are powers of two modulo 11,
        // from 7 for the first digit to 2 for the last, and the remainder of the sum picks the
        // character. A remainder of 2 gives X.
        for (int i = 0; i < 17; ++i) sum += digits[i].digitValue() * ((1 << (17 - i)) % 11);
        return digits + "10X98765432"[sum % 11];
    }

    void main(const Person& person, const std::vector<WageChange>& changes) {
        Columns columns{{"A0101", person.name},
                        {"A0107", person.sex},
                        {"A0111", person.birth},
                        {"A0191", common::initials(person.name)},
                        {"Y0101", common::initials(person.name)},
                        {"E0122", person.department},
                        {"M9021", person.station},
                        {"C0139", identity(person)},
                        {"A0141", person.start},
                        {"G0144", person.education},
                        {"C0163", 0},
                        {"G0103", 0},
                        {"G0104", 0},
                        {"A8100", person.group},
                        {"C0125", kindOf(person, changes)}};
        columns << origin(person, int(number_));
        // Persons of this category need at least one post here.
        if (person.category == "A023") columns << std::pair{QString("C9587"), QVariant(person.posts[0].post)};
        if (person.left)
            columns << std::pair{QString("G0124"), QVariant(QDate(person.left, person.leftMonth, 1))};
        // Only those who worked before the reform have a record of it. Without any change the
        // record describes just the state before.
        if (person.start < QDate(2006, 7, 1))
            columns << reformRecord(person, changes.empty() ? nullptr : &changes.front());
        if (person.isAthlete()) columns << Columns{{"A3104", "101"}, {"A3105", "113"}};
        if (person.isAthlete() && !changes.empty())
            columns << Columns{{"E0104", "01"},
                               {"A3102", standards::athleteSteps[0]},
                               {"A3103", provincialWinner},
                               {"C0174", standards::athleteSteps[0] + provincialWinner}};
        insert("A001", int(number_ * 100), true, columns);
    }
    // Takes the person by value, because the last year is altered for the second calculation.
    // Somebody without changes gets the kind that a career up to 2006 ends with, which therefore
    // must have at least one entry.
    static QString kindOf(Person person, const std::vector<WageChange>& changes) {
        if (!changes.empty()) return changes.back().kind;
        person.until = 2006;
        return career(person).back().kind;
    }

    void education(const Person& person) {
        if (columnsOf("A004").isEmpty()) return;
        // The date of graduation is the same 1 July at which resume() ends the studies.
        insert("A004", 100, true,
               school(person, int(number_)) + Columns{{"A0405", person.education},
                                                      {"A0430", QDate(person.start.year(), 7, 1)},
                                                      {"A0440", person.education == "00"   ? "2"
                                                                : person.education == "01" ? "3"
                                                                : person.education <= "04" ? "4"
                                                                                           : ""}});
    }

    void posts(const Person& person) {
        int id = 0;
        // Who started after the reform has no post before the end of probation.
        const QDate confirmed = person.start < QDate(2006, 7, 1) ? QDate() : person.confirmed();
        for (const Person::Appointment& each : person.posts) {
            id += 100;
            // Records are numbered 100, 200 and so on; with three posts the one with 300 is
            // current.
            const bool current = id == int(person.posts.size()) * 100;
            const QDate date = std::max(QDate(each.year, 5, 1), confirmed);
            // Counts both the year of the appointment and the one after the last assessment: a
            // post of 2006 with a last assessment in 2010 gives 2011 - 2006 + 1 = 6.
            const int years = lastAssessment() + 1 - each.year + 1;
            // Each category keeps its posts in a set of its own. The previous post in E0727 comes
            // from the record number: 300 / 100 - 2 = 1 is the second post, and the first record
            // has none. For A021 the last digit is turned round, 0201 giving 4 and 0204 giving 1,
            // with 0205 apart as 6.
            if (category_ == "A001")
                insert("A007", id, current,
                       {{"A0707", date},
                        {"A0724", each.post.mid(1)},
                        {"C0716", "2" + each.post.mid(1)},
                        {"C0703", years},
                        {"E0705", each.post.startsWith('1') ? "1" : "3"},
                        {"E0727", id > 100 ? person.posts[size_t(id / 100 - 2)].post.mid(1) : QVariant()}});
            else if (category_ == "A021")
                insert("A013", id, current,
                       {{"A1305", each.post == "0205" ? "6" : QString::number(5 - each.post.toInt() % 10)},
                        {"C1301", date},
                        {"G1301", years}});
            else if (category_ == "A002")  // one department is in compulsory education
                insert("A030", id, current,
                       {{"C3001", postClass(each.post)},
                        {"C3002", date},
                        {"C3008", each.post},
                        {"C3010", person.department == "010202" ? "01" : "02"}});
        }
    }
    // Class of a professional post; management posts and workers keep their grade.
    static QVariant postClass(const QString& post) {
        const int grade = post.mid(1).toInt();
        if (!post.startsWith('2')) return post;
        // So 207 falls into 202, 210 into 203 and 212 into 204.
        return grade <= 4 ? "201" : grade <= 7 ? "202" : grade <= 10 ? "203" : grade <= 12 ? "204" : "205";
    }

    // Winner of a provincial championship.
    void competition(const Person& person) {
        const QDate date = person.start.addMonths(10);
        // C2111 and C2112 carry the same codes as A3105 and A3104 in main() and have to agree with
        // them.
        insert("A021", 100, true,
               {{"C2107", date},
                {"C2111", "113"},
                {"C2112", "101"},
                {"C2113", "01"},
                {"C2114", "01"},
                {"C2117", "0"}});
    }

    void assessments(const Person& person) {
        if (columnsOf("A025").isEmpty()) return;
        // One record a year, from 2003 at the earliest. Who started in 2005 has 2005 as record 100
        // and 2006 as 200; who started after the last assessment has none.
        const int first = std::max(2003, person.start.year());
        for (int year = first; year <= lastAssessment(); ++year)
            insert("A025", (year - first + 1) * 100, year == lastAssessment(),
                   {{"A2510", QDate(year, 12, 1)}, {"A2520", person.result(year)}});
    }

    // Résumé, family and photo; generated persons do without.
    void life(const Person& person) {
        if (columnsOf("A036").isEmpty() || !lives_) return;
        const auto add = [&](const char* set, const std::vector<Columns>& records) {
            for (size_t i = 0; i < records.size(); ++i)
                insert(set, int(i + 1) * 100, i + 1 == records.size(), records[i]);
        };
        // A023 is a set here, not the category of that name in main().
        add("A023", resume(person, int(number_), codes_));
        add("A036", family(person, int(number_)));
        // The picture is stored as its type, a zero byte and then the content of the file. Unit
        // and person are taken from the key by position.
        rows_.add(
            "insert into Amedia" + category_ + "(B0110,A0100,caption1,ole1) values(?,?,'照片',?)",
            {key_[0].second, key_[1].second, "jpg" + QByteArray(1, '\0') + resourceBytes(photoOf(person))});
    }

    // Each change gives two records with the same number, the circumstances in A055 and the
    // amounts in A058.
    void wages(const std::vector<WageChange>& changes) {
        int id = 0, before = 0;
        for (const WageChange& change : changes) {
            id += 100;
            // Compares addresses, which works because the loop refers to the elements themselves
            // and doesn't copy them.
            const bool current = &change == &changes.back();
            const QString date = change.date.toString("yyyy-M-d");
            insert("A055", id, current,
                   {{"A5510", change.kind},
                    {"A5515", change.reason},
                    {"A5545", change.date},
                    {"C5502", std::max(2007, change.date.year())},
                    {"E5504", change.gradeYear ? QString::number(change.gradeYear) : QVariant()},
                    {"E5507", change.stepYear ? QString::number(change.stepYear) : QVariant()},
                    // Only a post that lifted the scale has a year ahead.
                    {"E5511", change.stepYear > change.date.year() ? "16" : "17"},
                    {"M5503", "1"},
                    {"M5510", "李梅"},
                    {"M5511", date},
                    {"M5524", "1"}});
            Columns wage = change.wage;
            // The rise against the change before: totals of 1000 and 1080 give 0 and 80. The first
            // one written has nothing to compare with, even if earlier changes were erased.
            wage << std::pair{"E5845", QVariant(change.date)}
                 << std::pair{"E5881", QVariant(before ? change.total - before : 0)}
                 << std::pair{"M5803", QVariant("1")} << std::pair{"M5824", QVariant("1")};
            insert("A058", id, current, wage);
            before = change.total;
        }
    }

    ado::Connection& cn_;
    // Rows that wait for the next write.
    Batch rows_;
    common::CodeBook codes_;
    bool lives_;
    qint64 number_ = 1;
    QString category_;
    // Unit first, then person; life() relies on this order.
    Columns key_;
    QHash<QString, QStringList> columns_;
};

}  // namespace

void createSampleUnits(ado::Connection& cn) {
    cn.Execute(resource("sample.sql"));
    // Names are read from sr_department for all three tables, and the code finds the matching row
    // in each.
    for (const char* table : {"sr_department", "dep_LI", "dep_WANG"})
        for (const ado::Row row : cn.Execute("select code,description from sr_department"))
            cn.Execute("update " + QString(table) + " set spell=? where code=?",
                       {common::initials(row.text(1)), row.text(0)});
}

void createSamplePersons(ado::Connection& cn) {
    Writer writer(cn, true);
    // Lines that begin with anything but A, the first letter of the categories, are passed over.
    for (const QString& line : resource("persons.txt").split('\n'))
        if (line.startsWith('A')) writer.write(readPerson(line));
    writer.finish();
}

// About five hundred persons a unit, in four departments.
void createManyUnits(ado::Connection& cn, int persons) {
    // Adds a unit or department along with its record in B001C001. The code carries the tree:
    // 012101 lies under 0121, on level 6 / 2 = 3.
    const auto add = [&](const QString& code, const QString& kind, const QString& name, int order) {
        cn.Execute(
            "insert into "
            "sr_department(code,codeid,pptr,cptr,codelevel,description,shortname,dtype,flag,unitflag,"
            "privilege,spell) "
            "values(?,?,?,?,?,?,?,'C001',?,?,'1',?)",
            {code, kind, code.chopped(2), kind == "UN" ? "1" : "0", code.size() / 2, name, name, order,
             kind == "UN" ? "1" : "", common::initials(name)});
        cn.Execute(
            "insert into B001C001(B0110,ID,Status,Status2,B0105,D0103) values(?,100,'1000000000','',?,'0')",
            {code, name});
    };
    // 2300 persons make 4 units, 0121 to 0124. At 79 units the code reaches 0199, the last with
    // two digits for the unit.
    const int units = std::clamp(persons / 500, 1, 79);
    for (int unit = 1; unit <= units; ++unit) {
        const QString code = "01" + two(unit + 20);
        add(code, "UN", QString("第%1单位").arg(unit), unit + 20);
        for (int i = 1; i <= 4; ++i) add(code + two(i), "UM", QString("第%1科").arg(i), i);
    }
    // The top unit now has others below it.
    cn.Execute("update sr_department set cptr='1' where code='01'");
    // The users of the sample have no rights on them.
    for (const ado::Row user : cn.Execute("select name from sysobjects where name like 'dep[_]%'")) {
        // Copies only the codes that the table lacks, so rows it already has keep their rights.
        // The range below then covers just the added units and their departments.
        cn.Execute("insert into " + user.text(0) +
                   " select * from sr_department where code not in (select code from " + user.text(0) + ")");
        cn.Execute("update " + user.text(0) + " set privilege='0' where code>='0121' and code<'02'");
    }
}

void createManyPersons(ado::Connection& cn, int count, const QString& category) {
    static const QString family = "王李张刘陈杨赵黄周吴徐孙胡朱高林何郭马罗",
                         given = "伟芳敏静丽强磊军洋勇艳杰娟涛明超秀霞平刚";
    // Posts that follow each other: civil servants, then professional staff, managers and workers.
    const std::vector<QStringList> careers =
        category == "A002"
            ? std::vector<QStringList>{{"212", "210", "207"}, {"109", "108", "107"}, {"305", "304", "303"}}
            : std::vector<QStringList>{{"211", "210", "209"}};
    // Every draw moves the sequence on, so an additional one changes all persons after it.
    QRandomGenerator chance(2006);  // the same persons each time
    const auto one = [&](const QString& from) { return from[chance.bounded(int(from.size()))]; };
    QStringList departments;
    // Six characters are a department, four a unit. At least one department must exist, since
    // their count is a divisor below.
    for (const ado::Row row : cn.Execute("select code from sr_department where code>='0121' and len(code)=6"))
        departments << row.text(0);
    // Generated persons do without résumé, family and photo.
    Writer writer(cn, false);
    constexpr int inMemory = 10'000;  // whose pages wait for a commit
    std::optional<ado::Transaction> portion;
    for (int i = 0; i < count; ++i) {
        if (i % inMemory == 0) {
            // The portion before is committed before the next one begins on the same connection.
            // Rows still in the batch at that moment simply go into a later portion.
            if (portion) portion->commit();
            portion.emplace(cn);
        }
        Person person;
        person.category = category;
        person.department = departments[i % departments.size()];
        person.unit = person.department.left(4);
        person.name = QString(one(family)) + one(given) + one(given);
        person.sex = QString::number(1 + i % 2);
        // From 1985 to 2002, so all of them worked before the reform and get a record of it.
        const int start = 1985 + chance.bounded(18);
        person.start = QDate(start, 8, 1);
        // Born 22 years before the start; days up to 28 exist in every month.
        person.birth = QDate(start - 22, 1 + chance.bounded(12), 1 + chance.bounded(28));
        person.education = two(4 + chance.bounded(2));
        // Careers take turns, so persons 0, 3 and 6 share one in A002.
        const QStringList& posts = careers[size_t(i) % careers.size()];
        person.posts = {{start, posts[0]},
                        {start + 4 + chance.bounded(4), posts[1]},
                        {2008 + chance.bounded(8), posts[2]}};
        if (category == "A002") person.until = 2005;
        // The last eight wage changes are enough here.
        writer.write(person, 8);
    }
    // Comes before the commit, so that the remaining rows and the next number belong to the last
    // portion. With a count of 0 there is no portion to commit.
    writer.finish();
    if (portion) portion->commit();
}

}  // namespace database
