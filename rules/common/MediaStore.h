#pragma once

#include <QMap>

#include "ado/Connection.h"
#include "common/Names.h"

namespace common {

// Photo and further media of a person or unit: five slots, the first is the photo.
class MediaStore {
  public:
    // Category "A…": persons, else units.
    MediaStore(ado::Connection& cn, const QString& category, const PersonKey& key);

    QString owner() const;              // his name
    QMap<int, QString> titles() const;  // of the used slots
    // Writes the slot to a file with the stored extension and answers its name; empty = nothing there.
    QString read(int slot, const QString& file) const;
    struct File {
        QString extension;
        QByteArray bytes;
    };
    File file(int slot) const;  // as it was before it was stored
    QByteArray content(int slot) const { return file(slot).bytes; }
    void write(int slot, const QString& file, const QString& title);
    // In the first free slot behind the photo's. False: there is none.
    bool add(const QString& file, const QString& title);
    void clear(int slot);

    // Takes over what another row of a media table has of the same person (unit): his photo, and files by
    // their titles. No file gives way to one of another title, and where own ones are kept, none does at all.
    // The row has these columns, and here is one already. Answers whether anything changed.
    static constexpr auto columns = "caption1,ole1,caption2,ole2,caption3,ole3,caption4,ole4,caption5,ole5";
    enum Own { Replaced, Kept };
    bool take(const ado::Row& files, Own own);
    bool has(const ado::Row& files) const;  // taken over they would change nothing

  private:
    QStringList changes(const ado::Row& files, Own own, QVariantList& values) const;
    void put(int slot, const QVariant& title, const QVariant& content);
    ado::Connection& cn_;
    const QString category_;
    QString table_, main_, key_;
    QVariantList values_;
};

}  // namespace common
