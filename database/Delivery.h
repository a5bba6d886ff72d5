#pragma once

#include <QByteArray>
#include <QString>
#include <vector>

namespace ado {
class Connection;
}

namespace database {

// The files as the suite delivered them, before an office put anything in. The standard database keeps them:
// an upgrade tells by them what the office changed.
class Delivery {
  public:
    explicit Delivery(const QString& folder);  // a described one
    void store(ado::Connection& cn) const;
    // The file as it was delivered, unpacked into a folder; empty when nobody knows it any more.
    static QString unpack(ado::Connection& cn, const QString& name, const QString& folder);

  private:
    struct File {
        QString name;
        QByteArray packed;
    };
    std::vector<File> files_;
};

}  // namespace database
