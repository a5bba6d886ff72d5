#pragma once

#include <QString>
#include <QVector>

#include "ado/Connection.h"

namespace distribution {

// The wage standards of the installation: folders, in them sets, in these standard tables and formulas.
class StandardCatalogue {
  public:
    static constexpr auto root = "DDIR0A";
    explicit StandardCatalogue(ado::Connection& cn) : cn_(cn) {}

    ado::Connection& cn() const { return cn_; }
    static bool isSet(const QString& id) { return id.startsWith('S'); }

    struct Node {
        QString id, parent, name;
    };
    // Folders and sets, each after its parent.
    QVector<Node> nodes() const;

    struct Entry {
        QString id;  // "S3" a standard table, "F12" a formula, else that of a node
        QString name, description, kind, origin, businesses;
    };
    // What a folder or set holds.
    QVector<Entry> contents(const QString& id) const;
    // The set that an item such as "F12" belongs to; an empty id: none.
    Node setOf(const QString& item) const;

  private:
    QVector<Entry> folder(const QString& id) const;
    QVector<Entry> set(const QString& id) const;
    ado::Connection& cn_;
};

}  // namespace distribution
