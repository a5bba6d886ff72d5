/*
 * Builds and checks the names, keys and lists from which other code puts its SQL statements
 * together. SetTable lets a name through only after isId has accepted both halves, so its results
 * go into statements unquoted. For free text there are quoted, bracketed and escapedLike, each for
 * its own place in a statement. The rest takes apart comma-separated lists and marks.
 */
#include "common/Names.h"

#include <QCoreApplication>
#include <QRegularExpression>
#include <stdexcept>

namespace common {

bool isId(const QString& text) {
    // The size is tested first, as the other tests reach for single characters. Small letters fail
    // here; callers that allow them convert to capitals before.
    return text.size() == 4 && text[0] >= u'A' && text[0] <= u'Z' &&
           std::all_of(text.begin() + 1, text.end(), [](QChar c) { return c >= u'0' && c <= u'9'; });
}

bool isSetTable(const QString& name) {
    // mid(4) takes the whole rest, so "A058A0021" is refused.
    return isId(name.left(4).toUpper()) && isId(name.mid(4).toUpper());
}

SetTable::SetTable(const QString& set, const QString& category)
    : set_(set.trimmed().toUpper()), category_(category.trimmed().toUpper()) {
    if (!isId(set_) || !isId(category_))
        throw std::invalid_argument(("没有这样的指标集：" + set + category).toStdString());
}

SetTable SetTable::mainOf(const QString& category) {
    // Units have categories with C, such as C001, and their main set is B001; others get A001.
    return {category.trimmed().startsWith('C', Qt::CaseInsensitive) ? "B001" : "A001", category};
}

QString SetTable::key(const QString& alias) const {
    const QString of = alias.isEmpty() ? QString() : alias + ".";
    return of + "B0110" + (isOfUnits() ? QString() : "+" + of + "A0100");
}

QString SetTable::same(const QString& one, const QString& other) const {
    return one + ".B0110=" + other + ".B0110" +
           (isOfUnits() ? QString() : " and " + one + ".A0100=" + other + ".A0100");
}

QString SetTable::keyIs() const {
    return isOfUnits() ? "B0110=?" : "B0110=? and A0100=?";
}

QVariantList SetTable::valuesOf(const PersonKey& key) const {
    // Same order and number as the question marks of keyIs.
    return isOfUnits() ? QVariantList{key.unit} : QVariantList{key.unit, key.person};
}

QStringList listEntries(const QString& list) {
    QStringList out;
    for (const QString& entry : list.split(',', Qt::SkipEmptyParts))
        if (!entry.trimmed().isEmpty()) out << entry.trimmed();
    return out;
}

QStringList setIds(const QString& list) {
    QStringList out;
    for (const QString& entry : listEntries(list.toUpper()))
        if (isId(entry) && !out.contains(entry)) out << entry;
    return out;
}

bool listHas(const QString& list, const QString& entry) {
    // "S1" isn't found in "S12,F7", as it would be by a plain text search.
    return !entry.isEmpty() && listEntries(list).contains(entry.trimmed(), Qt::CaseInsensitive);
}

QString quoted(const QString& text) {
    return '\'' + QString(text).replace('\'', "''") + '\'';
}
QString bracketed(const QString& name) {
    return '[' + QString(name).replace(']', "]]") + ']';
}

QString escapedLike(const QString& text) {
    // The bracket must be replaced first, else those put around % and _ would be replaced again.
    // "5%[" becomes "5[%][[]".
    return QString(text).replace('[', "[[]").replace('%', "[%]").replace('_', "[_]");
}

QString workTable(const QString& prefix) {
    static int counter = 0;
    QString letters;
    for (QChar c : prefix)
        if (c.unicode() < 0x80 && c.isLetterOrNumber()) letters += c;
    const QString number =
        QString::number(QCoreApplication::applicationPid(), 36) + "x" + QString::number(++counter, 36);
    // The prefix is cut, never the number that makes the name unique: with a number of 6
    // characters it keeps 22, and "##" makes 30.
    return "##" + letters.left(28 - number.size()) + number;
}

std::optional<BusinessMark> BusinessMark::of(const QString& text) {
    const QString mark = text.startsWith("ERR") ? text.mid(3) : text;
    // An item's name may hold commas of its own.
    const qsizetype first = mark.indexOf(','), last = mark.lastIndexOf(',');
    // Needs two different commas and something before the first. "9,a,b,##1" gives "9", "a,b" and
    // "##1".
    if (first < 1 || last <= first) return std::nullopt;
    return BusinessMark{mark.left(first), mark.mid(first + 1, last - first - 1), mark.mid(last + 1)};
}

QString withMainSet(const QString& condition, const QString& mainTable) {
    return QString(condition).replace("#$%&", mainTable);
}

}  // namespace common
