#include "workbook/Package.h"

#include <zip.h>

#include <QBuffer>
#include <QDir>
#include <QFileInfo>
#include <cerrno>
#include <cstring>
#include <list>

#include "ado/Turn.h"
#include "files/NewFile.h"

namespace workbook {

namespace {

// Bytes after unpacking, far more than a workbook with all persons of a province. A small file can hold any
// amount of them, and all of it would go into memory.
constexpr zip_uint64_t largest = 1 << 30;

QString words(zip_error_t& error) {
    switch (zip_error_system_type(&error) == ZIP_ET_SYS ? zip_error_code_system(&error) : 0) {
        case ENOENT: return "没有这个文件夹。";
        case EACCES:
        case EPERM:
        case EROFS: return "没有权限。";
        case ENOSPC:
        case EDQUOT: return "磁盘已满。";
        default: return QString::fromUtf8(zip_error_strerror(&error));
    }
}

zip_t* openedFor(const QString& path, int flags, Error::Kind kind) {
    int code = 0;
    if (zip_t* archive = zip_open(path.toUtf8().constData(), flags, &code)) return archive;
    zip_error_t error;
    zip_error_init_with_code(&error, code);
    const QString why = words(error);
    zip_error_fini(&error);
    throw Error(kind, path + "：" + why);
}

// A part on its way into an archive. The library tells how much it has written, which says little where much
// is saved; so the bar follows what it has read.
struct Source {
    std::unique_ptr<QIODevice> bytes;
    double begin = 0, end = 1;  // its share of all parts
};

zip_int64_t read(void* state, void* data, zip_uint64_t size, zip_source_cmd_t command) {
    const auto& [bytes, begin, end] = *static_cast<Source*>(state);
    const int failure[] = {ZIP_ER_READ, 0};
    switch (command) {
        case ZIP_SOURCE_OPEN: return bytes->open(QIODevice::ReadOnly) ? 0 : -1;
        case ZIP_SOURCE_READ:
            ado::Turn::Part::advance(begin +
                                     (end - begin) * double(bytes->pos()) / double(bytes->size() + 1));
            return bytes->read(static_cast<char*>(data), qint64(size));
        case ZIP_SOURCE_CLOSE: return bytes->close(), 0;
        case ZIP_SOURCE_STAT: {
            auto& entry = *static_cast<zip_stat_t*>(data);
            zip_stat_init(&entry);
            entry.size = zip_uint64_t(bytes->size());
            entry.valid = ZIP_STAT_SIZE;
            return sizeof entry;
        }
        case ZIP_SOURCE_ERROR: return std::memcpy(data, failure, sizeof failure), sizeof failure;
        case ZIP_SOURCE_FREE: return 0;
        case ZIP_SOURCE_SUPPORTS: return ZIP_SOURCE_SUPPORTS_READABLE;
        default: return -1;
    }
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
    const QString made = path + ".part";
    zip_t* archive = openedFor(made, ZIP_CREATE | ZIP_TRUNCATE, Error::NotWritten);
    std::list<Source> sources;
    qint64 size = 0;
    const auto add = [&](const QString& name, std::unique_ptr<QIODevice> bytes) {
        const auto begin = double(size);
        size += bytes->size();
        sources.push_back({std::move(bytes), begin, double(size)});
        zip_source_t* source = zip_source_function(archive, workbook::read, &sources.back());
        const zip_int64_t entry =
            source ? zip_file_add(archive, name.toUtf8().constData(), source, ZIP_FL_ENC_UTF_8) : -1;
        // The library's own choice takes five times as long and saves a twentieth.
        if (entry >= 0 && zip_set_file_compression(archive, zip_uint64_t(entry), ZIP_CM_DEFLATE, 6) == 0)
            return;
        if (entry < 0) zip_source_free(source);
        zip_discard(archive);
        throw Error(Error::NotWritten, "不能写入工作簿：" + path);
    };
    const auto addPart = [&](const QString& name) {
        auto bytes = std::make_unique<QBuffer>();
        bytes->setData(parts_[name]);
        add(name, std::move(bytes));
    };
    // Programs look for the list of contents first.
    const QString contents = "[Content_Types].xml";
    addPart(contents);
    for (const QString& name : parts_.keys())
        if (name != contents) addPart(name);
    for (auto file = files_.begin(); file != files_.end(); ++file)
        add(file.key(), std::make_unique<QFile>(*file));
    for (Source& source : sources) source.begin /= double(size), source.end /= double(size);
    // A long list takes a while here. A turn of its own, since only its holder may be stopped.
    const ado::Turn turn;
    const ado::Turn::Part packing(0, 1);
    zip_register_cancel_callback_with_state(
        archive, [](zip_t*, void*) { return int(ado::Turn::takeStop()); }, nullptr, nullptr);
    if (zip_close(archive) != 0) {
        const QString why = words(*zip_get_error(archive));
        zip_discard(archive);
        throw Error(Error::NotWritten, path + "：" + why);
    }
    try {
        files::replaceFile(path, made);
    } catch (const std::runtime_error& error) {
        throw Error(Error::NotWritten, QString::fromUtf8(error.what()));
    }
}

}  // namespace workbook
