/*
 * Keeps what people entered apart from what a run fills in, and leaves out persons whose entries
 * are missing or contradict each other. forgetFilled opens a run: by the notes in Filled it takes
 * back former results, then notes the entries as they stand; rememberFilled closes it and notes
 * what the run has changed. In between, dates, years and posts are checked before the places are
 * worked out, and at the end whoever got no result is given a reason. Which fields belong to a
 * category's post is read from placingPosts.
 */
#include "reform/Entries.h"

#include "common/FieldModel.h"
#include "common/Refuse.h"
#include "postmove/clsAthlete.h"
#include "reform/Filled.h"
#include "reform/InstitutionRules.h"
#include "reform/Probation.h"
#include "reform/Values.h"

namespace reform {

namespace {

// A post by which somebody is placed: since when he had it and for how many years. These make a difference
// down to a lowest post, as do those in the post below it.
struct PlacingPost {
    // An empty group matches every code. The fields of the post below are null where it isn't
    // checked.
    const char *category, *code, *group;  // the field of its code, and what that begins with
    const char *since, *years, *lowest;
    const char *lower, *yearsInLower;
};
// Rows of one category must share the code field, since postOf takes the first match, while
// leaveOutWithoutPostYears goes through them all.
constexpr PlacingPost placingPosts[]{
    {"A001", "C0117", "", "G0132", "C0101", "10", "C0118", "C0191"},
    {"A022", "C0117", "", "G0132", "C0101", "10", nullptr, nullptr},
    {"A021", "G0114", "02", "G0115", "C0101", "04", "C0122", "I0139"},
    {"A002", "C0170", "03", "C0150", "C0153", "09", "C0160", "C0199"},
    {"A002", "C0170", "01", "C0151", "C0155", "04", "C0161", "C0102"},
    {"A002", "C0170", "02", "C0152", "C0156", "05", "C0164", "C0109"},
};

const char* postOf(const Run& run) {
    for (const PlacingPost& each : placingPosts)
        if (run.main().category() == each.category) return each.code;
    return nullptr;
}

// The wizard's card has a box for each group of staff.
const char* postBoxOf(const Run& run) {
    for (const StaffGroup& each : staffGroups)
        if (run.options().group == each.kind) return each.post;
    return postOf(run);
}

std::vector<const CountedYears*> yearsOf(const Run& run) {
    std::vector<const CountedYears*> out;
    for (const CountedYears& each : countedYears)
        if (QString(each.categories).split(' ').contains(run.main().category())) out.push_back(&each);
    return out;
}

// Entries that a run may write over: posts that follow from each other, or from the one in the army, and what
// was paid before.
QStringList derivedFields(const Run& run) {
    // forgetFilled and rememberFilled both go through this list, so a field named here is reset at
    // the start of a run and noted at its end.
    if (run.main().category() == "A001") return {"C0117", "C0118", "G0105", "G0106", "G0110", "G0141"};
    if (run.main().category() == "A002")
        return {"C0170", "C0146", "C0147", "C0149", "C0150", "C0121", "C0165", "C0116", "C0168", "G0141"};
    if (run.main().category() == "A022") return {"G0110", "G0141"};
    return {};
}

// Whose dates can't both be true.
void leaveOutEarlier(Run& run, const char* date, const char* later, const QString& where) {
    const auto told = [&](const ado::Row& person, const char* field) {
        return box(run, field) + "（" + person.date(field).date().toString(Qt::ISODate) + "）";
    };
    // The set list is empty because no row is changed: whoever the condition selects is refused,
    // and the judge only words the message.
    run.judge(QString("%1,%2").arg(date, later), where, {}, [&](const ado::Row& person) -> QVariantList {
        common::refuse(told(person, date) + "早于" + told(person, later) + "，请检查");
    });
}

}  // namespace

QString box(const Run& run, const char* field) {
    const auto known = common::findField(run.cn(), field);
    return "“" + (known ? known->caption : QString(field)) + "”";
}

QString toFill(const Run& run, const char* field) {
    return "请填写" + box(run, field);
}

// Gives a year of grace: with later 2000-07-01 the date 1999-08-01 is let through and 1999-06-30
// is not. If either date is null the condition isn't met.
QString isLongBefore(const QString& date, const QString& later) {
    return date + "<dateadd(m,-12," + later + ")";
}

void forgetFilled(Run& run) {
    const QStringList derived = derivedFields(run);
    QStringList values;
    QString entries;
    for (const QString& field : derived) {
        // Whoever corrects the former total has seen the wage for years of work in it.
        const bool isPart = field == "G0110";
        // G0110 stays if G0141 has a note but no longer counts as filled; otherwise the entry from
        // before the run comes back.
        values << field + "=" +
                      (isPart ? "case when charindex(',G0141=',Filled)>0 and not " + isFilled("G0141") +
                                    " then G0110 else " + entered(field) + " end"
                              : entered(field));
        entries += "+case when " + field + " is null then '' else '" + field + "<'+" + filledText(field) +
                   "+',' end";
    }
    for (const CountedYears* each : yearsOf(run))
        values << QString("%1=case when %2 then null else %1 end").arg(each->field, isFilled(each->field));
    // This has to come before Filled is written over, since isFilled and entered go by the old
    // notes.
    run.change(values.join(','), "Filled<>''");
    // Filled now lists the entries before the run, such as ,C0117<106, and holds a comma even if
    // there are none.
    run.change("Filled=','" + entries);
    dropRemarks(run);
}

void rememberFilled(Run& run) {
    QString entries = "','", years;
    for (const QString& field : derivedFields(run)) {
        const QString entry = notedEntry(field, "m.");
        // Nothing is noted where the run left the entry as it was. If it turned an entered 206
        // into 106, the note of the filled value is followed by C0117<206, which keeps the entry
        // for the next run.
        entries +=
            QString("+case when %1=%2 then '' else %3+case when %2='' then '' else '%4<'+%2+',' end end")
                .arg(filledText("m." + field), entry, filledNote(field, "m."), field);
    }
    // The wizard counts the years itself, before the run.
    for (const CountedYears* each : yearsOf(run)) {
        // Except for newcomers the former table decides: years that were there before and weren't
        // filled by a run count as entered, get no note and so outlast forgetFilled.
        const QString counted =
            run.options().newcomer
                ? QString("m.%1 is not null").arg(each->since)
                : QString("(f.%1 is null or %2)").arg(each->field, isFilled(each->field, "f."));
        years += QString("+case when m.%1 is not null and %2 then ").arg(each->field, counted) +
                 filledNote(each->field, "m.") + " else '' end";
    }
    // Half a note would be a wrong one. An army cadre may have more than there is room for.
    const QString fits = "when len(%1)<=200 then %1 ";
    // The cases are tried in order: entries with years, entries alone, and at last a bare comma
    // without a note.
    run.cn().Execute("update m set Filled=case " + fits.arg(entries + years) + fits.arg(entries) +
                     "else ',' end from " + run.main().name() + " m inner join " + run.former() +
                     " f on f.B0110=m.B0110 and f.A0100=m.A0100");
}

void leaveOutWithoutStart(Run& run) {
    run.leaveOut("A0141 is null", toFill(run, "A0141"));
    // A start before birth would also meet the check for 10 years below, so it comes first with
    // the more exact message.
    leaveOutEarlier(run, "A0141", "A0111", "A0141<A0111");
    run.leaveOut("A0141<dateadd(m,120,A0111)", box(run, "A0141") + "时不满10岁，请检查" + box(run, "A0111"));
    if (run.main().category() != "A001" && run.main().category() != "A002") return;
    // Start of work, post in the army and leaving the army have to follow each other; each pair
    // may be up to a year out of order.
    for (const char* armyPost : {"C0409", "C0410"})
        for (const auto& [date, later] : {std::pair(armyPost, "A0141"), {"C0299", armyPost}})
            leaveOutEarlier(run, date, later, "C0158='0' and " + isLongBefore(date, later));
}

void leaveOutWithoutPostYears(Run& run) {
    for (const StaffGroup& each : staffGroups)
        if (run.options().group == each.kind)
            run.leaveOut(QString("%1<>'' and %1 not like '%2%'").arg(postOf(run), each.posts),
                         box(run, each.post) + "中选择的是其他人员的职务，请检查");
    // Two conditions are built for each post: held selects who has it, and counts narrows that to
    // the levels where years matter. With lowest 10 the code 110 counts and 212 doesn't.
    for (const PlacingPost& post : placingPosts) {
        if (run.main().category() != post.category) continue;
        // Who left the army after the reform may have his local post since then.
        const QString
            since = post.since,
            years = post.years,
            held =
                QString(
                    "%1 like '%2%' and not (isnull(C0158,'')='0' and isnull(C0299,'1900-01-01')>='2006-07-01' and %3 "
                    "is not null)")
                    .arg(post.code, post.group, since) +
                (run.main().category() == "A002"
                     ? " and (A8100 is null or not " + QString(postmove::clsAthlete::athletes) + ")"
                     : QString()),
            counts = held + " and right(rtrim(" + post.code + "),2)<='" + post.lowest + "'";
        leaveOutEarlier(run, post.since, "A0141", counts + " and " + isLongBefore(post.since, "A0141"));
        // This goes by held, so a date after the reform is refused at the lowest levels too.
        run.leaveOut(held + " and " + since + ">='2006-07-01'",
                     box(run, post.since) + "晚于2006年6月，请填写2006年7月时的职务" +
                         (run.options().newcomer ? "，以后的职务在“职务变动”中填写" : ""));
        // Whoever began in the last year before the reform had no other post.
        run.leaveOut(counts + " and " + years + " is null and A0141<'2005-07-01'",
                     toFill(run, post.since) + "，套改的结果由任职年限决定");
        run.leaveOut(counts + " and " + years + "<0", box(run, post.years) + "小于0，请检查");
        // Who began in 2000 may have 2008 - 2000 = 8 years, one more than the calendar years from
        // 2000 to 2006.
        run.leaveOut(counts + " and " + years + ">2008-year(A0141)",
                     box(run, post.years) + "超过参加工作以来的年数，请检查");
        // The wizard counts them from their dates.
        if (!post.lower || run.options().newcomer) continue;
        // The post below and the years in it have to come together, except for army cadres; the
        // second check also lets probation posts pass.
        const QString placed =
            QString("%1 like '%2%' and isnull(C0158,'')<>'0' and ").arg(post.code, post.group);
        run.leaveOut(placed + QString("isnull(%1,'')<>'' and right(rtrim(%1),2)<='%2' and %3 is null")
                                  .arg(post.lower, post.lowest, post.yearsInLower),
                     toFill(run, post.yearsInLower) + "，或删去" + box(run, post.lower));
        run.leaveOut(placed +
                         QString("isnull(%1,'')='' and %2>0 and %3 not in ")
                             .arg(post.lower, post.yearsInLower, post.code) +
                         probationPosts,
                     toFill(run, post.lower) + "，或删去" + box(run, post.yearsInLower));
    }
    for (const FormerPost& former : formerPosts)
        if (run.main().category() == former.category)
            run.leaveOut(QString("%1<>'' and %2>2008-year(A0141) and A0141<'2005-07-01'")
                             .arg(former.code, former.years),
                         box(run, former.years) + "超过参加工作以来的年数，请检查");
    // The bound is the calendar years from the one in which he turned 10 up to 2006: born in 1960
    // he may have 1997 - 1960 = 37.
    run.leaveOut("C0108>1997-year(A0111)",
                 box(run, "C0108") + "太多，请检查" + box(run, "G0103") + "和" + box(run, "A0111"));
    run.leaveOut("C0108<0", box(run, "C0108") + "小于0，请检查" + box(run, "A0141") + "、" +
                                box(run, "C0163") + "和" + box(run, "G0104"));
}

void leaveOutHalfPlaced(Run& run) {
    if (run.options().newcomer) return;
    const QString category = run.main().category(), athletes = postmove::clsAthlete::athletes;
    const auto leaveOut = [&](const QStringList& counts, const QString& whom) {
        QStringList none, boxes;
        // One filled count is enough: for A001 either C0137 or C0145 will do.
        for (const QString& count : counts) {
            none << "isnull(" + count + ",'')=''";
            boxes << box(run, count.toUtf8());
        }
        const QString nothing = "(" + none.join(" and ") + ")";
        run.leaveOut(whom + "C0124 in('11','12') and " + nothing, "请填写" + boxes.join("或"));
        run.leaveOut(whom + "isnull(C0124,'')='' and not " + nothing, toFill(run, "C0124"));
    };
    // In SQL the negation of an unknown comparison is unknown too, so a null A8100 is asked for on
    // its own; those persons are checked by C0133.
    if (category == "A002") {
        leaveOut({"C0133"}, "(A8100 is null or not " + athletes + ") and ");
        leaveOut({"C0145"}, athletes + " and ");
    } else {
        leaveOut(category == "A001" ? QStringList{"C0137", "C0145"} : QStringList{"C0145"}, {});
    }
}

void leaveOutWithoutResult(Run& run, const QString& where) {
    const QString post = postOf(run), without = "(" + where + ") and ",
                  noEducation = " and isnull(G0144,'')=''";
    // The reasons go from the special to the general, and the last line takes whoever is left. Who
    // began in the last year before the reform gets a hint about probation, so this line has to
    // precede the same check without a date.
    run.leaveOut(without + "isnull(" + post + ",'')='' and A0141>='2005-07-01'",
                 toFill(run, postBoxOf(run)) + "，当时在试用期（见习期）的也要选择");
    run.leaveOut(without + "isnull(" + post + ",'')=''", toFill(run, postBoxOf(run)));
    run.leaveOut(without + post + " in ('213','0310','0105')" + noEducation,
                 toFill(run, "G0144") + "，见习期工资由学历决定");
    // For this post C0123 can stand in for the education, so only who lacks both is told to fill
    // one in.
    run.leaveOut(without + post + "='0207'" + noEducation + " and isnull(C0123,'')=''",
                 toFill(run, "G0144") + "或" + box(run, "C0123"));
    run.leaveOut(where, noResult);
}

}  // namespace reform
