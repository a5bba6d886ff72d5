#include "duewatch/Session.h"

#include "common/CurrentRows.h"
#include "duewatch/YearCheck.h"
#include "start/dlgProgress.h"

namespace duewatch {

namespace {

constexpr int noCategory = 120;

}  // namespace

int Session::enter(const start::Work& work) {
    SetId = work.personType.toUpper();
    unit = work.unitCode;
    if (!common::isId(SetId)) throw std::runtime_error("登录工资预警失败！");
    if (!QStringList{"A001", "A002", "A021"}.contains(SetId))
        throw std::runtime_error("工资预警只用于机关公务员、机关工人和事业单位工作人员。");
    if (!rights().TYPE_PRIV.has(SetId)) return noCategory;
    thisYear = ado::serverTime().date().year();
    start::dlgProgress progress("正在整理人员记录，请稍候…");
    common::clsModifyStatus records(MainCn);
    records.progress = [&](int done, int sets) { progress.advance(done, sets); };
    progress.run([&] { records.doModify(SetId); });
    return 0;
}

QString Session::personQuery() {
    return duewatch::personQuery(SetId, unit, thisYear, rights());
}

}  // namespace duewatch
