/*
 * Prepares the database installation that a test works on and opens connections to it. The
 * constructor either has the suitedb tool generate a new one or copies a sample tree into the
 * temporary folder, and throws when neither succeeds. Whether a server object exists is settled
 * first, because server() and the choice of files to copy depend on it.
 */
#include "testing/Installation.h"

#include <QDirIterator>
#include <QFile>
#include <QProcess>
#include <stdexcept>

#include "ado/PostgresSetup.h"

namespace testing {

Installation::Installation(int persons, int staff) {
    if (qEnvironmentVariableIsSet("SUITE_ON_SERVER")) server_ = std::make_unique<ServerInstallation>();
    if (persons + staff > 0) {
        // The child process inherits this, so the password does not appear among its arguments.
        qputenv("SUITE_PASSWORD", password().toUtf8());
        const QStringList wishes{"create",
                                 server(),
                                 "--sample",
                                 "--year",
                                 "2026",
                                 "--persons",
                                 QString::number(persons),
                                 "--staff",
                                 QString::number(staff)};
        if (QProcess::execute(SUITE_BUILD "/bin/suitedb", wishes) != 0)
            throw std::runtime_error("no installation");
        return;
    }
    if (server_) server_->copySample();
    const QString sample = qEnvironmentVariable("SUITE_SAMPLE", SUITE_BUILD "/sample");
    // With a server only the *.mdb files are copied into the folder; without one everything is,
    // hidden files included.
    QDirIterator files(sample, {server_ ? "*.mdb" : "*"}, QDir::Files | QDir::Hidden,
                       QDirIterator::Subdirectories);
    if (!files.hasNext()) throw std::runtime_error("no sample installation in " + sample.toStdString());
    while (files.hasNext()) {
        // Cutting off the sample's path keeps the subfolders: /s/a/b.mdb from /s ends up as
        // /a/b.mdb below the temporary folder.
        const QString from = files.next(), to = folder_.path() + from.mid(sample.size());
        QDir().mkpath(QFileInfo(to).path());
        if (!QFile::copy(from, to)) throw std::runtime_error("can't copy " + from.toStdString());
    }
}

Installation::~Installation() = default;

void Installation::open(ado::Connection& connection, const QString& database, const QString& user) const {
    connection.Open({server(), database, user, password()});
}

void Installation::change(const QString& sql, const QVariantList& parameters) const {
    ado::Connection cn;
    open(cn);
    cn.Execute(sql, parameters);
}

}  // namespace testing
