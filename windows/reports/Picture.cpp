/*
 * Decodes the bytes of an image file with QImageReader, upright and shrunk to a room. Sizes are
 * compared upright but handed to the reader as the file is stored, since it scales before it
 * turns.
 */
#include "reports/Picture.h"

#include <QBuffer>
#include <QImageReader>

namespace reports {

namespace {

// Phones store a photo as the sensor lies and note how it was held.
QSize uprightSize(const QImageReader& reader) {
    return reader.transformation() & QImageIOHandler::TransformationRotate90 ? reader.size().transposed()
                                                                             : reader.size();
}

}  // namespace

QImage pictureOf(const QByteArray& file, QSize room) {
    QBuffer buffer;
    buffer.setData(file);
    QImageReader reader(&buffer);
    reader.setAutoTransform(true);
    const QSize size = uprightSize(reader);
    if (size.width() > room.width() || size.height() > room.height()) {
        const QSize smaller = size.scaled(room, Qt::KeepAspectRatio).expandedTo({1, 1});
        // A file stored as 4000x3000 and turned by 90° counts as 3000x4000; a room of 600x800
        // gives 600x800, which the reader must get as 800x600.
        reader.setScaledSize(size == reader.size() ? smaller : smaller.transposed());
    }
    return reader.read();
}

QByteArray pngOf(const QByteArray& file, QSize room) {
    QByteArray out;
    QBuffer buffer(&out);
    buffer.open(QIODevice::WriteOnly);
    if (const QImage picture = pictureOf(file, room); !picture.isNull()) picture.save(&buffer, "png");
    return out;
}

QSize pictureSize(const QByteArray& file) {
    QBuffer buffer;
    buffer.setData(file);
    const QImageReader reader(&buffer);
    return reader.canRead() ? uprightSize(reader) : QSize();
}

}  // namespace reports
