#pragma once

#include <QFileInfo>
#include <QStringList>
#include <functional>
#include <vector>

#include "ado/Connection.h"
#include "common/Rights.h"

namespace persons {

// A whole picture, whatever the file is called. One that was cut off on its way would take the place of a
// good photo and be half grey.
bool isPicture(const QString& file);

// Stores the pictures of a folder as photos of the persons or units whose code, identity number or name is
// the name of the file.
//
//   const PhotoImporter::Result result = importer.ImportFolder("A001", folder);
//   desktop::MsgBox(this, {.text = result.text(), .title = "信息提示", .names = result.details()});
class PhotoImporter {
  public:
    explicit PhotoImporter(ado::Connection& cn) : Connection(cn) {}

    ado::Connection& Connection;
    common::Rights rights;  // only of those whom the user may see
    QString PersonFilter;   // key query; empty = everybody

    struct Result {
        int stored = 0;
        QStringList without;    // names of those who have no photo now either
        QStringList unknown;    // files that belong to nobody here
        QStringList ambiguous;  // files that fit several persons: nothing was stored
        QStringList unreadable;
        QString text() const;
        QStringList details() const;  // whatever the user has to look after
    };
    // All photos or none: throws when one can't be written.
    Result ImportFolder(const QString& category, const QString& folder);
    // Names of those whose photo another one of the folder would replace.
    QStringList replaced(const QString& category, const QString& folder);

  private:
    struct Somebody {
        common::PersonKey key;
        QString name, number;
        bool hasPhoto = false;
    };
    std::vector<Somebody> shown(const common::SetTable& main);
    // Each picture file with those whom its name means.
    using Meeting = std::function<void(const QFileInfo& file, const QVector<Somebody*>& found)>;
    static void match(std::vector<Somebody>& all, const QString& folder, const Meeting& meet);
};

}  // namespace persons
