#pragma once

#include <QString>
#include <QTemporaryDir>

#include "ado/Connection.h"

namespace testing {

// A private copy of the sample installation, or of the one that SUITE_SAMPLE names, removed at the end. With
// generated persons for measuring it is a new one: civil servants, and staff of institutions who wait for the
// reform.
class Installation {
  public:
    explicit Installation(int persons = 0, int staff = 0);
    QString folder() const { return folder_.path(); }
    QString password() const { return "sample"; }  // of SA, LI and WANG
    void open(ado::Connection& connection, const QString& database = "Wage",
              const QString& user = "SA") const;

  private:
    QTemporaryDir folder_;
};

}  // namespace testing
