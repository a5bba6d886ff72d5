#pragma once

#include <QImage>

namespace reports {

// A picture from a file's bytes, upright and not larger than the room; a large one is already read smaller.
// Null: it is none.
QImage pictureOf(const QByteArray& file, QSize room);
// The same as a PNG file; empty: it is none.
QByteArray pngOf(const QByteArray& file, QSize room);
// Upright, as large as it's stored; empty: it is none.
QSize pictureSize(const QByteArray& file);

}  // namespace reports
