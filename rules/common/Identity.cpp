/*
 * Checks identity numbers and looks in the main records for others who may be the same person.
 * identityDoubts gathers typed names, birthdays and numbers by person, has othersLike search for
 * them, and lets Identity::mistake judge a number by itself and against the birthday. Both
 * searches end in othersIn, which joins a table of the persons asked about with the main records
 * of one category and words the hits by the user's rights.
 */
#include "common/Identity.h"

#include <QRegularExpression>

#include "common/Categories.h"
#include "common/CodeBook.h"
#include "common/Tables.h"
#include "common/WorkTable.h"

namespace common {

namespace {

// The last character of a number proves the others.
QChar proofOf(const QString& number) {
    int sum = 0;
    // The weights are powers of two modulo 11, from 7 for the first digit to 2 for the
    // seventeenth. The remainder of the sum picks the character: 2 gives X. The caller must have
    // made sure that there are 17 digits.
    for (int i = 0; i < 17; ++i) sum += number[i].digitValue() * ((1 << (17 - i)) % 11);
    return "10X98765432"[sum % 11];
}

}  // namespace

Identity::Identity(const Values& main)
    : name(main.value("A0101").toString().trimmed()),
      number(main.value("C0139").toString().trimmed().toUpper()),
      birthday(main.value("A0111").toDate()) {}

QString Identity::mistake() const {
    static const QRegularExpression form("^[0-9]{17}[0-9X]$"), former("^[0-9]{15}$");
    if (number.isEmpty()) return {};
    const bool isFormer = former.match(number).hasMatch();
    if (!isFormer && !form.match(number).hasMatch()) return "身份证号应为18位";
    // A number of 15 digits has a year of two, so 520307 becomes 19520307. It has no check
    // character either, which leaves the date as its only test beyond the form.
    const QDate born = QDate::fromString(isFormer ? "19" + number.mid(6, 6) : number.mid(6, 8), "yyyyMMdd");
    // The first may stand for its month.
    const bool isMonth = birthday.day() == 1 && birthday == QDate(born.year(), born.month(), 1);
    // A birthday of 1952-03-01 agrees with a number of any day in March 1952. Without a birthday
    // this comparison is skipped.
    if (birthday.isValid() && born != birthday && !isMonth) return "身份证号与出生日期不符";
    return isFormer || number.back() == proofOf(number) ? "" : "身份证号有错，校验码不符";
}

bool Identity::isAnother(const Identity& other) const {
    // A value missing on either side is no difference. A corrected name or number alone doesn't
    // make another person: the name must differ, and the number or the birthday with it.
    const auto differ = [](const auto& one, const auto& two) {
        return one != two && one != std::decay_t<decltype(one)>() && two != std::decay_t<decltype(two)>();
    };
    return differ(name, other.name) && (differ(number, other.number) || differ(birthday, other.birthday));
}

namespace {

// "m" are main records, "w" rows of a table with other persons.
QStringList othersIn(ado::Connection& cn, const Rights& rights, const CodeBook& codes,
                     const QString& category, const QString& who, const QStringList& same) {
    const SetTable main("A001", category);
    QStringList queries;
    // Each condition is a query of its own, and the union lists somebody who meets two of them
    // once.
    for (const QString& each : same)
        queries << "select m.A0100 from " + main.name() + " m inner join " + who +
                       " w on w.A0100<>m.A0100 and " + each;
    // A hit beyond the user's rights is still reported, but without name or unit. An empty clause
    // shows him the whole category; 1=0 hides everybody in it when he lacks the category.
    const QString clause = rights.TYPE_PRIV.has(category) ? rights.clause(main) : "1=0",
                  seen = clause.isEmpty() ? "1" : "case when " + clause + " then 1 else 0 end";
    QStringList out;
    for (const ado::Row row : cn.Execute("select A0101,B0110," + seen + " from " + main.name() +
                                         " where A0100 in (" + queries.join(" union ") + ") order by ID"))
        out << (row.integer(2) == 0 ? QString("其他单位或类别的一名人员")
                                    : row.text(0).trimmed() + "（" + codes.description("UN", row.text(1)) +
                                          "，" + categoryName(cn, category) + "）");
    return out;
}

QStringList categoriesWithNumbers(ado::Connection& cn) {
    QStringList out = categoriesWith(cn, "A001");
    out.removeIf(
        [&](const QString& category) { return !hasColumn(cn, SetTable("A001", category).name(), "C0139"); });
    return out;
}

}  // namespace

QStringList othersWithNumbers(ado::Connection& cn, const Rights& rights, const QString& table,
                              const QString& where) {
    const CodeBook codes(cn);
    QStringList out;
    // The condition is appended right after "w.", so it must begin with a column of the given
    // table.
    for (const QString& category : categoriesWithNumbers(cn))
        out << othersIn(cn, rights, codes, category, table,
                        {"w.C0139=m.C0139 and w.C0139<>'' and w." + where});
    return out;
}

QStringList othersLike(ado::Connection& cn, const Rights& rights, const SetTable& main,
                       const QMap<QString, Values>& typed) {
    std::vector<QVariantList> rows;
    for (const auto& [person, values] : typed.asKeyValueRange()) {
        const Identity now(values);
        // Empty texts become NULL, which equals nothing in SQL: two missing numbers don't match,
        // and the updates below can tell the gaps.
        const auto text = [](const QString& typed) { return typed.isEmpty() ? QVariant() : typed; };
        if (!now.name.isEmpty() || !now.number.isEmpty() || now.birthday.isValid())
            rows.push_back({person, text(now.number), text(now.name),
                            now.birthday.isValid() ? now.birthday.startOfDay() : QVariant()});
    }
    if (rows.empty()) return {};
    const WorkTable who(cn, "Who");
    cn.Execute("create table " + who +
               "(A0100 varchar(30),C0139 varchar(18),A0101 varchar(50),A0111 datetime)");
    cn.WriteRows("insert into " + who + " values(?,?,?,?)", rows);
    // Name and birthday match as a pair only, so whoever had one of them typed gets the other from
    // the stored record. Somebody new has no record there and keeps the gap.
    for (const auto& [field, other] : {std::pair("A0101", "A0111"), std::pair("A0111", "A0101")})
        cn.Execute(QString("update w set %1=m.%1 from %3 w inner join %4 m on m.A0100=w.A0100 where w.%1 is "
                           "null and w.%2 is not null")
                       .arg(field, other, who, main.name()));
    const CodeBook codes(cn);
    QStringList out;
    for (const QString& category : categoriesWithNumbers(cn))
        out << othersIn(cn, rights, codes, category, who,
                        {"w.C0139=m.C0139", "w.A0101=m.A0101 and w.A0111=m.A0111"});
    // Numbers typed in the same go aren't in the main records yet, so they are compared with each
    // other as well.
    if (rows.size() > 1)  // one number for several
        out << othersIn(cn, rights, codes, main.category(), who,
                        {"w.C0139=(select o.C0139 from " + who + " o where o.A0100=m.A0100)"});
    // Somebody found in both searches is listed once; hits without a name shrink to a single line
    // too.
    out.removeDuplicates();
    return out;
}

IdentityDoubts identityDoubts(ado::Connection& cn, const Rights& rights, const QString& category,
                              const QVector<Change>& changes) {
    static const QStringList fields{"A0101", "A0111", "C0139"};
    QMap<QString, Values> typed;  // who isn't stored yet has no code
    for (const Change& change : changes)
        if (change.field.set == "A001" && fields.contains(change.field.name))
            typed[change.row.id == 0 ? "" : change.row.person.person][change.field.name] = change.after;
    if (typed.isEmpty()) return {};
    const SetTable main("A001", category);
    IdentityDoubts out{{}, othersLike(cn, rights, main, typed)};
    for (auto [person, his] : typed.asKeyValueRange()) {
        // A new name alone can't contradict a number.
        if (!his.contains("C0139") && !his.contains("A0111")) continue;
        // For a single stored person the half that wasn't typed comes from his record, so that a
        // new birthday is held against the stored number. With several persons the typed values
        // alone are compared.
        if (typed.size() == 1 && !person.isEmpty())
            for (const ado::Row row : Records(cn, main).read(changes[0].row.person, changes[0].row.id))
                for (const char* field : {"C0139", "A0111"})
                    if (!his.contains(field) && hasColumn(cn, main.name(), field))
                        his[field] = row.value(field);
        const Identity now(his);
        if (const QString mistake = now.mistake(); !mistake.isEmpty())
            out.mistakes << mistake + "：" + now.number;
    }
    return out;
}

}  // namespace common
