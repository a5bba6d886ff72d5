#pragma once

#include "standards/Entry.h"
#include "standards/Worksheet.h"

namespace standards {

// Adds the lines of an entry to a worksheet. Throws a Fault when the text is wrong.
void translate(const Entry& entry, const Vocabulary& vocabulary, Worksheet& sheet);

}  // namespace standards
