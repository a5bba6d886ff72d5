#pragma once

#include "common/FieldModel.h"

namespace lists {

// Fields by which a list is sorted or grouped, under a name that all officers of a category see.
struct Scheme {
    struct Part {
        QString set, field, caption;
        QString codeClass;
        bool descending = false;
    };
    int id = 0;  // 0: not stored yet
    QString name;
    QVector<Part> parts;
};

class Schemes {
  public:
    enum Kind { Sorting, Grouping };
    Schemes(ado::Connection& cn, Kind kind, const QString& category)
        : cn_(cn), kind_(kind), category_(category) {}
    Kind kind() const { return kind_; }
    const QString& category() const { return category_; }

    int mostParts() const { return kind_ == Sorting ? 10 : 3; }
    bool takes(const common::Field& field) const;  // may the list be arranged by it?
    // "以  ↑ 姓名、 ↓ 出生日期 排序方式"
    QString nameOf(const QVector<Scheme::Part>& parts) const;
    QString textOf(const Scheme::Part& part) const;

    // Those all of whose fields the user may see.
    QVector<Scheme> read(const common::Rights& rights) const;
    // Answers its number. A changed one keeps its own as long as it stands there under its former name:
    // others may have deleted it meanwhile, and numbers are given again.
    int save(const Scheme& scheme, const QString& formerName = {});
    void remove(const Scheme& scheme);

  private:
    bool isStored(int id, const QString& name) const;
    int freeId() const;
    ado::Connection& cn_;
    Kind kind_;
    QString category_;
};

}  // namespace lists
