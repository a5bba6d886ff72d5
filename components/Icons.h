#pragma once

#include <QIcon>
#include <QString>

namespace components {

struct TreeNode;

// A picture of the suite, sharp at every size: "unit", "save" … Unknown names are an empty icon.
QIcon icon(const QString& name);
QIcon iconOf(const TreeNode& node);

}  // namespace components
