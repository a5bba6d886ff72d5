/*
 * Finds kinds of staff in the header's table, names the fields that go with a set of posts, and
 * builds the SQL that picks the post row a wage pays. That statement takes its fields from the
 * lookups above it, so a further set has to be added to each of the three. An unknown set gives an
 * empty name there.
 */
#include "standards/StaffKinds.h"

#include <algorithm>

#include "common/Names.h"

namespace standards {

const StaffKind* staffKind(const QString& code) {
    // Only the given code is trimmed; letter case has to match the table.
    const QString plain = code.trimmed();
    const StaffKind* found =
        std::ranges::find_if(staffKinds, [&](const StaffKind& each) { return plain == each.code; });
    return found == std::end(staffKinds) ? nullptr : found;
}

bool isEstablished(const QString& kind) {
    // An unknown kind counts as not established.
    const StaffKind* staff = staffKind(kind);
    return staff && staff->isEstablished();
}

QString postDate(const QString& set) {
    return set == "A007" ? "A0707" : set == "A013" ? "C1301" : set == "A030" ? "C3002" : "";
}

QString postGrade(const QString& set) {
    return set == "A007" ? "A0724" : set == "A013" ? "A1305" : set == "A030" ? "C3008" : "";
}

QString paidPost(const QString& set) {
    return set == "A007" ? "E5803" : set == "A013" ? "E5811" : set == "A030" ? "C5806" : "";
}

// It is the last one taken up before a wage began that follows a new post: its order says so, or it pays for
// another one than the wage before it, which new standards do as well. If there is none, it is the first one.
QString paidRow(const QString& set, const QString& category, const QString& person, const QString& wages,
                const QString& orders, const QString& rows) {
    const auto table = [&](const char* id) { return common::SetTable(id, category).name(); };
    const auto of = [](const QString& row, const QString& whose) {
        return QString("%1.B0110=%2.B0110 and %1.A0100=%2.A0100").arg(row, whose);
    };
    const auto hasOrder = [&](const QString& reason) {
        return "exists(select y.ID from " + table("A055") + " y where " + of("y", "f") + " and " + orders +
               " and y.A5545=f.E5845 and y.A5515 " + reason + ")";
    };
    // A wage without a post becomes an empty text, while '-' stands for a missing wage before it.
    // So the first wage of a person counts as a change even if it names no post.
    const QString date = "t." + postDate(set), waits = "case when " + date + ">=v.E5845 then ",
                  paid = "isnull(cast(%1." + paidPost(set) + " as varchar(20)),'')",
                  before = "(select top 1 " + paid.arg("b") + " from " + table("A058") + " b where " +
                           of("b", "f") + " and b.ID<f.ID order by b.ID desc)",
                  began = "(select top 1 f.ID from " + table("A058") + " f where " + of("f", person) +
                          " and " + wages + " and (not " + hasOrder(QString("in (%1)").arg(paysNoPost())) +
                          " or " + hasOrder(QString("not in (%1)").arg(paysNoPost())) + " or " +
                          paid.arg("f") + "<>isnull(" + before + ",'-') and not " +
                          hasOrder(QString("=%1").arg(newStandards)) + ") order by f.ID desc)";
    // Rows from before the wage began sort first, the latest on top. With a wage of 2010 and posts
    // of 2008, 2009 and 2012 it is 2009; with posts of 2012 and 2014 it is 2012.
    return "(select top 1 t.ID from " + common::SetTable(set, category).name() + " t left join " +
           table("A058") + " v on " + of("v", person) + " and v.ID=" + began + " where " + of("t", person) +
           " and " + rows + " order by " + waits + "1 else 0 end," + waits + date + " end," + date +
           " desc,t.ID desc)";
}

bool hasPassed(const QString& result) {
    // The quotes keep a fragment such as 1 from matching inside '11'.
    return !result.isEmpty() && QString(passingResults).contains("'" + result + "'");
}

}  // namespace standards
