#pragma once

#include <QFileInfo>

#include "exchange/PackageBuilder.h"
#include "exchange/Parcel.h"

namespace exchange {

inline constexpr auto recordFiles = "人员和机构信息包 (*.rsb)";

// Records of persons or units of one category, on their way to another office.
class RecordPackage : public Parcel {
  public:
    RecordPackage(const QString& category, const QString& sender);  // without any rows yet
    // Throws when the file isn't one, isn't whole or comes from a newer version.
    explicit RecordPackage(const QString& file);
    void store(const QString& file);  // whole or not at all

    const QString& category() const { return category_; }
    const QString& sender() const { return sender_; }  // names of their units
    const QDateTime& made() const { return made_; }    // invalid: by an older version, which didn't tell
    bool isForUnits() const { return category_.startsWith('C'); }
    common::SetTable mainSet() const { return common::SetTable::mainOf(category_); }
    // In statements: two tables, by their aliases, speak of the same person or unit.
    QString same(const QString& one, const QString& other) const { return mainSet().same(one, other); }
    QString key(const QString& table = {}) const { return mainSet().key(table); }
    SetFields fields();    // that were sent
    int count();           // of persons or units
    int countWithMedia();  // of those who bring photos or other files
    // So that single rows of it are found at once. False: some are there twice, and are searched for.
    bool prepareList(const QString& set);
    bool isLarge() const { return QFileInfo(path()).size() > (100 << 20); }  // with thousands of photos

  private:
    QString category_, sender_;
    QDateTime made_;
    QMap<QString, bool> keyed_;  // tables that were given a key, and whether they took it
};

}  // namespace exchange
