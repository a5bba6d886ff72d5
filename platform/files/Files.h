#pragma once

#include <QString>

namespace files {

// The user's own folder of the suite: settings, layouts, logs. Tests set SUITE_HOME.
QString userFolder();

// Path of a file in a folder, without regard to letter case. Empty when there is none.
QString fileIn(const QString& folder, const QString& name);
// The same for a file beside the programs; the user's own copy comes first.
QString findFile(const QString& folder, const QString& name);
// Where a file that is read with findFile has to be written.
QString writableFile(const QString& name);

// Path for a new file among the user's documents. When the name is taken, a number makes it another one.
QString newDocument(const QString& name);

// UTF-8, or the old Chinese code page; empty when the file can't be read.
QString readText(const QString& path);
QString decoded(const QByteArray& bytes);
// Whole or not at all; throws when it can't be written.
void writeText(const QString& path, const QString& text);

// Number of bytes in the old Chinese code page, by which field lengths count: a Chinese character is two.
int oldLength(const QString& text);

}  // namespace files
