/*
 * Runs updates for institution staff: stored rules in the order of their numbers, and one built
 * here for the lower post.
 */
#include "reform/InstitutionRules.h"

#include "reform/Probation.h"
#include "reform/Remarks.h"

namespace reform {

void runRules(ado::Connection& cn, const QString& type, const QString& condition,
              const std::function<void(int id)>& done) {
    for (const ado::Row rule :
         cn.Execute("select ID,ExecSQL from ZZ_TABLE_SY where Type=? order by ID", {type})) {
        const QString text = rule.text(1).trimmed();
        if (text.isEmpty()) continue;
        // The condition begins with "and", so a rule without a where of its own needs one that
        // holds for all rows.
        const bool hasCondition = text.contains("where", Qt::CaseInsensitive);
        cn.Execute(text + (hasCondition ? " " : " where 1=1 ") + condition);
        if (done) done(int(rule.integer(0)));
    }
}

void takeLowerPost(ado::Connection& cn, const StaffGroup& group, const QString& condition) {
    // A missing wage counts as 0, and the remark goes behind those already there.
    cn.Execute(QString("update A001A002 set %1=%2,%3=%4,G0127=isnull(G0127+',','')+? where C0128=? and "
                       "isnull(%4,0)>isnull(%3,0) and isnull(C0170,'') not in ")
                       .arg(group.scale, group.lowerScale, group.wage, group.lowerWage) +
                   probationPosts + " " + condition,
               {byLowerPost, group.kind});
}

}  // namespace reform
