/*
 * Delivers pictures by name from the built-in resources and caches them, so that each is made
 * once. On a dark desktop the text of the SVG gets other colours and is drawn at several sizes;
 * otherwise Qt loads the file itself.
 */
#include "start/Icons.h"

#include <QApplication>
#include <QFile>
#include <QHash>
#include <QPainter>
#include <QSvgRenderer>

#include "start/Look.h"

// Stands outside the namespace, as Q_INIT_RESOURCE doesn't work within one.
static void initialiseResources() {
    Q_INIT_RESOURCE(icons);
}

namespace start {

namespace {

// Lines in dark blue, grey and green would vanish on a dark desktop.
QIcon lighter(QByteArray picture) {
    for (const auto& [dark, light] :
         {std::pair("#2b6cb0", "#6cb0ee"), {"#5f6b7a", "#a9b4c1"}, {"#2f8f6b", "#58c49b"}})
        picture.replace(dark, light);
    QSvgRenderer renderer(picture);
    QIcon out;
    for (const int size : {16, 24, 32, 48, 96}) {
        QPixmap drawn(size, size);
        drawn.fill(Qt::transparent);
        QPainter painter(&drawn);
        renderer.render(&painter);
        out.addPixmap(drawn);
    }
    return out;
}

}  // namespace

QIcon icon(const QString& name) {
    initialiseResources();
    static QHash<QString, QIcon> made;
    const auto known = made.constFind(name);
    if (known != made.constEnd()) return *known;
    QFile file(":/icons/" + name + ".svg");
    // The empty icon is cached as well, so an unknown name isn't looked for twice.
    if (!file.open(QFile::ReadOnly)) return made[name] = QIcon();
    return made[name] = isDark(QApplication::palette()) ? lighter(file.readAll()) : QIcon(file.fileName());
}

}  // namespace start
