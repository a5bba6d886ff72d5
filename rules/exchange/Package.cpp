/*
 * Makes one compressed file of a parcel's database, and a database of such a file. The file
 * consists of a heading, a mark reckoned from everything after it, the size of the database and a
 * zlib stream. On receipt heading and mark are checked first, then the size, and only then is
 * anything unpacked; the letter is read from the opened database last. Packing needs the database
 * closed, so its connection is interrupted meanwhile.
 */
#include "exchange/Package.h"

#include <QFile>
#include <QUuid>
#include <QtEndian>

#include <zlib.h>

#include <memory>

#include "ado/Turn.h"
#include "common/Names.h"
#include "common/Tables.h"

namespace exchange {

namespace {

constexpr auto wageHeading = "WAGE PACKAGE 1\n";
constexpr qsizetype chunk = 1 << 20, sizeBytes = 4;
constexpr int quickly = 3;  // half the time of the smallest package, which would be smaller by a tenth

using Stream = std::unique_ptr<z_stream, int (*)(z_stream*)>;

// Offers the whole room for output again. It must come before each call of deflate or inflate, and
// the amount produced is then the room's size less avail_out.
void take(z_stream& stream, QByteArray& room) {
    stream.next_out = reinterpret_cast<Bytef*>(room.data());
    stream.avail_out = uInt(room.size());
}

// A large office's database is too much for the memory, its package isn't. The contents begin with the size
// of the database.
void pack(QFile& database, QByteArray& contents) {
    contents.resize(contents.size() + sizeBytes);
    // Big-endian, so that the file reads the same on every machine: 1 MiB is stored as 00 10 00
    // 00.
    qToBigEndian(quint32(database.size()), contents.end() - sizeBytes);
    z_stream stream{};
    deflateInit(&stream, quickly);
    // Frees what zlib holds, also when something below throws.
    const Stream ended(&stream, deflateEnd);
    QByteArray room(chunk, Qt::Uninitialized);
    for (bool isLast = false; !isLast;) {
        QByteArray bytes = database.read(chunk);
        // The loop ends with the piece that reaches the end of the file, so an empty read is an
        // error here, not the end.
        if (bytes.isEmpty()) refuse("不能读取临时文件：" + database.errorString());
        isLast = database.atEnd();
        ado::Turn::Part::advance(double(database.pos()) / double(database.size()));
        stream.next_in = reinterpret_cast<Bytef*>(bytes.data());
        stream.avail_in = uInt(bytes.size());
        // A room that came back full may mean that more output is waiting, so the same input goes
        // on until some room is left over.
        do {
            take(stream, room);
            deflate(&stream, isLast ? Z_FINISH : Z_NO_FLUSH);
            contents.append(room.constData(), room.size() - qsizetype(stream.avail_out));
        } while (stream.avail_out == 0);
    }
}

// A few bytes can stand for gigabytes that no unit reports.
void unpack(QByteArray contents, QFile& database, const QString& file) {
    // Contents of 1 MiB may claim up to 50 + 16 = 66 MiB. With four bytes or fewer there is no
    // stream, and "left" becomes 0 and is refused.
    const qsizetype most = contents.size() * 50 + (16 << 20);
    qsizetype left =
        contents.size() > sizeBytes ? qsizetype(qFromBigEndian<quint32>(contents.constData())) : 0;
    if (left <= 0 || left > most) refuse("数据包的大小不合理，没有接收：" + file);
    z_stream stream{};
    inflateInit(&stream);
    const Stream ended(&stream, inflateEnd);
    stream.next_in = reinterpret_cast<Bytef*>(contents.data() + sizeBytes);
    stream.avail_in = uInt(contents.size() - sizeBytes);
    QByteArray room(chunk, Qt::Uninitialized);
    int state = Z_OK;
    const ado::Turn::Part all(0, 1);
    const auto size = double(left);
    // Goes on at 0 too, because zlib may report the end of the stream only in a turn after the
    // last byte. More bytes than announced make "left" negative and end the loop; a stream cut
    // short ends it with another state.
    while (state == Z_OK && left >= 0) {
        ado::Turn::Part::advance(1 - double(left) / size);
        if (ado::Turn::takeStop()) throw ado::stopped();
        take(stream, room);
        state = inflate(&stream, Z_NO_FLUSH);
        const qsizetype got = room.size() - qsizetype(stream.avail_out);
        left -= got;
        if (database.write(room.constData(), got) != got) refuse("不能写临时文件：" + database.errorString());
    }
    if (state != Z_STREAM_END || left != 0) refuse("数据包不完整或被改动过，请重新传送：" + file);
}

QByteArray contentsOf(const QString& file) {
    QFile source(file);
    if (!source.open(QFile::ReadOnly)) refuse("不能读取文件：" + file);
    if (source.read(qstrlen(wageHeading)) != wageHeading) refuse("这个文件不是工资业务数据包：" + file);
    // markOf({}) is asked only for the length of a mark, as packed() does when it leaves room for
    // one.
    const QByteArray mark = source.read(markOf({}).size()), contents = source.readAll();
    if (mark != markOf(contents)) refuse("数据包不完整或被改动过，请重新传送：" + file);
    return contents;
}

}  // namespace

Package::Package(const Letter& letter) : letter_(letter) {
    if (letter_.id.isEmpty()) letter_.id = QUuid::createUuid().toString(QUuid::WithoutBraces);
    begin({{"Kind", letter_.kind == Letter::Report ? "报送" : "审批"},
           {"Id", letter_.id},
           {"Category", letter_.category},
           {"Sender", letter_.sender},
           {"Businesses", letter_.businesses.join('\n')},
           {"Sets", letter_.sets.join(',')}});
}

Package::Package(const QString& file) {
    QFile target(path());
    if (!target.open(QFile::WriteOnly)) refuse("不能写临时文件：" + target.errorString());
    unpack(contentsOf(file), target, file);
    // Writing is buffered, so a full disk may show only now.
    if (!target.flush()) refuse("不能写临时文件：" + target.errorString());
    target.close();
    open();
    const QString kind = said("Kind");
    letter_ = {kind == "报送" ? Letter::Report : Letter::Answer,
               said("Id"),
               said("Category"),
               said("Sender"),
               said("Businesses").split('\n', Qt::SkipEmptyParts),
               common::setIds(said("Sets"))};
    // Any word but "报送" was taken for an answer above, so the word itself is checked here.
    if ((kind != "报送" && kind != "审批") || letter_.id.isEmpty() || !common::isId(letter_.category) ||
        letter_.businesses.isEmpty())
        refuse("这个文件不是工资业务数据包：" + file);
}

QByteArray Package::packed() {
    cn_.Close();
    QFile source(path());
    if (!source.open(QFile::ReadOnly)) refuse("不能读取临时文件：" + source.errorString());
    const qsizetype begin = qsizetype(qstrlen(wageHeading)), end = begin + markOf({}).size();
    // Zeros keep the mark's place until the contents are there to reckon it from.
    QByteArray out = wageHeading + QByteArray(end - begin, '\0');
    ado::asPart(0, 0.9, [&] { pack(source, out); });
    // A view into "out" without a copy, so it has to be used up before "out" changes. The mark
    // then replaces zeros of the same length and moves nothing.
    const QByteArray mark = markOf(QByteArray::fromRawData(out.constData() + end, out.size() - end));
    out.replace(begin, mark.size(), mark);
    out.squeeze();  // it grew by doubling, and is copied where it is kept
    open();
    return out;
}

void Package::store(const QByteArray& packed, const QString& file) {
    PackageFile target(file);
    target.write(packed);
    target.publish();
}

bool PackageFile::write(const QByteArray& packed) {
    file_.write(packed);
    file_.store();
    return true;
}

void PackageFile::publish() {
    file_.finish();
}

}  // namespace exchange
