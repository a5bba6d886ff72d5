#include "database/Accounts.h"

#include <QRandomGenerator>

#include "ado/Connection.h"

namespace database {

QString madePassword() {
    static const QString signs = "abcdefghijkmnpqrstuvwxyzABCDEFGHJKLMNPQRSTUVWXYZ23456789";
    QString out;
    for (int i = 0; i < 16; ++i) out += signs[QRandomGenerator::system()->bounded(int(signs.size()))];
    return out;
}

static ado::Recordset newPassword(ado::Connection& cn, const QVariantList& arguments) {
    const QString user = arguments.value(0).toString(), made = madePassword();
    ado::Logins logins(cn);
    try {
        logins.add(user, made);
    } catch (const ado::Error& error) {
        if (error.number() != tsql::DuplicateKey) throw;
        logins.changePassword(user, cn.login().password, made);
    }
    return ado::recordsetOf({{"Password", tsql::Type::text(16)}}, {{made}});
}

static ado::Recordset dropLogin(ado::Connection& cn, const QVariantList& arguments) {
    ado::Logins(cn).remove(arguments.value(0).toString());
    return {};
}

void registerAccountProcedures() {
    ado::registerProcedure("NewPassword", newPassword);
    ado::registerProcedure("DropLogin", dropLogin);
}

}  // namespace database
