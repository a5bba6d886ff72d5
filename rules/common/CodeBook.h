#pragma once

#include <QHash>
#include <QString>
#include <QVector>

#include "ado/Connection.h"

namespace common {

struct CodeItem {
    QString code, description, parent, spell;
    bool hasChildren = false;
    bool isInUse = true;       // False: it stands in old rows and is offered no more
    bool isAllowed = true;     // False: a unit that only leads to those the user may see
    QString kind = {};         // in the organisation tree: "UN", "UM"
    QString unit = {};         // there: itself, or the nearest unit above a department or post
    bool mayBeEntered = true;  // False: a heading, or a unit that the user may only see
    bool isPost = false;
};

// Departments and posts are one class: 所在岗位 (M9021) takes posts, any other field departments.
inline bool isPlaceOf(const QString& field, const CodeItem& item) {
    return item.isPost == (field == "M9021");
}

// Descriptions of codes: units, departments and posts (classes UN, UM) from the organisation tree, all others
// from the code lists. A class is read whole at its first question, since grids ask for every cell.
class CodeBook {
  public:
    explicit CodeBook(ado::Connection& cn, const QString& tree = "sr_department") : cn_(cn), tree_(tree) {}
    // Empty when the class doesn't know the code.
    QString description(const QString& codeClass, const QString& code) const;
    bool knows(const QString& codeClass, const QString& code) const;
    const CodeItem* find(const QString& codeClass, const QString& code) const;  // null: unknown
    // As somebody types it: "2" means 02.
    const CodeItem* typed(const QString& codeClass, const QString& code) const;
    QVector<const CodeItem*> named(const QString& codeClass, const QString& description) const;  // in use
    QVector<const CodeItem*> beginning(const QString& codeClass, const QString& description) const;
    QString unitOf(const QString& code) const;
    // In the order of the list.
    const QVector<CodeItem>& items(const QString& codeClass) const;
    // The classes asked so far. A new book that expects them reads them together.
    QStringList asked() const;
    void expect(const QStringList& classes) { expected_ = classes; }
    // Codes have changed: they are read anew. What the book answered before is gone.
    void forget() {
        classes_.clear();
        treeRows_ = {};
    }

  private:
    struct Class {
        QVector<CodeItem> items;
        QHash<QString, qsizetype> places;
        QMultiHash<QString, qsizetype> names;  // of those in use
        bool isAsked = false;
        void add(const CodeItem& item);
        const CodeItem* find(const QString& code) const;
    };
    const Class& read(const QString& codeClass) const;
    void readTree(const QString& id) const;
    void readList(const QString& id) const;

    ado::Connection& cn_;
    QString tree_;
    mutable QHash<QString, Class> classes_;
    mutable QStringList expected_;
    mutable ado::Recordset treeRows_;
};

}  // namespace common
