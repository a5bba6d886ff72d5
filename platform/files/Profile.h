#pragma once

#include <QString>

namespace files {

// A file of sections and keys, as the suite keeps its settings. Sections and keys ignore letter case, a
// missing key reads as empty, and what other programs wrote meanwhile stays.
class Profile {
  public:
    explicit Profile(const QString& path) : path_(path) {}
    QString value(const QString& section, const QString& key) const;  // null when it is missing
    void setValue(const QString& section, const QString& key, const QString& value) const;

  private:
    QString path_;
};

}  // namespace files
