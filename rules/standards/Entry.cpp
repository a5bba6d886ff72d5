/*
 * Looks up standard tables and formulas, translates a list of them into one Worksheet and lets
 * that compute. The functions that take a list get their sheet from sheetFor(), so an unknown
 * entry or a faulty formula stops them before anything is computed. They differ in what they then
 * ask of the sheet: to run, to find changes, to foresee a field or to name its results.
 */
#include "standards/Entry.h"

#include <algorithm>

#include "common/Refuse.h"
#include "standards/Formula.h"
#include "standards/Translator.h"

namespace standards {

namespace {

struct Place {
    const char *kind, *table, *id, *name;
};
// The first letter, in either case, chooses the table. Table and column names in the statements
// below come from these constants; the rest of the id goes as a parameter.
Place placeOf(const QString& id) {
    if (id.startsWith('S', Qt::CaseInsensitive)) return {"标准表", "ST_Main", "stmID", "stmName"};
    if (id.startsWith('F', Qt::CaseInsensitive)) return {"公式", "ST_Formula", "FormulaID", "FormulaName"};
    common::refuse("“" + id + "”既不是标准表也不是公式。");
}

}  // namespace

Entry entryOf(ado::Connection& cn, const QString& id) {
    const Place place = placeOf(id);
    const ado::Recordset row = cn.Execute(
        QString("select %1,TypeId,Formula from %2 where %3=?").arg(place.name, place.table, place.id),
        {id.mid(1)});
    if (row.RecordCount() == 0) common::refuse(QString("没有%1“%2”。").arg(place.kind, id));
    // The capital letter matters to title(), which takes anything without a capital S for a
    // formula.
    return {id.toUpper(), row.row().text(0), row.text("TypeId").trimmed(), row.text("Formula")};
}

// Translates into a sheet that is then dropped, so nothing is computed. A Fault passes through
// with its line and column, without the title that sheetFor() puts before it.
void check(ado::Connection& cn, const QString& category, const QString& formula) {
    Vocabulary vocabulary(cn, category);
    Worksheet sheet(cn, category);
    translate({{}, {}, category, formula}, vocabulary, sheet);
}

void store(ado::Connection& cn, const Entry& entry) {
    check(cn, entry.category, entry.formula);
    const Place place = placeOf(entry.id);
    ado::Transaction all(cn);
    // Called for its refusal alone: an update that meets no row is no error in SQL, and the entry
    // would be lost silently.
    entryOf(cn, entry.id);
    cn.Execute(QString("update %1 set TypeId=?,Formula=? where %2=?").arg(place.table, place.id),
               {entry.category, entry.formula, entry.id.mid(1)});
    all.commit();
}

namespace {

// With "last" only up to the entry that writes this field.
Worksheet sheetFor(ado::Connection& cn, const QString& list, const QString& category,
                   const QString& kept = {}, bool finds = false, const QString& last = {}) {
    const QStringList ids = common::listEntries(list);
    if (ids.isEmpty()) common::refuse("未关联标准表和公式！");
    Vocabulary vocabulary(cn, category);
    Worksheet sheet(cn, category, kept, finds);
    for (const QString& id : ids) {
        const Entry entry = entryOf(cn, id);
        try {
            translate(entry, vocabulary, sheet);
        } catch (const Fault& fault) {
            common::refuse(entry.title() + fault.what());
        }
        // Asked after each whole entry, so the one that writes the field is still included. If
        // none writes it, the sheet has the full list.
        if (!last.isEmpty() && sheet.results().contains(last)) break;
    }
    return sheet;
}

}  // namespace

void run(ado::Connection& cn, const QString& list, const QString& category, const QString& persons,
         const QString& kept) {
    sheetFor(cn, list, category, kept).run(persons);
}

QString Lack::text() const {
    return before + names.join("、") + (count > names.size() ? QString("等%1人").arg(count) : QString()) +
           after;
}

// Reasons are the same if the words before and after the names agree; they keep the order in which
// they first came. With two names held and two more coming, one is added to make three, but the
// count grows by all persons.
QStringList texts(const QVector<Lack>& all) {
    constexpr int named = 3;
    QVector<Lack> reasons;
    for (const Lack& each : all) {
        const auto same = std::ranges::find_if(reasons, [&](const Lack& former) {
            return former.before == each.before && former.after == each.after;
        });
        if (same == reasons.end()) {
            reasons << each;
            continue;
        }
        same->names += each.names.first(std::min(each.names.size(), named - same->names.size()));
        same->count += each.count;
    }
    QStringList out;
    for (const Lack& each : std::as_const(reasons)) out << each.text();
    return out;
}

QVector<Lack> runForMost(ado::Connection& cn, const QString& list, const QString& category,
                         const common::PersonKeys& persons, const QString& kept) {
    QVector<Lack> out;
    // Each round tries everybody left. Those who lack something leave the table, and the rest are
    // tried again, until a run succeeds or nobody remains.
    while (!persons.isEmpty()) try {
            run(cn, list, category, persons.table(), kept);
            break;
        } catch (const Incomplete& lack) {
            // Without persons to take out, the next round would fail in the same way, without end.
            if (lack.persons.isEmpty()) throw;
            const common::PersonKeys left(cn, lack.persons);
            // The caller's own table shrinks, so afterwards it holds those who were computed.
            cn.Execute("delete from " + persons.table() + " where B0110A0100 in (" + left.query() + ")");
            out << lack.lack;
            out.last().persons = lack.persons;
        }
    return out;
}

void findChanged(ado::Connection& cn, const QString& list, const QString& category, const QString& persons,
                 const QString& kept) {
    sheetFor(cn, list, category, kept, true).findChanged(persons);
}

void foresee(ado::Connection& cn, const QString& list, const QString& category, const QString& persons,
             const QString& field, const QString& wage, const QString& into) {
    // The sheet ends with the entry that writes the wage. If the field isn't written by then,
    // nothing goes into the table.
    Worksheet sheet = sheetFor(cn, list, category, {}, false, wage);
    if (sheet.results().contains(field)) sheet.foresee(persons, field, wage, into);
}

QStringList results(ado::Connection& cn, const QString& list, const QString& category) {
    return sheetFor(cn, list, category).results();
}

}  // namespace standards
