#include "components/Icons.h"

#include <QFile>
#include <QHash>

#include "components/OrganisationTree.h"

static void initialiseResources() {
    Q_INIT_RESOURCE(icons);
}

namespace components {

QIcon icon(const QString& name) {
    initialiseResources();
    static QHash<QString, QIcon> made;
    const auto known = made.constFind(name);
    if (known != made.constEnd()) return *known;
    const QString path = ":/icons/" + name + ".svg";
    return made[name] = QFile::exists(path) ? QIcon(path) : QIcon();
}

QIcon iconOf(const TreeNode& node) {
    switch (node.kind) {
        case TreeNode::Unit: return icon("unit");
        case TreeNode::Department: return icon("department");
        case TreeNode::Post: return icon("post");
        case TreeNode::Person: return icon(node.sex == "1" ? "male" : node.sex == "2" ? "female" : "person");
        default: return icon("root");
    }
}

}  // namespace components
