/*
 * Looks up codes and descriptions, class by class, and loads a class when it's first needed.
 * Lookups go through read, which fills classes_ by readTree or readList and remembers that the
 * class was asked for. The four tree classes share the rows of one query, while the others come
 * from sr_codeitem, together with those waiting in expected_. Found items are answered as pointers
 * into the list kept for their class.
 */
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

// Both queries must begin with these five columns in this order.
CodeItem itemOf(const ado::Row& row) {
    return {row.text(0).trimmed(), row.text(1), row.text(2).trimmed(), row.text(4),
            row.text(3).trimmed() == "1"};
}

}  // namespace

const CodeBook::Class& CodeBook::read(const QString& codeClass) const {
    const QString id = codeClass.trimmed().toUpper();
    if (!classes_.contains(id)) isTreeClass(id) ? readTree(id) : readList(id);
    Class& out = classes_[id];
    // Set here and not while reading, since readList also loads classes that nobody has asked for
    // yet.
    out.isAsked = true;
    return out;
}

// Units, departments and posts stand in one table, so their classes share its rows. Parents come first.
void CodeBook::readTree(const QString& id) const {
    if (!treeRows_.State())
        treeRows_ = cn_.Execute("select code,description,pptr,cptr,spell,codeid,privilege,unitflag from " +
                                bracketed(tree_) + " order by codelevel,codeid,cast(flag as integer),code");
    Class& out = classes_[id];
    for (const ado::Row row : treeRows_) {
        CodeItem item = itemOf(row);
        item.kind = row.text(5).trimmed();
        // Finds only rows added before, hence the sorting by codelevel. A department under unit 01
        // takes 01 from it, and a post below takes it from the department. The pointer must not be
        // used after add, which may move the items.
        const CodeItem* parent = out.find(item.parent);
        item.unit = item.kind == "UN" ? item.code : parent ? parent->unit : QString();
        item.isAllowed = row.text(6) != "0";
        // Other kinds stay in the class to be found, but can't be entered: a department in UN, for
        // example.
        item.mayBeEntered = item.isAllowed && isOfClass(item.kind, id);
        item.isPost = item.kind == "UM" && !row.text(7).trimmed().isEmpty();
        out.add(item);
    }
}

// With those that are expected, in one go.
void CodeBook::readList(const QString& id) const {
    QStringList ids{id};
    // The list is emptied at once, so each expected class is handled a single time.
    for (const QString& other : std::exchange(expected_, {}))
        if (!isTreeClass(other) && !ids.contains(other) && !classes_.contains(other)) ids << other;
    std::vector<QVariantList> asked;
    // Twice, for the two parameters of the query.
    for (const QString& each : std::as_const(ids)) asked.push_back({each, each});
    const std::vector<ado::Recordset> lists = cn_.ExecuteEach(
        "select code,description,pptr,cptr,spell,isnull(flag,0) flag,"
        "isnull((select flag from sr_codecollect where codeid=?),1) leavesOnly "
        "from sr_codeitem where codeid=? order by code",
        asked);
    for (size_t i = 0; i < lists.size(); ++i) {
        // Creates the class even if it has no rows, so it isn't queried again.
        Class& out = classes_[ids[qsizetype(i)]];
        for (const ado::Row row : lists[i]) {
            CodeItem item = itemOf(row);
            item.isInUse = row.integer(5) == 0;
            // With leavesOnly 0 a code with children may be entered too. A class without a row in
            // sr_codecollect counts as 1.
            item.mayBeEntered = item.isInUse && (row.integer(6) == 0 || !item.hasChildren);
            out.add(item);
        }
    }
}

void CodeBook::Class::add(const CodeItem& item) {
    // The size before the push is the place that the item gets. Codes out of use can still be
    // found by code, but not by name.
    places.insert(item.code.toUpper(), items.size());
    if (item.isInUse) names.insert(item.description, items.size());
    items.push_back(item);
}

const CodeItem* CodeBook::Class::find(const QString& code) const {
    const auto place = places.constFind(code.trimmed().toUpper());
    return place == places.constEnd() ? nullptr : &items[*place];
}

const CodeItem* CodeBook::find(const QString& codeClass, const QString& code) const {
    return read(codeClass).find(code);
}

const CodeItem* CodeBook::typed(const QString& codeClass, const QString& code) const {
    constexpr int longest = 20;
    const Class& known = read(codeClass);
    const CodeItem* item = nullptr;
    // Adds leading zeros until a code fits: "7" is tried as 7, 07, 007 and so on, up to 20
    // characters. The shortest match wins.
    for (QString text = code.trimmed(); !item && !text.isEmpty() && text.size() <= longest; text.prepend('0'))
        item = known.find(text);
    return item;
}

QVector<const CodeItem*> CodeBook::named(const QString& codeClass, const QString& description) const {
    const Class& known = read(codeClass);
    QVector<const CodeItem*> out;
    for (const qsizetype place : known.names.values(description)) out << &known.items[place];
    return out;
}

// Those that may be entered.
QVector<const CodeItem*> CodeBook::beginning(const QString& codeClass, const QString& description) const {
    QVector<const CodeItem*> out;
    for (const CodeItem& item : items(codeClass))
        if (item.isInUse && item.mayBeEntered && item.description.startsWith(description)) out << &item;
    return out;
}

QString CodeBook::description(const QString& codeClass, const QString& code) const {
    const CodeItem* item = find(codeClass, code);
    return item ? item->description : QString();
}

bool CodeBook::knows(const QString& codeClass, const QString& code) const {
    return find(codeClass, code) != nullptr;
}

QString CodeBook::unitOf(const QString& code) const {
    // UM holds the rows of the whole tree, so a unit's own code answers itself.
    const CodeItem* item = find("UM", code);
    return item ? item->unit : QString();
}

const QVector<CodeItem>& CodeBook::items(const QString& codeClass) const {
    return read(codeClass).items;
}

// Without classes that were only read along with others.
QStringList CodeBook::asked() const {
    QStringList out;
    for (auto each = classes_.cbegin(); each != classes_.cend(); ++each)
        if (each->isAsked) out << each.key();
    return out;
}

}  // namespace common
