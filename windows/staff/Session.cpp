/*
 * Holds what an officer works on: the categories he may open, the current one, his unit and his
 * level. enter settles the kind of records first, because the later steps depend on it, then reads
 * the user's settings and picks a category. CurrentTypeId must stay among categories_, since
 * category() looks it up without a fallback; enter, refresh and choose take care of that.
 */
#include "staff/Session.h"

#include <algorithm>

#include "common/Databases.h"
#include "common/Refuse.h"
#include "start/SuiteConfig.h"

namespace staff {

namespace {

// Result of enter when no category is open to the user; success is 0.
constexpr int noCategory = 120;
// Other programs of an office may put the start command between two of these.
constexpr auto startMark = "%q#u3w&kplr@vb7!";

// A field counts only with exactly two marks: "a", mark, "3", mark, "b" gives "3". Otherwise the
// last field is the command, and an empty list gives an empty one.
QString startCommand(const QStringList& more) {
    for (const QString& field : more) {
        const QStringList parts = field.split(startMark);
        if (parts.size() == 3) return parts[1];
    }
    return more.value(more.size() - 1).trimmed();
}

}  // namespace

int Session::enter(const start::Work& work) {
    isForUnits_ = QString(program().right) == "FUNC_UNITCARD";
    StartCommand = startCommand(work.more);
    readEnvironment();
    categories_ = offered();
    if (categories_.empty()) return noCategory;
    const start::SuiteConfig config;
    // The caller's category goes before the remembered one; if the wanted one isn't offered, the
    // first offered is taken.
    const QString wanted = !work.personType.isEmpty() ? work.personType.toUpper()
                           : isForUnits_              ? config.UnitCategory()
                                                      : config.PersonCategory();
    const bool isOffered = std::ranges::count(categories_, wanted, &common::Category::id) > 0;
    CurrentTypeId = isOffered ? wanted : categories_.front().id;
    return 0;
}

std::vector<common::Category> Session::offered() {
    return isForUnits_ ? common::unitCategories(StandardCn, rights())
                       : common::personCategories(StandardCn, rights());
}

common::Viewer Session::viewer() {
    common::Viewer out = start::Session::viewer(CurrentTypeId);
    out.changes = function("_EDIT");
    if (!out.rights.TYPE_PRIV.has(CurrentTypeId)) out.rights.D_Priv.clear();  // taken from him meanwhile
    return out;
}

// The one that windows show stays among them until the user chooses another.
void Session::refresh() {
    start::Session::refresh();
    std::vector<common::Category> now = offered();
    // category() still reads the old list here, so this must come before the move.
    if (std::ranges::count(now, CurrentTypeId, &common::Category::id) == 0) now.push_back(category());
    categories_ = std::move(now);
}

void Session::readEnvironment() {
    ManagerLevel =
        StandardCn
            .value("select Manager from " + common::placeOfRights(StandardCn) + "SM_UserId where UserName=?",
                   {CurrentUser})
            .toInt();
    const ado::Recordset row = StandardCn.Execute("select DptID from GZ_InitPD where Users=?", {CurrentUser});
    // A user without a row gets one, which choose updates later; in an empty table its id is 1.
    if (row.RecordCount() > 0)
        UserUnitCode = row.text("DptID").trimmed();
    else if (!isOfFormerYear())
        StandardCn.Execute(
            "insert into GZ_InitPD(id,PersonType,PT_Dec,DptType,DT_Dec,Users,Unit_Flag,DptID,DptName) "
            "select isnull(max(id),0)+1,'A001','机关公务员','C001','机构',?,'','','' from GZ_InitPD",
            {CurrentUser});
}

const common::Category& Session::category() const {
    return *std::ranges::find(categories_, CurrentTypeId, &common::Category::id);
}

// Rights are read afresh before the check, so a category granted since the start can be chosen.
void Session::choose(const QString& category) {
    refresh();
    if (std::ranges::count(categories_, category, &common::Category::id) == 0)
        common::refuse("您没有这个类别的权限。");
    if (!isForUnits_ && !isOfFormerYear())  // the wage window begins with it, too
        StandardCn.Execute("update GZ_InitPD set PersonType=?,PT_Dec=? where Users=?",
                           {category, common::categoryName(StandardCn, category), CurrentUser});
    CurrentTypeId = category;
    const start::SuiteConfig config;
    if (isForUnits_)
        config.setUnitCategory(category);
    else
        config.setPersonCategory(category);
}

QString Session::hiddenFields() {
    if (!edition_.hidesFields) return {};
    // These three categories share the filter of A001; the others use that of A003.
    const bool isPublic = CurrentTypeId == "A001" || CurrentTypeId == "A002" || CurrentTypeId == "A021";
    return StandardCn
        .value("select FFilter from TJTGFilter where FName='TGFilterN' and TypeID=?",
               {isPublic ? "A001" : "A003"})
        .toString();
}

bool Session::HasOrganisationUnits() {
    return StandardCn.value("select top 1 1 from sr_department").isValid();
}

}  // namespace staff
