/*
 * Opens the program for one category of persons and one unit, and renews unit, unit name and year
 * on refresh. enter() checks category and rights before doModify() works on the records. lookUp()
 * reads unit, so both its callers settle that first.
 */
#include "duewatch/Session.h"

#include "common/CurrentRows.h"
#include "common/Records.h"
#include "common/Refuse.h"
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
    rights().requireWages();
    lookUp();
    start::dlgProgress progress("正在整理人员记录，请稍候…");
    common::clsModifyStatus records(MainCn);
    records.progress = [&](int done, int sets) { progress.advance(done, sets); };
    progress.run([&] { records.doModify(SetId); });
    return 0;
}

void Session::lookUp() {
    thisYear = ado::serverTime().date().year();
    unitName = unit.isEmpty() ? "全部单位" : SysCommon.codes().description("UN", unit);
}

// A unit without a present place is refused under its old name, since unitName is renewed by
// lookUp() at the end.
void Session::refresh() {
    start::Session::refresh();
    rights().requireWages();
    if (!unit.isEmpty()) {
        const QString now = common::Records::presentPlace(MainCn, unit);
        if (now.isEmpty())
            common::refuse("“" + unitName +
                           "”已被其他用户撤消。请在工资管理中选择其他单位，再打开工资预警。");
        unit = now;
    }
    lookUp();
}

}  // namespace duewatch
