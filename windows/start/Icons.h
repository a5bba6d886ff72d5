#pragma once

#include <QIcon>
#include <QString>

namespace start {

// A picture of the suite, sharp at every size: "unit", "save" … Unknown names are an empty icon.
QIcon icon(const QString& name);

}  // namespace start
