#include <QApplication>

#include "common/Procedures.h"
#include "components/SuiteConfig.h"
#include "dept/frmOrgan.h"
#include "platform/desktop/Messages.h"
#include "platform/desktop/Programs.h"

// dept 2 SERVER DATABASE USER, the password beside it.
int main(int argc, char** argv) {
    QApplication application(argc, argv);
    components::SuiteConfig::setAppPath(QApplication::applicationDirPath());
    common::registerProcedures();
    const QStringList fields = application.arguments().mid(1);
    dept::Session session;
    try {
        const int message = session.open(
            {fields.value(1), fields.value(2), fields.value(3), desktop::takePassword().value_or("")});
        if (message != 0) return session.SysCommon.ShowMessage(message), 1;
    } catch (const ado::Error& error) {
        desktop::MsgBox(nullptr, error.text(), "机构/岗位设置", desktop::Icon::Critical);
        return 1;
    }
    dept::frmOrgan window(session);
    window.load();
    window.show();
    return application.exec();
}
