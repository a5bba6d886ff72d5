/*
 * Checks the parts of a login and joins them into a connection text; the first blank part is named
 * in a message box and makes the result empty.
 */
#include "start/ConnBuilder.h"

#include "ado/Connection.h"
#include "desktop/Messages.h"

namespace start {

QString ConnBuilder::BuildConnectionString(const QString& server, const QString& database,
                                           const QString& user, const QString& password, int) const {
    const std::pair<QString, const char*> needed[] = {{server, "没有服务器名，请先设置数据库。"},
                                                      {database, "没有数据库名，请先设置数据库。"},
                                                      {user, "没有用户名，请重新登录。"}};
    for (const auto& [value, missing] : needed) {
        if (!value.trimmed().isEmpty()) continue;
        desktop::MsgBox(nullptr, missing, "提示信息", desktop::Icon::Warning);
        return {};
    }
    // Blanks may belong to a password, so it alone goes in untrimmed and unchecked.
    return ado::connectionText({server.trimmed(), database.trimmed(), user.trimmed(), password});
}

}  // namespace start
