#pragma once

#include <QStringList>
#include <QTemporaryDir>

#include "ado/Connection.h"

namespace exchange {

// What a package says about itself.
struct Letter {
    enum Kind { Report, Answer };  // a unit's wage changes, and what the superior office decided
    Kind kind = Report;
    QString id;              // an answer has that of the report
    QString category;        // of the persons
    QString sender;          // names of their units
    QStringList businesses;  // "1,正常晋升工资"
    QStringList sets;        // that the businesses changed: "A055"
};

// Business data on their way to another office: a database of their own, packed into one file with a mark of
// its contents, so a file that was cut off or changed is noticed before anything in it is read.
class Package {
  public:
    explicit Package(const Letter& letter);  // without any rows yet
    explicit Package(const QString& file);   // throws when it isn't one, or isn't whole
    const Letter& letter() const { return letter_; }
    ado::Connection& cn() { return cn_; }
    QByteArray packed();
    static void store(const QByteArray& packed, const QString& file);  // whole or not at all

  private:
    QString path() const { return folder_.filePath("package.db"); }
    QTemporaryDir folder_;
    ado::Connection cn_;
    Letter letter_;
};

}  // namespace exchange
