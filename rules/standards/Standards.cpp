/*
 * Answers what the standards file says about wages, reform results and codes. StandardTable reads
 * rows when they are first asked for and holds them under a joined key; Standards keeps one such
 * table for each Standard and builds scales, post wages and translations on them. What was read
 * stays for the life of the object, so new contents show only in one that was opened after the
 * writing. Callers share an object by the path of its file.
 */
#include "standards/Standards.h"

#include <QDir>
#include <QFileInfo>

#include "standards/Codes.h"
#include "standards/RaiseRate.h"
#include "standards/StandardsFile.h"

namespace standards {

namespace {

constexpr Standard fieldClasses{
    "sm_wage_fieldname_codeid", "FieldName", "codeid,Business_CodeId", "", {}, Standard::Codes};
constexpr Standard businessCodes{"Sm_Wage_Business_Code", "codeid,code", "business_code", "", {},
                                 Standard::Codes};
// The same table as above, read the other way round. It is a Standard of its own because the rows
// are held by key, and the keys differ.
constexpr Standard databaseCodes{
    "Sm_Wage_Business_Code", "Business_codeId,business_code", "code,Description", "", {}, Standard::Codes};

}  // namespace

QString StandardTable::getKey(const QStringList& key) const {
    QString joined;
    joined.reserve(12);
    for (const QString& part : key) {
        if (!joined.isEmpty()) joined += '-';
        // Both the rows read and the keys asked for pass through here, so they meet in one form:
        // 11, 5 and 3 become 11-05-03.
        joined += standard_.reading == Standard::Codes ? part.trimmed().toUpper() : two(part);
    }
    return joined;
}

QString StandardTable::getStandard(const QStringList& key, int value) {
    const QStringList found = row(key);
    // The value counts the columns named in the standard from 0; for a post of an institution 1 is
    // the amount for geological field staff.
    return found.isEmpty() ? QString(standard_.missing) : found[value];
}

QStringList StandardTable::row(const QStringList& asked) {
    QStringList key = asked;
    // With limits of 0, 48 and 16 the key 11, 60, 20 is looked up as 11, 48, 16. A limit of 0
    // leaves its part alone.
    for (int i = 0; i < asked.size(); ++i)
        if (standard_.most[i] > 0 && number(asked[i]) > standard_.most[i])
            key[i] = QString::number(standard_.most[i]);
    const QString wanted = getKey(key);
    const auto known = rows_.constFind(wanted);
    if (known != rows_.constEnd()) return *known;
    // Once the whole table was read, a key that isn't held has no row, and the file needn't be
    // asked again.
    if (allLoaded_) return {};
    if (standard_.reading == Standard::ByKey)
        loadStandard(key);
    else
        loadAllStandard();
    return rows_.value(wanted);
}

bool StandardTable::isEmpty() {
    // A table read by key may hold nothing yet although the file has rows, so the file itself is
    // asked.
    if (standard_.reading == Standard::ByKey)
        return !file_.value(QString("Select top 1 1 From ") + standard_.table).isValid();
    if (!allLoaded_) loadAllStandard();
    return rows_.isEmpty();
}

// Of several rows for a key the first one holds.
void StandardTable::loadAllStandard() {
    // The column lists are split by their commas: "JB,DC" makes two keys.
    const int keys = QString(standard_.keys).count(',') + 1,
              values = QString(standard_.values).count(',') + 1;
    QHash<QString, QStringList> rows;
    const ado::Recordset all = file_.Execute(QString("Select %1,%2 From %3 Order By %1,%2")
                                                 .arg(standard_.keys, standard_.values, standard_.table));
    for (const ado::Row row : all) {
        QStringList key, found;
        for (int i = 0; i < keys; ++i) key << row.text(i);
        for (int i = 0; i < values; ++i) found << row.text(keys + i);
        if (const QString joined = getKey(key); !rows.contains(joined)) rows.insert(joined, found);
    }
    // Rows and flag are set after the loop, so a failure while reading leaves the table as not
    // loaded.
    rows_ = rows;
    allLoaded_ = true;
}

void StandardTable::loadStandard(const QStringList& key) {
    const QString asked = key.join('-');
    // Keys without a row are remembered, which saves a query at each repetition.
    if (absent_.contains(asked)) return;
    // A shorter key compares just its leading columns, while the order goes by all key columns. So
    // post and reform years alone find the row with the lowest years in post.
    const QStringList columns = QString(standard_.keys).split(',').mid(0, key.size());
    QVariantList parts;
    for (const QString& part : key) parts << part.trimmed();
    const ado::Recordset found = file_.Execute(QString("Select top 1 %1,%2 From %3 Where %4=? Order By %5")
                                                   .arg(columns.join(','), standard_.values, standard_.table,
                                                        columns.join("=? And "), standard_.keys),
                                               parts);
    if (found.RecordCount() == 0) {
        absent_.insert(asked);
        return;
    }
    QStringList texts;
    for (size_t i = 0; i < found.columns().size(); ++i) texts << found.at(0).text(int(i));
    rows_.insert(getKey(texts.mid(0, key.size())), texts.mid(key.size()));
}

namespace {

QString pathIn(const QString& folder) {
    return QDir::cleanPath(folder + "/" + fileName);
}

std::weak_ptr<Standards>& openedFile(const QString& path) {
    // Weak pointers let the file close with its last holder; an entry that has run out is replaced
    // at the next opening.
    static QHash<QString, std::weak_ptr<Standards>> files;
    return files[path];
}

}  // namespace

std::shared_ptr<Standards> Standards::open(ado::Connection& installation) {
    const QString folder = QFileInfo(installation.file(fileName)).path();
    // After a writing the shared object is let go, or the next caller would get the rows read
    // before it. Those who still hold it keep the former values.
    if (refreshFile(installation)) openedFile(pathIn(folder)).reset();
    return open(folder);
}

std::shared_ptr<Standards> Standards::open(const QString& folder) {
    const QString path = pathIn(folder);
    if (const auto held = openedFile(path).lock()) return held;
    const auto opened = std::make_shared<Standards>(path);
    openedFile(path) = opened;
    return opened;
}

Standards::Standards(const QString& path) {
    file_.OpenFile(path);
    (*this)[fieldClasses].row({""});  // a file that can't be read shows here
}

StandardTable& Standards::operator[](const Standard& standard) {
    // Tables are found by the address of their Standard, which has to outlive this object; a
    // temporary one won't do. References stay valid when further tables are added, as a std::map
    // doesn't move its elements.
    return tables_.try_emplace(&standard, file_, standard).first->second;
}

QString Standards::reformed(const QString& post, const QString& reformYears, const QString& yearsInPost) {
    // For the two lowest posts the years in post don't matter.
    const bool lowest = post == "11" || post == "12";
    return (*this)[JgGwyTgb].getStandard(lowest ? QStringList{post, reformYears}
                                                : QStringList{post, reformYears, yearsInPost});
}

QString Standards::raised(const Standard& standard, const QString& code, bool teacherOrNurse) {
    StandardTable& table = (*this)[standard];
    const bool known = table.holds({code});
    const QString money = table.getStandard({code});
    if (teacherOrNurse) return QString::number(addTenPercent(money));
    return known ? money : QString::number(number(money));
}

namespace {

// The steps of a grade end where the table has no further wage.
std::vector<double> stepsOf(StandardTable& table, const QStringList& grade) {
    std::vector<double> wages;
    while (true) {
        // Steps count from 1 and the vector from 0, so step 1 stands at index 0. A missing row
        // answers "0", which ends the loop.
        const double wage = amount(table.getStandard(grade + QStringList{two(int(wages.size()) + 1)}));
        if (wage <= 0) return wages;
        wages.push_back(wage);
    }
}

}  // namespace

const Grades& Standards::grades() {
    if (!grades_) {
        Grades::Wages wages;
        for (int grade = 1; grade <= 27; ++grade) wages[grade] = stepsOf((*this)[JgGwyJbGzbz], {two(grade)});
        grades_.emplace(std::move(wages));
    }
    return *grades_;
}

const Grades& Standards::technicalGrades() {
    if (!technicalGrades_) {
        Grades::Wages wages;
        for (int grade = 11; grade < ordinaryWorker; ++grade)
            wages[grade] = stepsOf((*this)[JgJsgrGwGzbz], {two(grade)});
        // The table of ordinary workers has no grade, so its key is the step alone; here they
        // stand as 16 behind the grades 11 to 15.
        wages[ordinaryWorker] = stepsOf((*this)[JgPtgrGwGzbz], {});
        technicalGrades_.emplace(std::move(wages), Grades::Held);
    }
    return *technicalGrades_;
}

QString Standards::postWage(const QString& post, const QString& leading) {
    // Whatever isn't "1", an empty text included, is looked up as "3", not leading.
    return (*this)[JgGwyZwGzbz].getStandard({post, leading.trimmed() == "1" ? "1" : "3"});
}

namespace {

// The code class of a field; a field without one stands for itself.
QString classOf(StandardTable& fields, const QString& field, int value) {
    // Value 0 gives the class of the database codes, value 1 that of the business codes.
    const QString name = field.trimmed().toUpper();
    const QStringList classes = fields.row({name});
    return classes.isEmpty() ? name : classes[value].trimmed();
}

QString translated(StandardTable& codes, const QString& codeClass, const QString& code) {
    // An empty class, a missing row and an empty translation all lead back to the given code.
    const QString other = codeClass.isEmpty() ? QString() : codes.row({codeClass, code}).value(0).trimmed();
    return other.isEmpty() ? code : other;
}

}  // namespace

QString Standards::getBusinessCode(const QString& field, const QString& code) {
    StandardTable& codes = (*this)[businessCodes];
    if (codes.isEmpty() || code.trimmed().isEmpty()) return code;
    return translated(codes, classOf((*this)[fieldClasses], field, 0), code);
}

QString Standards::getDBCode(const QString& field, const QString& businessCode) {
    StandardTable& codes = (*this)[databaseCodes];
    return codes.isEmpty() ? businessCode
                           : translated(codes, classOf((*this)[fieldClasses], field, 1), businessCode);
}

QString Standards::getBusinessDescription(const QString& field, const QString& businessCode) {
    const QString codeClass = classOf((*this)[fieldClasses], field, 1);
    // Unlike a code, a description that isn't found comes back empty, not as the given code.
    return codeClass.isEmpty() ? businessCode
                               : (*this)[databaseCodes].row({codeClass, businessCode}).value(1);
}

}  // namespace standards
