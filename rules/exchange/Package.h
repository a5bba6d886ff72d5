#pragma once

#include <QStringList>

#include "exchange/Parcel.h"
#include "files/NewFile.h"

namespace exchange {

// What a package of wage changes says about itself.
struct Letter {
    enum Kind { Report, Answer };  // a unit's wage changes, and what the superior office decided
    Kind kind = Report;
    QString id;              // an answer has that of the report
    QString category;        // of the persons
    QString sender;          // names of their units
    QStringList businesses;  // "1,正常晋升工资"
    QStringList sets;        // that the businesses changed: "A055"
};

// Business data on their way to another office, small enough to be kept in the database until the answer
// comes.
class Package : public Parcel {
  public:
    explicit Package(const Letter& letter);  // without any rows yet
    explicit Package(const QString& file);   // throws when it isn't one, or isn't whole
    const Letter& letter() const { return letter_; }
    QByteArray packed();
    static void store(const QByteArray& packed, const QString& file);  // whole or not at all

  private:
    Letter letter_;
};

// A package on its way into a file. It is written beside its place, and nobody finds it there before all that
// goes with it is stored.
class PackageFile {
  public:
    explicit PackageFile(const QString& path) : file_(path) {}
    bool write(const QByteArray& packed);  // throws when there is no room; else true
    void publish();

  private:
    files::NewFile file_;
};

}  // namespace exchange
