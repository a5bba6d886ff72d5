/*
 * Packs a file behind a heading with a SHA-256 digest at its end, takes it out again, and creates
 * or opens the database that travels this way. Packing and unpacking share one loop that copies
 * and hashes portion by portion, so the contents needn't fit into memory. The digest covers the
 * contents alone, not the heading.
 */
#include "exchange/Parcel.h"

#include <openssl/evp.h>

#include <QFile>
#include <functional>
#include <memory>

#include "ado/Turn.h"
#include "files/NewFile.h"

namespace exchange {

namespace {

constexpr qint64 portion = 1 << 20;
constexpr int digestSize = 32;

class Mark {
  public:
    Mark() { EVP_DigestInit_ex(context_.get(), EVP_sha256(), nullptr); }
    void add(const char* bytes, qint64 size) { EVP_DigestUpdate(context_.get(), bytes, size_t(size)); }
    QByteArray result() {
        QByteArray out(digestSize, '\0');
        EVP_DigestFinal_ex(context_.get(), reinterpret_cast<unsigned char*>(out.data()), nullptr);
        return out;
    }

  private:
    std::unique_ptr<EVP_MD_CTX, decltype(&EVP_MD_CTX_free)> context_{EVP_MD_CTX_new(), EVP_MD_CTX_free};
};

// Carries so many bytes over and answers their mark.
QByteArray carry(QFileDevice& from, qint64 left, const std::function<void(const QByteArray&)>& write) {
    Mark mark;
    QByteArray bytes(portion, Qt::Uninitialized);
    const ado::Turn::Part all(0, 1);
    const auto size = double(left);
    // 2.5 MiB take three reads and report 0, 0.4 and 0.8. Empty contents skip the loop, and with
    // it the division by their size, and yield the digest of no bytes.
    while (left > 0) {
        ado::Turn::Part::advance(1 - double(left) / size);
        if (ado::Turn::takeStop()) throw ado::stopped();
        const qint64 some = from.read(bytes.data(), qMin(left, portion));
        if (some <= 0) refuse("不能读取文件：" + from.errorString());
        // The wrapped array is no copy, so a writer must be done with it before the next read
        // fills the buffer again.
        write(QByteArray::fromRawData(bytes.constData(), some));
        mark.add(bytes.constData(), some);
        left -= some;
    }
    return mark.result();
}

}  // namespace

QByteArray markOf(const QByteArray& contents) {
    Mark mark;
    mark.add(contents.constData(), contents.size());
    return mark.result();
}

void seal(const QString& contents, const QByteArray& heading, const QString& file) {
    QFile source(contents);
    if (!source.open(QFile::ReadOnly)) refuse("不能读取临时文件：" + source.errorString());
    files::NewFile target(file);
    target.write(heading);
    // carry has to finish before its result can be written, so the digest ends up behind the
    // contents.
    target.write(carry(source, source.size(), [&](const QByteArray& bytes) { target.write(bytes); }));
    target.finish();
}

void unseal(const QString& file, const QByteArray& heading, const QString& contents) {
    QFile source(file), target(contents);
    if (!source.open(QFile::ReadOnly)) refuse("不能读取文件：" + source.errorString());
    const auto check = [&](bool isWritten) {
        if (!isWritten) refuse("不能写临时文件：" + target.errorString());
    };
    check(target.open(QFile::WriteOnly));
    const qint64 size = source.size() - heading.size() - digestSize;
    const bool isLong = size > 0 && source.seek(heading.size());
    const auto write = [&](const QByteArray& bytes) { check(target.write(bytes) == bytes.size()); };
    const QByteArray mark = isLong ? carry(source, size, write) : QByteArray();
    check(target.flush());
    // After carry the source stands right behind the contents, so this reads the stored digest.
    // The contents are written before they are checked: use them only if unseal returns.
    if (!isLong || mark != source.read(digestSize)) refuse("数据包不完整或被改动过，请重新传送：" + file);
}

void Parcel::begin(const std::vector<QVariantList>& letter) {
    cn_.OpenFile(path(), ado::Connection::Create);
    cn_.Execute("create table Letter(Name varchar(20),Value text,primary key(Name))");
    cn_.WriteRows("insert into Letter values(?,?)", letter);
}

void Parcel::open() {
    cn_.OpenFile(path(), ado::Connection::ReadWrite);
}

}  // namespace exchange
