/*
 * Makes up plausible personal details for sample persons: origin, schooling, résumé, relatives and
 * photo. Nothing is random or stored: texts that vary are picked by the remainder of the person's
 * number, so equal input gives equal rows. The functions return column names with their values and
 * leave the inserting to the caller. resume() takes its first entry from school(), so both tell of
 * the same school.
 */
#include "database/Lives.h"

namespace database {

namespace {

// Different for each number, the same each time.
const char* chosen(const std::initializer_list<const char*>& from, int number) {
    // Number 7 with five entries gives 7 % 5 = 2, the third one. The list must not be empty, as
    // its size is the divisor.
    return from.begin()[size_t(number) % from.size()];
}

bool isMember(const Person& person) {
    // Education codes are compared as text, which needs two digits in each. A lower code is a
    // higher education.
    return person.birth.year() < 1980 && person.education < "07";
}

}  // namespace

Columns origin(const Person& person, int number) {
    const QString home =
        QString("示例省") + chosen({"示例市", "东山县", "清河县", "临江县", "南湖县"}, number);
    return {{"A0113", number % 17 == 5 ? "回族" : "汉族"},
            {"A0114", home},
            {"A0115", number % 4 ? home : QString("示例省示例市")},
            {"A0116", isMember(person)             ? "中共党员"
                      : person.birth.year() > 1997 ? "共青团员"
                                                   : "群众"},
            {"A0118", isMember(person) ? QVariant(person.start.addYears(2 + number % 5)) : QVariant()},
            {"A0119", "健康"}};
}

Columns school(const Person& person, int number) {
    const bool university = person.education < "05";
    // A0410 has to stay first: resume() reads the school by its position.
    return {{"A0410", university ? chosen({"省师范大学", "省财经大学", "省理工大学"}, number)
                      : person.education <= "06" ? chosen({"市工业专科学校", "市财贸学校"}, number)
                                                 : "市第二中学"},
            {"A0415", person.education > "06"
                          ? ""
                          : chosen({"行政管理", "汉语言文学", "会计学", "法学", "数学"}, number)}};
}

std::vector<Columns> resume(const Person& person, int number, const common::CodeBook& codes) {
    const char* posts = person.isCivilServant() ? "ZJ" : person.category == "A021" ? "TG" : "GW";
    std::vector<Columns> out;
    const auto add = [&](const QDate& from, const QDate& to, const QString& place, const QString& post) {
        out.push_back({{"A2305", from},
                       {"A2310", to.isValid() ? QVariant(to) : QVariant()},
                       {"A2315", place},
                       {"A2320", post}});
    };
    // Studies end on 1 July of the year in which work starts. A start in 1990 gives 1986-09-01 to
    // 1990-07-01 with education 05, and a beginning in 1987 with 06.
    add(QDate(person.start.year() - (person.education <= "05" ? 4 : 3), 9, 1),
        QDate(person.start.year(), 7, 1), school(person, number)[0].second.toString(), "学生");
    const QString place = codes.description("UN", person.unit) + codes.description("UN", person.department);
    QDate from = person.start;
    if (person.posts.empty()) add(from, {}, place, "试用期人员");
    for (size_t i = 0; i < person.posts.size(); ++i) {
        // A post ends where the next one begins, on 1 May of that year. The last gets an invalid
        // date, which add() turns into null. The first runs from the start of work, whatever its
        // own year is.
        const QDate next = i + 1 < person.posts.size() ? QDate(person.posts[i + 1].year, 5, 1) : QDate();
        add(from, next, place, codes.description(posts, person.posts[i].post));
        from = next;
    }
    return out;
}

std::vector<Columns> family(const Person& person, int number) {
    const bool man = person.sex == "1";
    const QString surname = person.name.left(1), other = chosen({"陈", "林", "黄", "周", "吴"}, number);
    std::vector<Columns> out;
    const auto add = [&](const char* relation, const QString& name, int year, const char* party,
                         const QString& work) {
        out.push_back({{"A3601", relation},
                       {"A3602", name},
                       {"A3603", QDate(year, 1 + number % 12, 5)},
                       {"A3604", party},
                       {"A3605", work}});
    };
    const int born = person.birth.year();
    if (born < 1995)
        add(man ? "妻子" : "丈夫",
            other +
                (man ? chosen({"桂芳", "雪梅", "晓燕"}, number) : chosen({"志刚", "海波", "建平"}, number)),
            born + (man ? 2 : -2), "群众",
            chosen({"市第二人民医院护士", "市供电公司职工", "市实验小学教师"}, number));
    // The child bears the father's surname, which is the spouse's if the person is a woman.
    // Somebody born in 1974 has a child of 2002 with a job, somebody born in 1975 a child of 2003
    // who still studies.
    if (born < 1990)
        add(number % 2 ? "儿子" : "女儿",
            (man ? surname : other) + chosen({"子涵", "一鸣", "思远", "雨桐"}, number), born + 28, "共青团员",
            born + 28 < 2003 ? "市软件园职员" : "学生");
    add("父亲", surname + chosen({"德厚", "长贵", "文礼"}, number), born - 27, "群众", "已退休");
    add("母亲", QString(chosen({"赵", "孙", "钱"}, number)) + chosen({"秀兰", "玉英", "桂珍"}, number),
        born - 25, "群众", "已退休");
    return out;
}

const char* photoOf(const Person& person) {
    return person.sex == "1" ? "photos/man.jpg" : "photos/woman.jpg";
}

}  // namespace database
