/*
 * Lets the reform count a cadre's post in the army (C0158='0') in place of his local one, and
 * undoes part of that afterwards. placeArmyCadres has such rows judged by manager or civilServant;
 * both build a Cadre and either write the old values back with the remark byLocalPost, or write
 * the army's post, date and years with byArmyPost. By that remark in G0127 putBackArmyCadres later
 * finds the rows whose own dates and years have to come back from the former table.
 */
#include "reform/ArmyCadres.h"

#include "common/Refuse.h"
#include "reform/Entries.h"
#include "reform/Filled.h"
#include "standards/ArmyPosts.h"

namespace reform {

namespace {

// What tells about the posts in the army.
constexpr auto armyFields = ",G0127,C0300,C0400,C0299,C0409,C0410";

// What posts in the army count as, and whether everybody keeps a higher local one.
struct Rules {
    const standards::ArmyPosts& posts;
    bool isNewcomer;
    QString dateBox;
    explicit Rules(const Run& run)
        : posts(run.options().newcomer ? standards::armyPostsOfIntake : standards::armyPostsOfReform),
          isNewcomer(run.options().newcomer),
          dateBox(box(run, "C0409")) {}
    // Of the army's post. The lowest ones count the same in every year.
    void requireYears(const QVariant& years, bool areNeeded = true) const {
        // A missing date only matters if the years are needed. A count below 1 is refused in
        // either case: 2006 gives 1, but 2007 gives 0.
        if (years.isNull() && areNeeded) common::refuse("请填写" + dateBox);
        if (!years.isNull() && years.toInt() < 1)
            common::refuse(dateBox + "晚于2006年，请填写2006年7月时的部队职务" +
                           (isNewcomer ? "，以后的职务在“职务变动”中填写" : ""));
    }
};

struct Cadre {
    QString army, lowerArmy;
    // Members are initialized in the order of declaration, so since2006 has to stay before
    // mayKeepPost, which is worked out from it. Without a valid C0299 since2006 is false.
    bool since2006, mayKeepPost;
    QVariant date, years, lowerYears;

    Cadre(const ado::Row& row, const Rules& rules)
        : army(row.text("C0300").trimmed()),
          lowerArmy(row.text("C0400").trimmed()),
          since2006(row.date("C0299").isValid() && row.date("C0299").date().year() >= 2006),
          mayKeepPost(rules.isNewcomer || !since2006),
          date(row.value("C0409")),
          years(yearsSince(row.date("C0409"))),
          lowerYears(yearsSince(row.date("C0410"))) {}
    // Both the first and the last calendar year count: a post held since 2004 gives 2006 - 2004 +
    // 1 = 3. No date gives null rather than 0, so that requireYears can tell the two apart.
    static QVariant yearsSince(const QDateTime& date) {
        return date.isValid() ? QVariant(2006 - date.date().year() + 1) : QVariant();
    }
    // Levels are coded from the highest to the lowest.
    bool keepsLocalPost(const QString& local, const QString& fromArmy) const {
        // The codes are compared as text, so both must have the same length. With equal posts the
        // army's is taken. An empty local code would sort before all others, hence the check.
        return mayKeepPost && !local.isEmpty() && local < fromArmy;
    }
};

// The fields must come in the order of the placeholders in placeArmyCadres, with the remark for
// G0127 first.
QVariantList asBefore(const ado::Row& row, std::initializer_list<const char*> fields) {
    QVariantList out{withRemark(row, byLocalPost)};
    for (const char* field : fields) out << row.value(field);
    return out;
}

QVariantList civilServant(const ado::Row& row, const Rules& rules) {
    const Cadre cadre(row, rules);
    const QString local = row.text("C0117").trimmed();
    const bool leading = row.text("C0418").trimmed() == "0";
    QString post = rules.posts.civil(cadre.army, cadre.since2006, leading),
            lower = rules.posts.civil(cadre.lowerArmy, cadre.since2006, leading);
    if (post.isEmpty()) return {};
    // At the same level the local code is taken with its first digit: army post 206 and local post
    // 106 give 106, and a lower post 207 turns into 107 to match.
    if (post.right(2) == local.right(2)) {
        post = local;
        if (local.startsWith('1') && !lower.isEmpty()) lower = "1" + lower.right(2);
    }
    if (cadre.keepsLocalPost(local.right(2), post.right(2)))
        return asBefore(row, {"C0101", "C0117", "C0118", "G0132", "C0191"});
    // Below level 10 a missing date is accepted, but one after 2006 is still refused.
    rules.requireYears(cadre.years, post.right(2) <= "10");
    return {withRemark(row, byArmyPost), cadre.years, post, lower, cadre.date, cadre.lowerYears};
}

QVariantList manager(const ado::Row& row, const Rules& rules) {
    const Cadre cadre(row, rules);
    const QString post = rules.posts.institution(cadre.army, cadre.since2006),
                  lower = rules.posts.institution(cadre.lowerArmy, cadre.since2006);
    if (!post.startsWith("03")) return {};
    if (cadre.keepsLocalPost(row.text("C0146").trimmed(), post))
        return asBefore(
            row, {"C0153", "C0101", "C0165", "C0121", "C0128", "C0170", "C0146", "C0160", "C0150", "C0199"});
    rules.requireYears(cadre.years);
    return {withRemark(row, byArmyPost),
            cadre.years,
            cadre.years,
            cadre.lowerYears,
            "11",
            "11",
            post,
            post,
            lower,
            cadre.date,
            cadre.lowerYears};
}

bool isInstitution(const Run& run) {
    return run.main().category() == "A002";
}

}  // namespace

void placeArmyCadres(Run& run) {
    const Rules rules(run);
    if (isInstitution(run))
        run.judge(QString("C0153,C0101,C0165,C0121,C0128,C0170,C0146,C0160,C0150,C0199") + armyFields,
                  rules.isNewcomer
                      ? "C0158='0' and C0125='21'"
                      : "C0158='0' and (C0128='11' or isnull(C0128,'')='' and left(C0170,2)='03')",
                  "G0127=?,C0153=?,C0101=?,C0165=?,C0121=?,C0128=?,C0170=?,C0146=?,C0160=?,C0150=?,C0199=?",
                  [&](const ado::Row& row) { return manager(row, rules); });
    else
        run.judge(QString("C0101,C0117,C0118,G0132,C0191,C0418") + armyFields, "C0158='0'",
                  "G0127=?,C0101=?,C0117=?,C0118=?,G0132=?,C0191=?",
                  [&](const ado::Row& row) { return civilServant(row, rules); });
}

void putBackArmyCadres(Run& run) {
    if (run.options().newcomer) return;
    const QString main = run.main().name();
    if (!run.cn().value("select top 1 1 from " + main + " where C0158='0'").isValid()) return;
    // What a former run filled follows the dates.
    const auto own = [](const QString& field) { return entered(field, "f."); };
    // Who had no management post keeps that of the army, with its date and years.
    const auto ownPost = [&](const QString& field) {
        return "," + field + "=case when isnull(" + own("C0146") + ",'')='' then " + main + "." + field +
               " else " + own(field) + " end";
    };
    // C0117 and C0118 aren't in the list: a civil servant keeps the army's post there and gets
    // back only its date and years.
    const QString values = isInstitution(run) ? "C0160=f.C0160,C0199=f.C0199" + ownPost("C0146") +
                                                    ownPost("C0150") + ownPost("C0153")
                                              : "C0101=" + own("C0101") + ",G0132=f.G0132,C0191=f.C0191";
    // The commas around both sides make the remark match as a whole entry, so that 1 wouldn't be
    // found in 12.
    run.cn().Execute("update " + main + " set " + values + " from " + main + " inner join " + run.former() +
                         " f on f.B0110=" + main + ".B0110 and f.A0100=" + main + ".A0100 where " + main +
                         ".C0158='0' and charindex(?,','+" + main + ".G0127+',')>0",
                     {QString(",%1,").arg(byArmyPost)});
    run.compute("C0101");
}

}  // namespace reform
