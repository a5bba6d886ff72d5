#pragma once

#include "dept/Structure.h"

namespace dept {

// The code system as a file for another office: a node with all below it, or the whole organisation for the
// root. Answers how many codes it has.
int writeCodes(const Structure& structure, const QString& code, const QString& path);
// In an order in which parents come first. The file is data only, and refused when it holds no codes.
QVector<Node> readCodes(const QString& path);

}  // namespace dept
