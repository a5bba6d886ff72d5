#include "common/CodeBook.h"

#include "common/Names.h"

namespace common {

namespace {

// UM must also know posts, and a unit's code may stand where a department is expected.
bool isTreeClass(const QString& codeClass) {
    return codeClass == "UN" || codeClass == "UM" || codeClass == "U1" || codeClass == "U2";
}

// Units are entered as UN, departments and posts as UM, either as U1 and U2.
bool isOfClass(const QString& kind, const QString& codeClass) {
    return kind == codeClass || codeClass == "U1" || codeClass == "U2";
}

}  // namespace

const CodeBook::Class& CodeBook::read(const QString& codeClass) const {
    const QString id = codeClass.trimmed().toUpper();
    const auto known = classes_.constFind(id);
    if (known != classes_.constEnd()) return *known;
    const bool tree = isTreeClass(id), leaves = !tree && leavesOnly(id);
    const ado::Recordset rows =
        tree
            ? cn_.Execute("select code,description,pptr,cptr,spell,codeid,privilege from " +
                          bracketed(tree_) + " order by codelevel,codeid,cast(flag as integer),code")
            : cn_.Execute(
                  "select code,description,pptr,cptr,spell,isnull(flag,0) flag from sr_codeitem where codeid=? "
                  "order by code",
                  {id});
    Class& out = classes_[id];
    for (const ado::Row row : rows) {
        CodeItem item{row.text(0).trimmed(), row.text(1), row.text(2).trimmed(), row.text(4),
                      row.text(3).trimmed() == "1"};
        item.isInUse = tree || row.integer(5) == 0;
        if (tree) item.kind = row.text(5).trimmed(), item.isAllowed = row.text(6) != "0";
        item.mayBeEntered = tree ? item.isAllowed && isOfClass(item.kind, id)
                                 : item.isInUse && (!leaves || !item.hasChildren);
        out.places.insert(item.code.toUpper(), out.items.size());
        out.items.push_back(item);
    }
    return out;
}

const CodeItem* CodeBook::find(const QString& codeClass, const QString& code) const {
    const Class& known = read(codeClass);
    const auto place = known.places.constFind(code.trimmed().toUpper());
    return place == known.places.constEnd() ? nullptr : &known.items[*place];
}

QString CodeBook::description(const QString& codeClass, const QString& code) const {
    const CodeItem* item = find(codeClass, code);
    return item ? item->description : QString();
}

bool CodeBook::knows(const QString& codeClass, const QString& code) const {
    return find(codeClass, code) != nullptr;
}

QString CodeBook::unitOf(const QString& code) const {
    const CodeItem* item = find("UM", code);
    for (int level = 0; item && item->kind != "UN" && level < 20; ++level) item = find("UM", item->parent);
    return item ? item->code : QString();
}

const QVector<CodeItem>& CodeBook::items(const QString& codeClass) const {
    return read(codeClass).items;
}

bool CodeBook::leavesOnly(const QString& codeClass) const {
    const QVariant flag = cn_.value("select flag from sr_codecollect where codeid=?", {codeClass.trimmed()});
    return !flag.isValid() || flag.toBool();
}

}  // namespace common
