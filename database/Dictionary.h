#pragma once

#include <QStringList>
#include <vector>

// The categories, sets and fields of sets.txt.
namespace database {

struct Category {
    QString id, name, kind;
    bool isPersons() const { return kind == "0"; }
};

struct Field {
    QString name, type, caption, codes;  // type as written, "month" included
    QStringList categories;
    QString columnType() const { return type == "month" ? "datetime" : type; }
};

struct Set {
    QString id, name;
    bool buffers = false;
    QString period = {};  // "month=D0601": the field that names the period of a row
    std::vector<Field> fields;
    QStringList categories() const;
    bool isMain() const { return id.endsWith("001"); }
    bool isPersons() const { return id.startsWith('A'); }
};

struct Dictionary {
    std::vector<Category> categories;
    std::vector<Set> sets;
};
const Dictionary& dictionary();

QString two(int number);  // 5 is "05", as codes are written

}  // namespace database
