/*
 * Works out which menu items can be used on the selected node. A fixed table gives the function
 * code and the kinds of node for an item; enabledCommands() filters it by kind and right and then
 * takes out what the state of the node rules out. These later steps only remove, so none can bring
 * back an item that a missing right has denied.
 */
#include "dept/Commands.h"

namespace dept {

namespace {

constexpr int on(Kind kind) {
    // A bit for a kind, so that a row of the table holds its set of kinds in one int and a single
    // & tests it.
    return 1 << int(kind);
}
constexpr int root = on(Kind::Root), unit = on(Kind::Unit), department = on(Kind::Department),
              post = on(Kind::Post);

constexpr struct {
    const char *item, *right;
    int kinds;
} commands[] = {
    {"mnuSendCode", "FUNC_DEPT_SEND", root | unit},
    {"mnuReceiveCode", "FUNC_DEPT_RECV", root | unit},
    {"MnuDepartmentIn", "FUNC_DEPT_RECV", root | unit | department | post},
    {"MnuDepartmentOut", "FUNC_DEPT_SEND", root | unit | department | post},
    {"mnuCreateUnit", "FUNC_DEPT_NEW_UNIT", root | unit},
    {"mnuCreateDept", "FUNC_DEPT_NEW_DEPT", unit | department},
    {"mnuCreateStation", "FUNC_DEPT_NEW_STATION", department},
    {"mnuModify", "FUNC_DEPT_MOD", unit | department | post},
    {"mnuOrganRevoke", "FUNC_DEPT_DEL", unit | department | post},
    {"mnuModifyLength", "FUNC_DEPT_MODWC", unit | department | post},
    {"mnuMove", "FUNC_DEPT_MOVE", unit | department | post},
    {"mnuOrganUnit", "FUNC_DEPT_UNIT", unit | department},
    {"mnuTrans", "FUNC_DEPT_TRANS", unit | department},
    {"mnuUp", "FUNC_DEPT_UP", unit | department},
    {"mnuDown", "FUNC_DEPT_DOWN", unit | department},
};

}  // namespace

QSet<QString> enabledCommands(const Selection& selection, const std::function<bool(const QString&)>& right) {
    QSet<QString> out;
    if (selection.greyed) return out;
    for (const auto& command : commands)
        if ((command.kinds & on(selection.kind)) && right(command.right)) out << command.item;
    if (selection.kind == Kind::Root && !selection.hasChildren)
        out -= QSet<QString>{"mnuSendCode", "MnuDepartmentOut"};
    // When all children of the root are grey, no unit can be made beside them. A root without
    // children keeps the item, or the first unit could not be made.
    if (selection.kind == Kind::Root && selection.hasChildren && !selection.hasFreeChild)
        out.remove("mnuCreateUnit");
    if (!selection.ownsSurroundings) out.remove("mnuModifyLength");
    return out;
}

}  // namespace dept
