#include "exchange/Package.h"

#include <QFile>
#include <QUuid>
#include <QtEndian>

#include <zlib.h>

#include "common/Names.h"
#include "common/Tables.h"

namespace exchange {

namespace {

constexpr auto wageHeading = "WAGE PACKAGE 1\n";

// The contents begin with their size. A few bytes can stand for gigabytes that no unit reports.
QByteArray unpacked(const QByteArray& contents, const QString& file) {
    constexpr qsizetype sizeBytes = 4;
    const qsizetype most = contents.size() * 50 + (16 << 20);
    const qsizetype size =
        contents.size() > sizeBytes ? qsizetype(qFromBigEndian<quint32>(contents.constData())) : 0;
    if (size <= 0 || size > most) refuse("数据包的大小不合理，没有接收：" + file);
    QByteArray out(size, Qt::Uninitialized);
    uLongf length = uLongf(size);
    if (uncompress(reinterpret_cast<Bytef*>(out.data()), &length,
                   reinterpret_cast<const Bytef*>(contents.constData() + sizeBytes),
                   uLong(contents.size() - sizeBytes)) != Z_OK ||
        qsizetype(length) != size)
        refuse("数据包不完整或被改动过，请重新传送：" + file);
    return out;
}

QByteArray contentsOf(const QString& file) {
    QFile source(file);
    if (!source.open(QFile::ReadOnly)) refuse("不能读取文件：" + file);
    const QByteArray all = source.readAll();
    if (!all.startsWith(wageHeading)) refuse("这个文件不是工资业务数据包：" + file);
    const QByteArray mark = all.mid(qstrlen(wageHeading), markOf({}).size()),
                     contents = all.mid(qstrlen(wageHeading) + mark.size());
    if (mark != markOf(contents)) refuse("数据包不完整或被改动过，请重新传送：" + file);
    return unpacked(contents, file);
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
    const QByteArray contents = contentsOf(file);
    QFile target(path());
    if (!target.open(QFile::WriteOnly) || target.write(contents) != contents.size())
        refuse("不能写临时文件：" + target.errorString());
    target.close();
    open();
    const QString kind = said("Kind");
    letter_ = {kind == "报送" ? Letter::Report : Letter::Answer,
               said("Id"),
               said("Category"),
               said("Sender"),
               said("Businesses").split('\n', Qt::SkipEmptyParts),
               common::setIds(said("Sets"))};
    if ((kind != "报送" && kind != "审批") || letter_.id.isEmpty() || !common::isId(letter_.category) ||
        letter_.businesses.isEmpty())
        refuse("这个文件不是工资业务数据包：" + file);
}

QByteArray Package::packed() {
    cn_.Close();
    QFile source(path());
    if (!source.open(QFile::ReadOnly)) refuse("不能读取临时文件：" + source.errorString());
    const QByteArray contents = qCompress(source.readAll());
    open();
    return wageHeading + markOf(contents) + contents;
}

void Package::store(const QByteArray& packed, const QString& file) {
    PackageFile target(file);
    target.write(packed);
    target.publish();
}

bool PackageFile::write(const QByteArray& packed) {
    if (!file_.open(QFile::WriteOnly) || file_.write(packed) != packed.size() || !file_.flush())
        refuse("不能写数据包：" + file_.errorString());
    return true;
}

void PackageFile::publish() {
    if (!file_.commit()) refuse("数据包没有写完，请重新发送：" + file_.errorString());
}

}  // namespace exchange
