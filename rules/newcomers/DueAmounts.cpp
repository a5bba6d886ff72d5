/*
 * Turns the grades, steps and scales written into a wage record into the amounts that belong to
 * them. A table pairs each amount with its staff category, the fields it rests on and a lookup in
 * the standards. The loop runs a lookup only where such a field was written and the amount itself
 * wasn't. One lookup of 0 makes the whole answer empty.
 */
#include "newcomers/DueAmounts.h"

#include <functional>

#include "postmove/clsAthlete.h"
#include "standards/RaiseRate.h"
#include "standards/gzbz.h"

namespace newcomers {

std::optional<common::Values> dueAmounts(ado::Connection& cn, const MainRecord& who,
                                         const QStringList& written, const common::Values& record) {
    standards::gzbz standards(cn);
    const auto text = [&](const QString& field) { return record.value(field).toString().trimmed(); };
    const common::Values main = who.read();
    // The kind comes from the first digit of the post: "205" gives "22".
    const QString rate = main.value("C9539").toString().trimmed(),
                  group = main.value("A8100").toString().trimmed(), post = text("C5806"),
                  kind = "2" + post.left(1);

    // The record doesn't name a worker's technical grade, but its wage does.
    const auto workersPost = [&] {
        // With E5811 at 0 the scale alone decides. Otherwise the first of five grades whose
        // standard equals E5811 is taken, and no match gives 0.
        const int technical = record.value("E5811").toInt();
        if (technical == 0) return standards.GetJgPtgrGwgzStandard(text("E5808"));
        for (int each = 1; each <= 5; ++each) {
            const QString grade = standards::gzbz::technicalGrade(QString::number(each));
            if (standards.GetJgJsgrJsdjgzStandard(grade) == technical)
                return standards.GetJgJsgrGwgzStandard(grade, text("E5808"));
        }
        return 0;
    };
    struct Due {
        const char *category, *amount;
        QStringList places;
        std::function<int()> standard;
    };
    const Due all[]{
        {"A001",
         "E5805",
         {"E5806", "E5804"},
         [&] { return standards.GetJgGwyJbgzStandard(text("E5806"), text("E5804")); }},
        {"A021", "I5807", {"E5808"}, workersPost},
        {"A002",
         "I5807",
         {"C5806"},
         [&] { return standards.GetSyGwgzStandard(kind, post, standards::isFieldStaff(group), rate); }},
        {"A002", "I5809", {"I5808"}, [&] { return standards.GetSyXjgzStandard(kind, text("I5808"), rate); }},
        {"A002", "I5818", {"I5817"}, [&] { return postmove::clsAthlete().getYDY_JCJT(text("I5817")); }},
    };
    common::Values out;
    for (const Due& due : all) {
        // A field that was emptied doesn't count, so clearing a grade leaves its amount alone.
        const auto isWritten = [&](const QString& place) {
            return written.contains(place) && !text(place).isEmpty();
        };
        if (who.table().category() != due.category || written.contains(due.amount) ||
            std::ranges::none_of(due.places, isWritten))
            continue;
        const int wage = due.standard();
        // No value at all, unlike the empty set of values below, which means that nothing has to
        // follow.
        if (wage == 0) return {};
        out[due.amount] = wage;
    }
    return out;
}

}  // namespace newcomers
