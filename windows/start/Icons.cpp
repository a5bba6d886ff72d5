#include "start/Icons.h"

#include <QFile>
#include <QHash>

static void initialiseResources() {
    Q_INIT_RESOURCE(icons);
}

namespace start {

QIcon icon(const QString& name) {
    initialiseResources();
    static QHash<QString, QIcon> made;
    const auto known = made.constFind(name);
    if (known != made.constEnd()) return *known;
    const QString path = ":/icons/" + name + ".svg";
    return made[name] = QFile::exists(path) ? QIcon(path) : QIcon();
}

}  // namespace start
