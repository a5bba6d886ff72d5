#pragma once

#include <QTemporaryDir>
#include <vector>

#include "ado/Connection.h"
#include "common/Refuse.h"

namespace exchange {

// A database that travels to another office as one file. It says in the table Letter what it is, and the file
// has a mark of its contents: one that was cut off or changed is noticed before anything in it is read.
class Parcel {
  public:
    ado::Connection& cn() { return cn_; }

  protected:
    QString path() const { return folder_.filePath("package.db"); }
    void begin(const std::vector<QVariantList>& letter);  // a new one: names and values
    void open();                                          // what lies at the path
    QString said(const char* name) {
        return cn_.value("select Value from Letter where Name=?", {name}).toString();
    }

    QTemporaryDir folder_;
    ado::Connection cn_;
};

QByteArray markOf(const QByteArray& contents);
using common::refuse;

// Puts the contents of one file into another, behind a heading and in front of their mark.
void seal(const QString& contents, const QByteArray& heading, const QString& file);
// Takes them out again. The heading was read already.
void unseal(const QString& file, const QByteArray& heading, const QString& contents);

}  // namespace exchange
