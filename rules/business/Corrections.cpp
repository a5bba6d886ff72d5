/*
 * Tells values typed by hand in a business's rows from computed ones. Each set but the main one
 * has a second table with the rows as settle last copied them; collect compares the present rows
 * with it and notes person and field of every differing result in one shared table. Restore goes
 * the other way and writes the settled values back into the noted fields. So collect must run
 * before settle, which wipes out the difference, and a typed value outlives a new computation only
 * if settle ran between the typing and the computing. The remarks instead compare the wages with
 * their calculated or former ones.
 */
#include "business/Corrections.h"

#include "ado/Turn.h"
#include "common/Tables.h"
#include "common/WageAmounts.h"
#include "standards/Entry.h"

namespace business {

using common::PersonKeys;

Corrections::Corrections(ado::Connection& cn, const BusinessSettings& settings, const QString& mark)
    : cn_(cn), settings_(settings), mark_(mark), fields_(cn, "Typed") {
    // The key allows one line for a person and field, however often it is typed into, so whoever
    // inserts must skip those already there.
    cn_.Execute("create table " + fields_ +
                "(B0110A0100 varchar(50),Field varchar(20),primary key(B0110A0100,Field))");
    for (const QString& set : settings_.sets) {
        // The main set gets no known copy, so a change there never counts as a correction.
        if (settings_.table(set).isMain()) continue;
        known_[set] = tables_.emplace_back(cn_, "Known");
        // Takes over the columns without any rows; settle fills them in later.
        cn_.Execute("select * into " + known_[set] + " from " + settings_.table(set).name() + " where 1=0");
        cn_.Execute("alter table " + known_[set] + " add primary key(B0110,A0100,ID)");
    }
}

// Rows "t" of the business in a set, and what they were, "k".
QString Corrections::both(const QString& set) const {
    // A row needs a partner with the same ID and Status2 to be compared. One that was added or
    // deleted since the last settle has none and doesn't show up as changed.
    return settings_.table(set).name() + " t inner join " + known_[set] +
           " k on k.B0110=t.B0110 and k.A0100=t.A0100 and k.ID=t.ID and k.Status2=t.Status2";
}

// Each person has one known row in a set, and many others: look for these by it.
QString Corrections::known(const PersonKeys& persons) {
    return "k.B0110+k.A0100 in (" + persons.query() + ")";
}

// Looks at all columns of the set, so a change in one that no standard computes counts as well.
QString Corrections::changedIn(const QString& set, const PersonKeys& among) const {
    return "select k.B0110+k.A0100 from " + both(set) + " where " + known(among) + " and " +
           common::differ("t", "k", common::columnsOf(cn_, settings_.table(set).name()));
}

// Like collect, but leaves out A055 and A058 and notes no fields.
PersonKeys Corrections::entered(const PersonKeys& among) const {
    // Yields nobody, but gives the union a first member when no other set is known. The query of
    // the persons must therefore end where a condition can be appended.
    QStringList queries{among.query() + " where 1=0"};
    for (const QString& set : known_.keys())
        if (set != "A055" && set != "A058") queries << changedIn(set, among);
    return {cn_, queries.join(" union ")};
}

// Answers everybody with a changed row, also those for whom no field is noted because the changed
// column isn't a result of the standards.
PersonKeys Corrections::collect(const PersonKeys& among) {
    QStringList queries;
    for (const QString& set : known_.keys()) queries << changedIn(set, among);
    queries << persons() + " where 1=0";  // an item may have no sets
    PersonKeys changed = ado::asPart(0, 0.4, [&] { return PersonKeys(cn_, queries.join(" union ")); });
    if (settings_.SF_List.isEmpty() || changed.isEmpty()) return changed;
    // One look at each set for all its fields.
    QMap<QString, QStringList> names, differs;
    // A result is named by set and column: "A058.E5845" is compared as column E5845 of the set
    // A058.
    for (const QString& result : standards::results(cn_, settings_.SF_List, settings_.PersonType)) {
        const QString set = result.section('.', 0, 0), field = common::quoted(result);
        // Without known rows there is nothing to compare with, and restore would have nothing to
        // copy from.
        if (!known_.contains(set)) continue;
        names[set] << "select " + field + " Field";
        differs[set] << "f.Field=" + field + " and " + common::differ("t", "k", {result.section('.', 1)});
    }
    queries.clear();
    // Pairs each changed row with the names of the set's results and keeps the pairs whose own
    // column differs: two changed results give two lines. Fields noted earlier are skipped because
    // of the primary key. Names begin with their set, so the sets can't bring the same line twice.
    for (const QString& set : names.keys())
        queries << "select k.B0110+k.A0100,f.Field from " + both(set) + ",(" +
                       names[set].join(" union all ") + ") f where " + known(changed) + " and (" +
                       differs[set].join(" or ") + ") and not exists(select * from " + fields_ +
                       " o where o.B0110A0100=k.B0110+k.A0100 and o.Field=f.Field)";
    const ado::Turn::Part search(0.4, 1, ado::Turn::Part::OneStatement);
    if (!queries.isEmpty()) cn_.Execute("insert into " + fields_ + " " + queries.join(" union all "));
    return changed;
}

void Corrections::findSaved(const PersonKeys& persons) {
    if (settings_.SF_List.isEmpty() || persons.isEmpty()) return;
    standards::findChanged(cn_, settings_.SF_List, settings_.PersonType, persons.table(), fields_);
}

// The present rows become the known ones for these persons; others keep theirs. The noted fields
// stay, since restore needs them afterwards.
void Corrections::settle(const PersonKeys& persons) {
    if (persons.isEmpty()) return;
    for (const QString& set : known_.keys()) {
        // The old copies must go first, as the new rows may have the same keys.
        cn_.Execute("delete from " + known_[set] + " where " + persons.condition());
        common::copyRows(cn_, settings_.table(set).name(), known_[set],
                         "Status2=? and " + persons.condition(), {mark_});
    }
}

void Corrections::restore(const PersonKeys& persons) {
    // One update for each field, because a column name can't be a parameter.
    for (const ado::Row row : cn_.Execute("select distinct Field from " + fields_ + " where B0110A0100 in (" +
                                          persons.query() + ")")) {
        const QString set = row.text(0).section('.', 0, 0), field = row.text(0).section('.', 1);
        // By person: joined with all that was typed, each portion would take as long as everybody.
        cn_.Execute("update t set " + field + "=k." + field + " from " + both(set) +
                        " where k.B0110+k.A0100 in (select p.B0110A0100 from " + persons.table() +
                        " p inner join " + fields_ + " f on f.B0110A0100=p.B0110A0100 where f.Field=?)",
                    {row.text(0)});
    }
}

// The new wages "w" beside the calculated ones "c". Beside: further rows, and the condition.
std::vector<Remark> Corrections::remarks(const QString& text, const QString& beside,
                                         const QString& persons) const {
    // The text is an SQL expression for the message. What stands beside must bring its own
    // "where", since further conditions are appended with "and".
    const common::SetTable wages = settings_.table("A058");
    std::vector<Remark> out;
    for (const ado::Row row :
         cn_.Execute("select m.B0110+m.A0100,m.A0101," + text + " from " + wages.name() + " w inner join " +
                         wages.calculation() +
                         " c on c.B0110=w.B0110 and c.A0100=w.A0100 and c.ID=w.ID and c.Status2=w.Status2 "
                         "inner join " +
                         wages.main().name() + " m on m.B0110=w.B0110 and m.A0100=w.A0100" + beside +
                         " and left(w.Status,1)='1' and w.Status2=? and w.B0110+w.A0100 in (" + persons +
                         ") order by m.B0110,m.ID,m.A0100",
                     {mark_}))
        out.push_back({row.text(0), row.text(1).trimmed(), row.text(2)});
    return out;
}

// From which month new standards are paid, only the officer knows.
std::vector<Remark> Corrections::otherStarts(const QString& persons) const {
    if (settings_.BusinessId == standardsBusiness) return {};
    // Compares by month only: July 2024 becomes "2024年7月" whatever the day. An empty date becomes
    // "空", so that it too differs from a month and doesn't make the whole message null.
    const QString month =
        "isnull(cast(year(%1.E5845) as varchar(4))+'年'+cast(month(%1.E5845) as varchar(2))+'月','空')";
    // A post's own date, entered after the calculation, moves the start too.
    return remarks("'起薪时间'+" + month.arg("w") + "+'，计算为'+" + month.arg("c"),
                   " where " + month.arg("w") + "<>" + month.arg("c") + " and exists(select * from " +
                       fields_ +
                       " f where f.B0110A0100=w.B0110+w.A0100 and f.Field in ('A058.E5845','A055.A5545'))",
                   persons);
}

std::vector<Remark> Corrections::strangeGrades(const QString& persons) const {
    if (settings_.PersonType != "A001") return {};
    // The limits are part of the range: with zgjb 08 and zdjb 13, grade 14 is remarked and 13
    // isn't. A grade equal to the calculated one is left alone even outside the range.
    return remarks(
        "'级别'+w.E5806+'，所任职务为'+l.zdjb+'至'+l.zgjb+'级'",
        " inner join " + settings_.table("A007").name() +
            " p on p.B0110=w.B0110 and p.A0100=w.A0100 and left(p.Status,1)='1' inner join "
            "tjGwy_zwjb l on l.zw=p.A0724 where w.E5806<>c.E5806 and (w.E5806<l.zgjb or w.E5806>l.zdjb)",
        persons);
}

// Of the yearly businesses and of new standards. A post may bring less.
std::vector<Remark> Corrections::losses(const QString& persons) const {
    if (settings_.BusinessId != 1 && settings_.BusinessId != standardsBusiness) return {};
    return remarks("'增资额'+cast(cast(w.E5881 as int) as varchar(10))", " where w.E5881<0", persons);
}

// Who begins to earn has nothing to compare.
std::vector<Remark> Corrections::leaps(const QString& persons) const {
    const common::WageAmounts amounts(cn_, settings_.table("A058"));
    const QString now = amounts.sum("w."), before = amounts.sum("f."),
                  text = "cast(cast(%1 as int) as varchar(12))";
    // The former wage is the row with the highest ID below the new one: of 3, 5 and 6 it is 5 for
    // row 6. Exactly double isn't remarked: from 1000, 2000 passes and 2001 doesn't.
    return remarks("'合计'+" + text.arg(now) + "+'，原为'+" + text.arg(before),
                   " inner join " + settings_.table("A058").name() +
                       " f on f.B0110=w.B0110 and f.A0100=w.A0100 and f.ID=(select max(l.ID) from " +
                       settings_.table("A058").name() +
                       " l where l.B0110=w.B0110 and l.A0100=w.A0100 and l.ID<w.ID) where " + before +
                       ">0 and " + now + ">2*(" + before + ")",
                   persons);
}

void Corrections::empty() {
    for (const QString& table : known_) cn_.Execute("delete from " + table);
    cn_.Execute("delete from " + fields_);
}

// Drops only the noted fields. The known rows stay, so collect notes the same differences again
// unless settle comes first.
void Corrections::forget(const PersonKeys& persons) {
    cn_.Execute("delete from " + fields_ + " where B0110A0100 in (" + persons.query() + ")");
}

}  // namespace business
