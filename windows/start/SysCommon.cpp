/*
 * Answers a program's questions about its user over one borrowed connection and keeps the
 * operation log. Rights and code book are caches filled at the first question: a new connection
 * drops both, a new user only the rights. The connection has to be set before anything here
 * touches the database, as its pointer starts out null.
 */
#include "start/SysCommon.h"

#include <algorithm>
#include <iterator>

#include "desktop/Messages.h"
#include "files/Log.h"

namespace start {

namespace {

struct NumberedMessage {
    int number;
    const char* text;
    desktop::Icon icon;
};
constexpr NumberedMessage messages[] = {
    {SysCommon::loginFailed, "用户名或密码错误！", desktop::Icon::Warning},
    {2, "无法连接数据库！", desktop::Icon::Critical},
    {3, "您没有登录此数据库的权限！", desktop::Icon::Warning},
    {6, "用户不存在！", desktop::Icon::Warning},
    {14, "管理员不能进行此业务！", desktop::Icon::Warning},
    {105, "您没有此功能的权限！", desktop::Icon::Warning},
    {106, "还没有安装“%1”。需要时请与系统管理员联系。", desktop::Icon::Information},
    {120, "您没有任何人员或单位类别的权限！", desktop::Icon::Warning},
};

const NumberedMessage* find(int number) {
    const auto* found = std::ranges::find(messages, number, &NumberedMessage::number);
    return found == std::end(messages) ? nullptr : found;
}

}  // namespace

void SysCommon::setCn(ado::Connection& cn) {
    cn_ = &cn;
    rights_.reset();
    codes_.reset();
}

// " li " becomes "LI". The capitals matter: isAdministrator() compares with "SA" exactly.
void SysCommon::setUserName(const QString& user) {
    user_ = user.trimmed().toUpper();
    rights_.reset();
}

void SysCommon::LoadPrivileges() {
    if (codes_) codes_->forget();  // windows hold on to the book
    // Assigned only after the read succeeded, so an error leaves the former rights in place, or
    // none, and then rights() tries again at the next question.
    rights_ = common::Rights::read(*cn_, user_);
}

const common::Rights& SysCommon::rights() {
    static const common::Rights closed;
    if (!rights_ && !files::tolerate("Rights of a user", [this] { LoadPrivileges(); })) return closed;
    return *rights_;
}

common::CodeBook& SysCommon::codes() {
    if (!codes_) codes_ = std::make_unique<common::CodeBook>(*cn_);
    return *codes_;
}

QString SysCommon::GetCodeDescription(const QString& codeClass, const QString& code) {
    return codes().description(codeClass, code);
}

QString SysCommon::MessageText(int number) {
    const NumberedMessage* found = find(number);
    return found ? QString(found->text) : QString("消息 %1").arg(number);
}

// For 106 the "%1" becomes the given name; other texts pass through unchanged. A number outside
// the table, say 7, shows as "消息 7" with the information icon.
void SysCommon::ShowMessage(int number, QWidget* parent, const QString& about) const {
    const NumberedMessage* found = find(number);
    desktop::MsgBox(parent, MessageText(number).replace("%1", about.isEmpty() ? "此功能的程序" : about),
                    "提示信息", found ? found->icon : desktop::Icon::Information);
}

int SysCommon::messageOf(const ado::Error& error) {
    switch (error.number()) {
        case tsql::LoginFailed: return loginFailed;
        case tsql::PermissionDenied: return 3;
        default: return 0;
    }
}

int SysCommon::LogEnter(const QString& module, int) {
    int id = 0;
    const auto enter = [&] {
        cn_->Execute(
            "insert into SM_OperationLog(id,module,[user],entry) select isnull(max(id),0)+1,?,?,? from "
            "SM_OperationLog",
            {module, user_, ado::serverTime()});
        // The insert doesn't hand back its number, so it is read as the highest one of this user
        // and module.
        id = cn_->value("select max(id) from SM_OperationLog where [user]=? and module=?", {user_, module})
                 .toInt();
    };
    files::tolerate("Operation log", [&] {
        // Programs that start at once find the same number.
        for (int others = 10;; --others) {
            try {
                return enter();
            } catch (const ado::Error& error) {
                // Only a duplicate key is worth another try, which computes max(id)+1 anew. With
                // others running from 10 down to 0 that makes eleven tries; then the error leaves
                // the loop.
                if (error.number() != tsql::DuplicateKey || others == 0) throw;
            }
        }
    });
    return id;
}

void SysCommon::LogLeave(int id) {
    // 0 is what LogEnter answers when it got no number, so there is no row to close.
    if (id == 0) return;
    files::tolerate("Operation log", [&] {
        cn_->Execute("update SM_OperationLog set leave=? where id=?", {ado::serverTime(), id});
    });
}

}  // namespace start
