#include "workbook/Package.h"

#include <zip.h>

#include <QDir>
#include <QFileInfo>

#include "ado/Turn.h"

namespace workbook {

namespace {

// Bytes after unpacking, far more than a workbook with all persons of a province. A small file can hold any
// amount of them, and all of it would go into memory.
constexpr zip_uint64_t largest = 1 << 30;

QString words(zip_error_t& error) {
    const QString text = QString::fromUtf8(zip_error_strerror(&error));
    zip_error_fini(&error);
    return text;
}

zip_t* openedFor(const QString& path, int flags, Error::Kind kind) {
    int code = 0;
    if (zip_t* archive = zip_open(path.toUtf8().constData(), flags, &code)) return archive;
    zip_error_t error;
    zip_error_init_with_code(&error, code);
    throw Error(kind, path + "：" + words(error));
}

}  // namespace

bool isOpenElsewhere(const QString& path) {
    const QFileInfo file(path);
    return file.dir().exists(".~lock." + file.fileName() + "#") || file.dir().exists("~$" + file.fileName());
}

void Package::read(const QString& path) {
    zip_t* archive = openedFor(path, ZIP_RDONLY, Error::Unreadable);
    const std::unique_ptr<zip_t, void (*)(zip_t*)> closing(archive, zip_discard);
    parts_.clear();
    zip_uint64_t size = 0;
    for (zip_int64_t i = 0; i < zip_get_num_entries(archive, 0); ++i) {
        zip_stat_t entry;
        if (zip_stat_index(archive, zip_uint64_t(i), 0, &entry) != 0) continue;
        if (entry.size > largest || (size += entry.size) > largest)
            throw Error(Error::Unreadable, "工作簿太大，不能打开：" + path);
        QByteArray bytes(qsizetype(entry.size), Qt::Uninitialized);
        zip_file_t* file = zip_fopen_index(archive, zip_uint64_t(i), 0);
        const bool whole = file && zip_fread(file, bytes.data(), entry.size) == zip_int64_t(entry.size);
        if (file) zip_fclose(file);
        if (!whole) throw Error(Error::Unreadable, "工作簿已损坏：" + path);
        parts_[QString::fromUtf8(entry.name)] = bytes;
    }
}

void Package::write(const QString& path) const {
    if (isOpenElsewhere(path)) throw Error(Error::InUse, "文件正在被其他程序使用，请先关闭它：" + path);
    zip_t* archive = openedFor(path, ZIP_CREATE | ZIP_TRUNCATE, Error::NotWritten);
    const auto add = [&](const QString& name, zip_source_t* source) {
        const zip_int64_t entry =
            source ? zip_file_add(archive, name.toUtf8().constData(), source, ZIP_FL_ENC_UTF_8) : -1;
        // The library's own choice takes five times as long and saves a twentieth.
        if (entry >= 0 && zip_set_file_compression(archive, zip_uint64_t(entry), ZIP_CM_DEFLATE, 6) == 0)
            return;
        if (entry < 0) zip_source_free(source);
        zip_discard(archive);
        throw Error(Error::NotWritten, "不能写入工作簿：" + path);
    };
    // Programs look for the list of contents first.
    const QString contents = "[Content_Types].xml";
    add(contents,
        zip_source_buffer(archive, parts_[contents].constData(), zip_uint64_t(parts_[contents].size()), 0));
    for (auto part = parts_.begin(); part != parts_.end(); ++part)
        if (part.key() != contents)
            add(part.key(), zip_source_buffer(archive, part->constData(), zip_uint64_t(part->size()), 0));
    for (auto file = files_.begin(); file != files_.end(); ++file)
        add(file.key(), zip_source_file(archive, file->toUtf8().constData(), 0, -1));
    // A long list takes a while here. A turn of its own, since only its holder may be stopped.
    const ado::Turn turn;
    const ado::Turn::Part packing(0, 1);
    zip_register_progress_callback_with_state(
        archive, 0.01, [](zip_t*, double done, void*) { ado::Turn::Part::advance(done); }, nullptr, nullptr);
    zip_register_cancel_callback_with_state(
        archive, [](zip_t*, void*) { return int(ado::Turn::takeStop()); }, nullptr, nullptr);
    if (zip_close(archive) == 0) return;
    const QString why = QString::fromUtf8(zip_strerror(archive));
    zip_discard(archive);
    throw Error(Error::NotWritten, path + "：" + why);
}

}  // namespace workbook
