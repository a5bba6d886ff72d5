/*
 * Answers what the current user may do, from rights read once and kept until the connection or the
 * user changes. Questions pass through GetPriv or privileges(), which calls read() when nothing is
 * kept and falls back to closed() when reading fails. Besides that it shows numbered messages,
 * keeps a code book on the same connection and writes the operation log. A connection must be set
 * before rights, codes or the log are used.
 */
#include "start/SysCommon.h"

#include <algorithm>
#include <iterator>

#include "common/Privileges.h"
#include "common/Tables.h"
#include "platform/desktop/Messages.h"
#include "platform/files/Log.h"

namespace start {

namespace {

// Also the keys of the texts, so they must be in capitals: GetPriv capitalises the kind before it
// searches.
constexpr const char* listKinds[] = {"TYPE_PRIV", "T_PRIV", "T_PRIV2", "T_PRIV3",
                                     "T_PRIV4",   "F_PRIV", "F_PRIV2"};
constexpr const char* none = "('')";

struct NumberedMessage {
    int number;
    const char* text;
    desktop::Icon icon;
};
constexpr NumberedMessage messages[] = {
    {1, "用户名或密码错误！", desktop::Icon::Warning},
    {2, "无法连接数据库！", desktop::Icon::Critical},
    {3, "您没有登录此数据库的权限！", desktop::Icon::Warning},
    {6, "用户不存在！", desktop::Icon::Warning},
    {14, "管理员不能进行此业务！", desktop::Icon::Warning},
    {105, "您没有此功能的权限！", desktop::Icon::Warning},
    {106, "找不到要运行的程序！", desktop::Icon::Critical},
    {120, "您没有任何人员或单位类别的权限！", desktop::Icon::Warning},
};

// Letters of every script pass, Chinese ones too, but blanks, quotes and brackets don't. The name
// becomes part of a table name.
bool isPlainName(const QString& name) {
    return !name.isEmpty() &&
           std::all_of(name.begin(), name.end(), [](QChar c) { return c.isLetterOrNumber() || c == '_'; });
}

}  // namespace

// Only the address is kept, so the connection must outlive its use here. Rights and codes came
// from the former connection and are dropped.
void SysCommon::setCn(ado::Connection& cn) {
    cn_ = &cn;
    privileges_.reset();
    codes_.reset();
}

void SysCommon::setUserName(const QString& user) {
    // Capitals make "sa" the administrator, whose name is compared with "SA".
    user_ = user.trimmed().toUpper();
    privileges_.reset();
}

void SysCommon::LoadPrivileges() {
    codes_.reset();
    // Unlike privileges(), this lets an error through to the caller. Rights kept before then stay
    // as they were, because the assignment comes after the reading.
    privileges_ = std::make_unique<Privileges>(read());
}

// What somebody may do of whom nothing is known.
const SysCommon::Privileges& SysCommon::closed() {
    static const Privileges privileges = [] {
        Privileges out;
        for (const char* kind : listKinds) out.texts[kind] = none;
        out.texts["D_PRIV"] = out.texts["D_PRIVS"] = none;
        out.texts["CONDITION_PRIV"] = "1=0";
        out.texts["DEP_TREE"] = "sr_department";
        return out;
    }();
    return privileges;
}

const SysCommon::Privileges& SysCommon::privileges() {
    if (privileges_) return *privileges_;
    try {
        privileges_ = std::make_unique<Privileges>(read());
        return *privileges_;
    } catch (const ado::Error& error) {
        files::log("Rights of " + user_ + ": " + error.text());
        // The refusal isn't kept in privileges_, so the next question tries to read again.
        return closed();
    }
}

SysCommon::Privileges SysCommon::read() const {
    // Starts with everything refused and replaces it piece by piece; a user without any rows keeps
    // the refusals, though possibly with a department tree of his own.
    Privileges out = closed();
    const QString tree = "dep_" + user_;
    if (isPlainName(user_) && common::hasTable(*cn_, tree)) out.texts["DEP_TREE"] = tree;
    const ado::Recordset rows = common::storedPrivileges(*cn_, user_);
    if (rows.RecordCount() == 0) return out;
    for (const ado::Row row : rows)
        for (const QString& function : common::listEntries(row.text("OperPriv")))
            out.functions << function.toUpper();
    for (const char* kind : listKinds) out.texts[kind] = common::allowedList(rows, kind);
    const QString units = common::allowedList(rows, "D_Priv");
    out.texts["D_PRIV"] = units;
    out.texts["D_PRIVS"] = units == none ? units : units.mid(1).chopped(1);
    const QStringList conditions = common::restrictions(rows, "CONDITION_PRIV");
    // Each condition gets its own brackets so that an "and" or "or" inside it keeps its meaning:
    // a=1 and b=2 as two entries become (a=1) or (b=2). No condition at all replaces the refusing
    // 1=0 with no restriction.
    out.texts["CONDITION_PRIV"] = conditions.isEmpty() ? "" : "(" + conditions.join(") or (") + ")";
    out.texts["SAFELEVEL"] = rows.at(0).text("safelevel");
    return out;
}

QString SysCommon::GetPriv(const QString& kind, const QString& key) {
    const QString asked = kind.trimmed().toUpper();
    // Function codes are compared whole and without regard to case. For the administrator the
    // rights aren't even read.
    if (asked == "OPERPRIV")
        return isAdministrator() || privileges().functions.contains(key.trimmed().toUpper()) ? "TRUE"
                                                                                             : "FALSE";
    if (isAdministrator()) return asked == "DEP_TREE" ? "sr_department" : "";
    const auto& texts = privileges().texts;
    const auto text = texts.find(asked);
    return text == texts.end() ? QString() : text->second;
}

bool SysCommon::allowsAny(const QString& prefix) {
    const QSet<QString>& held = privileges().functions;
    return isAdministrator() || std::any_of(held.begin(), held.end(), [&](const QString& code) {
               return code.startsWith(prefix.toUpper());
           });
}

bool SysCommon::has(const QString& kind, const QString& id) {
    return common::FieldRights::allowsSet(GetPriv(kind), id.trimmed());
}

common::FieldRights SysCommon::fieldRights() {
    return {GetPriv("T_Priv"),  GetPriv("T_Priv2"), GetPriv("T_Priv3"),
            GetPriv("T_Priv4"), GetPriv("F_Priv"),  GetPriv("F_Priv2")};
}

common::CodeBook& SysCommon::codes() {
    // Made at the first use. References handed out end with the next setCn or LoadPrivileges,
    // which drop the book.
    if (!codes_) codes_ = std::make_unique<common::CodeBook>(*cn_);
    return *codes_;
}

QString SysCommon::GetCodeDescription(const QString& codeClass, const QString& code) {
    return codes().description(codeClass, code);
}

void SysCommon::ShowMessage(int number, QWidget* parent) const {
    const auto* found = std::find_if(std::begin(messages), std::end(messages),
                                     [&](const auto& m) { return m.number == number; });
    // A number outside the table is still shown, as itself: 7 gives "消息 7".
    if (found == std::end(messages))
        return void(desktop::MsgBox(parent, QString("消息 %1").arg(number), "提示信息"));
    desktop::MsgBox(parent, found->text, "提示信息", found->icon);
}

// Answers 1 to 3 are numbers in the table of messages and can go straight to ShowMessage. 0 has no
// entry there, so callers must test for it.
int SysCommon::messageOf(const ado::Error& error) {
    switch (error.number()) {
        case tsql::LoginFailed: return 1;
        case tsql::NotReached: return 2;
        case tsql::PermissionDenied: return 3;
        default: return 0;
    }
}

int SysCommon::LogEnter(const QString& module, int) {
    int id = 0;
    files::tolerate("Operation log", [&] {
        // Inserting and reading back belong together, since the id is worked out in the statement:
        // after 41 comes 42, and in an empty table isnull makes it 1. If the insert fails, id
        // stays 0.
        ado::Transaction transaction(*cn_);
        cn_->Execute(
            "insert into SM_OperationLog(id,module,[user],entry) select isnull(max(id),0)+1,?,?,? from "
            "SM_OperationLog",
            {module, user_, ado::serverTime()});
        id = cn_->value("select max(id) from SM_OperationLog").toInt();
        transaction.commit();
    });
    return id;
}

void SysCommon::LogLeave(int id) {
    // 0 is what LogEnter answers when it wrote no row.
    if (id == 0) return;
    files::tolerate("Operation log", [&] {
        cn_->Execute("update SM_OperationLog set leave=? where id=?", {ado::serverTime(), id});
    });
}

}  // namespace start
