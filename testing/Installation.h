#pragma once

#include <QString>
#include <QTemporaryDir>
#include <memory>

#include "ado/Connection.h"
#include "testing/DatabaseServer.h"

namespace testing {

// A private copy of the sample installation, or of the one that SUITE_SAMPLE names, removed at the end: a
// folder or, when SUITE_ON_SERVER is set, on the database server of the tests. With generated persons for
// measuring it is a new one: civil servants, and staff of institutions who wait for the reform.
class Installation {
  public:
    explicit Installation(int persons = 0, int staff = 0);
    ~Installation();
    QString server() const { return server_ ? server_->address() : folder(); }  // with what one logs in
    bool isFolder() const { return !server_; }
    QString folder() const { return folder_.path(); }  // on a server only the files beside the databases
    QString password() const { return "sample"; }      // of SA, LI and WANG
    void open(ado::Connection& connection, const QString& database = "Wage",
              const QString& user = "SA") const;
    // As its administrator, whoever the test is.
    void change(const QString& sql, const QVariantList& parameters = {}) const;

  private:
    QTemporaryDir folder_;
    std::unique_ptr<ServerInstallation> server_;
};

}  // namespace testing
