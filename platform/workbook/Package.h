#pragma once

#include <QByteArray>
#include <QMap>
#include <QString>
#include <stdexcept>

namespace workbook {

class Error : public std::runtime_error {
  public:
    enum Kind { Unreadable, InUse, NotWritten };
    Error(Kind kind, const QString& text) : std::runtime_error(text.toStdString()), kind_(kind) {}
    Kind kind() const { return kind_; }

  private:
    Kind kind_;
};

// The parts of an .xlsx file: XML texts and pictures in a zip archive.
class Package {
  public:
    void read(const QString& path);
    // The file appears whole or not at all.
    void write(const QString& path) const;

    bool has(const QString& name) const { return parts_.contains(name); }
    QByteArray part(const QString& name) const { return parts_.value(name); }
    void setPart(const QString& name, const QByteArray& bytes) { parts_[name] = bytes; }
    // Taken from a file when the package is written, in place of a part of this name.
    void setFile(const QString& name, const QString& path) { parts_.remove(name), files_[name] = path; }
    void remove(const QString& name) { parts_.remove(name); }

  private:
    QMap<QString, QByteArray> parts_;
    QMap<QString, QString> files_;
};

// Has a spreadsheet program this file open?
bool isOpenElsewhere(const QString& path);

}  // namespace workbook
