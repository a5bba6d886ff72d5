#pragma once

#include <QString>

class QWidget;

namespace start {

// Asks where a file for another office goes, or where one from there lies: a folder that both can reach, or a
// medium. The folder is kept for the next time.
struct RemoteTransfer {
    QString Subject = "远程数据传输";
    QString FileFilter = "工资业务数据包 (*.gzb)";

    // Both answer the path, empty when the user cancelled.
    QString ShowSend(const QString& suggestedName, QWidget* parent) const;
    QString ShowReceive(QWidget* parent) const;
};

}  // namespace start
