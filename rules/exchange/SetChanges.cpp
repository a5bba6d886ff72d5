/*
 * Compares the rows of one set of a received package with the own table and writes the
 * differences. The callers work out first, may then renew the persons whose own rows have changed,
 * and write last; the package is read only in the first two steps. What is to be written gathers
 * in one work table, where OwnID decides: null means a new row, a number means the own row that
 * takes the values. During the comparison a negative OwnID marks an own row that stays, and such
 * rows are dropped before they get there. A second work table holds the own rows as they were
 * seen, so that later changes by others come to light.
 */
#include "exchange/SetChanges.h"

#include "ado/Turn.h"
#include "common/Tables.h"
#include "common/WageAmounts.h"

namespace exchange {

using common::Field;

namespace {

// A Status that begins with 1 marks a current row; keep() reduces whatever Status was sent to one
// of these two.
constexpr auto current = "1000000000", former = "0000000000",
               notPlain = "数据包中有重复的记录，或者不属于任何人员的记录，没有接收。";

}  // namespace

QStringList SentSet::columns() const {
    QStringList out;
    for (const Field& field : fields) out << field.name;
    return out;
}

// Whoever empties a text leaves no value, and other records came with an empty one: nobody sees a difference.
QString SentSet::agree(const QString& one, const QString& other) const {
    // Only texts treat null and '' as equal; the other types go to common::agree() by name.
    QStringList rest, parts;
    for (const Field& field : fields)
        if (field.type == Field::Text || field.type == Field::Memo)
            parts << "isnull(" + one + "." + field.name + ",'')=isnull(" + other + "." + field.name + ",'')";
        else
            rest << field.name;
    return "(" + (parts << common::agree(one, other, rest)).join(" and ") + ")";
}

// The rows are worked out into tables of this object, so nothing in the own set changes before
// write().
SetChanges::SetChanges(ado::Connection& cn, RecordPackage& package, const RowTests& tests, const SentSet& set,
                       ReceiveMode mode)
    : cn_(cn),
      package_(package),
      tests_(tests),
      set_(set),
      mode_(mode),
      rows_(cn, "Rows"),
      seen_(cn, "Seen"),
      placement_(cn, set.table, set.date) {
    // No row is copied, only the column types of the own table. OwnID has to stay the last column,
    // because read() cuts off the last one before it fills a table of this form.
    cn_.Execute("select B0110," + QString(isForUnits() ? "" : "A0100,") + "ID,Status,Status2," +
                set_.columns().join(',') + ",ID OwnID into " + rows_ + " from " + own() + " where 1=0");
    // A null ID stands for the person himself, so that somebody without own rows is recorded too.
    cn_.Execute("create table " + seen_ + "(B0110 varchar(20),A0100 varchar(30),ID int,Day datetime)");
}

QString SetChanges::lost() const {
    QStringList out{"1=0"};
    if (mode_ == ReceiveMode::Overwrite && !set_.table.isMain() && set_.begin.isEmpty())
        for (const Field& field : set_.others) out << "t." + field.name + " is not null";
    return "(" + out.join(" or ") + ")";
}

// --- working out ---

void SetChanges::workOut(const QString& persons, int sentRows) {
    const common::WorkTable unknown = unknownRows(sentRows);
    const common::PersonKeys theirs(cn_, "select distinct " + key() + " from " + unknown);
    // Each row left over must belong to somebody whom the package names, or the whole package is
    // refused.
    if (cn_.value("select top 1 B0110A0100 from " + theirs.table() + " where B0110A0100 not in (select " +
                  key() + " from " + persons + ")")
            .isValid())
        refuse(notPlain);
    // Reading took the first 0.8 of the progress, in unknownRows().
    const ado::Turn::Part comparing(0.8, 1);
    theirs.inPortions(
        [&](const common::PersonKeys& some) {
            const common::WorkTable rows = emptyRows();
            common::copyRows(cn_, unknown, rows, key() + " in (" + some.query() + ")");
            requireKeys(rows);
            // A person has one main row, so there is no number or date to match: keep() finds the
            // own row by the key alone.
            if (set_.table.isMain()) return keep(rows);
            // This has to come before the comparison. If somebody changed a row between the two,
            // the other order would record the changed state as the one compared, and outdated()
            // wouldn't notice.
            remember(persons, some);
            const common::PersonKeys others(cn_, whoIsCompared(rows));
            // compare() reads all rows of these persons from the package again, the known ones
            // too, since a known row occupies an own one that no other row may then take. If the
            // rows stayed here they would be kept twice.
            cn_.Execute("delete from " + rows + " where " + key() + " in (" + others.query() + ")");
            placement_.append(rows);
            keep(rows);
            if (!others.isEmpty()) compare(persons, others);
        },
        20'000);
}

// Those that aren't here as they came, in a sub-set also under the same numbers.
common::WorkTable SetChanges::unknownRows(int sentRows) const {
    constexpr int portion = 200'000;
    // A row that is already here but would lose values in Overwrite mode isn't known, since it
    // still has to be written.
    const QString isKnown = same("t", "s") + " and " + set_.agree("s", "t") + " and not " + lost() +
                            (set_.table.isMain() ? QString() : " and t.ID=s.ID and " + isSettled("t"));
    common::WorkTable out = emptyRows();
    const common::WorkTable rows = emptyRows();
    const QString keepUnknown = "insert into " + out + " select s.* from " + rows +
                                " s where not exists(select * from " + own() + " t where " + isKnown + ")";
    // The comparison sees the main rows as keepPlaces() leaves them. Emptying the table afterwards
    // keeps it from being sifted twice.
    const auto sift = [&] {
        if (set_.table.isMain() && !isForUnits()) tests_.keepPlaces(rows);
        cn_.Execute(keepUnknown);
        cn_.Execute("truncate table " + rows);
    };
    const ado::Turn::Part reading(0, 0.8);
    int waiting = 0, done = 0;
    read(rows, set_.table.name() + " t", [&](int some) {
        ado::Turn::Part::advance(double(done += some) / sentRows);
        // Rows are sifted once at least 200,000 have gathered: after 150,000 and 60,000 more,
        // 210,000 go at once and the count starts again.
        if ((waiting += some) < portion) return;
        sift();
        waiting = 0;
    });
    // The last rows, fewer than a portion, are still waiting.
    sift();
    return out;
}

// Whose rows may be equal to own ones, or come between them. They don't where somebody has none here, or gets
// a single one behind them all.
QString SetChanges::whoIsCompared(const QString& rows) const {
    // Example: the own rows are 1 to 3, the last from 2020. A single row 4 from 2021 lies behind
    // them all and is appended without comparison; row 4 from 2019, or one without a date, is
    // compared. If the set has no date that was sent, everybody with own rows is compared.
    const QString hasOwn = " where exists(select * from " + own() + " t where " + same("t", "s"),
                  notBehind = set_.date.isEmpty()
                                  ? QString()
                                  : QString(" and (t.ID>=s.ID or t.%1>=s.%1 or s.%1 is null)").arg(set_.date),
                  theirs = "select " + key("s") + " from " + rows + " s";
    // The second half finds those with own rows who get more than one unknown row, even if all lie
    // behind. The union gives each person once.
    return theirs + hasOwn + notBehind + ") union " + theirs + hasOwn + ") group by " + key("s") +
           " having count(*)>1";
}

// Finds out what each row of theirs means here.
void SetChanges::compare(const QString& persons, const common::PersonKeys& some) {
    constexpr auto chosen = "SomeKeys";
    ado::Connection& package = package_.cn();
    // The table remains in the package from the portion before.
    common::dropWorkTable(package, chosen);
    package.Execute(QString("create table ") + chosen + "(B0110 varchar(20),A0100 varchar(30))");
    // The keys go over to the package's database, so that the join below can run there.
    common::copyRows(cn_, persons, package, chosen, key() + " in (" + some.query() + ")");
    if (!package_.prepareList(set_.table.set())) refuse(notPlain);
    const common::WorkTable rows = emptyRows();
    read(rows, QString(chosen) + " p inner join " + set_.table.name() + " t on " + same("t", "p"));
    requireKeys(rows);
    if (!set_.table.isMain()) {
        // place() runs while the rows that stay as they are are still in the table; only then are
        // they removed. A new row has a null OwnID, for which OwnID<=0 isn't true, so it survives.
        match(rows);
        placement_.place(rows);
        cn_.Execute("delete from " + rows + " where OwnID<=0");
    } else if (!isForUnits()) {
        tests_.keepPlaces(rows);
    }
    keep(rows);
}

void SetChanges::requireKeys(const QString& rows) const {
    // Within a person each ID may come once, from 0 to 1,000,000,000. match() relies on this: two
    // rows with the same ID could otherwise both claim one own row.
    tests_.requirePlainKeys(rows);
    if (cn_.value("select top 1 B0110 from " + rows + " where ID is null or ID<0 or ID>1000000000")
            .isValid() ||
        cn_.value("select top 1 ID from " + rows + " group by " + key() + ",ID having count(*)>1").isValid())
        refuse(notPlain);
}

// They wait until all is written.
void SetChanges::keep(const QString& rows) const {
    // A main row whose OwnID stays null belongs to a newcomer.
    if (set_.table.isMain())
        cn_.Execute("update s set OwnID=t.ID from " + rows + " s inner join " + own() + " t on " +
                    same("t", "s"));
    else
        cn_.Execute("update " + rows +
                        " set Status=case when left(Status,1)='1' then ? else ? end where OwnID is null",
                    {current, former});
    // Lengths are tested before the rows join the others, so that a value that is too long is
    // refused here and not in the middle of writing.
    tests_.requireLengths(set_.table, set_.fields, rows);
    common::copyRows(cn_, rows, rows_);
}

// The copy has the same columns in the same order, with OwnID last, as read() needs it.
common::WorkTable SetChanges::emptyRows() const {
    common::WorkTable out(cn_, "Some");
    cn_.Execute("select * into " + out + " from " + rows_ + " where 1=0");
    return out;
}

// Rows of the package, whose table is "t".
void SetChanges::read(const QString& into, const QString& from,
                      const std::function<void(int rows)>& copied) const {
    QStringList columns = common::columnsOf(cn_, into);
    columns.removeLast();  // OwnID
    // A column that the package doesn't have is left out of the insert.
    columns.removeIf([there = common::columnsOf(package_.cn(), set_.table.name())](const QString& column) {
        return !there.contains(column, Qt::CaseInsensitive);
    });
    const QString marks = QString("?,").repeated(columns.size()).chopped(1);
    // A main row belongs to no business.
    const QString settled = set_.table.isMain() ? QString() : " where " + isSettled("t");
    try {
        cn_.CopyRows("insert into " + into + "(" + columns.join(',') + ") values(" + marks + ")",
                     package_.cn(), "select t." + columns.join(",t.") + " from " + from + settled, {},
                     copied);
    } catch (const ado::Error& error) {
        // Only a value that doesn't fit its column is the package's fault; other errors go on to
        // the caller.
        if (error.number() != tsql::CannotConvert) throw;
        tests_.refuseMisfit(set_.table, set_.fields);
    }
}

// Before their rows are compared. Who has none here is noted, too.
void SetChanges::remember(const QString& persons, const common::PersonKeys& some) const {
    const QString person = isForUnits() ? "''" : "A0100", day = set_.date.isEmpty() ? "null" : set_.date,
                  theirs = " where " + key() + " in (" + some.query() + ")";
    // This row with a null ID is there for everybody. Since count(ID) skips nulls, somebody
    // without own rows counts 0, and a first row added later makes the numbers differ.
    cn_.Execute("insert into " + seen_ + " select B0110," + person + ",null,null from " + persons + theirs);
    cn_.Execute("insert into " + seen_ + " select B0110," + person + ",ID," + day + " from " + own() +
                theirs);
}

// Gives the rows the own one that each is equal to (OwnID): with a minus where that one stays as it is. Such
// a row can have another number here, and its own one isn't there for others to change.
void SetChanges::match(const QString& rows) const {
    // Each update takes only rows that still have no OwnID, so the order of the steps below is
    // their priority. "free" uses abs(), because an own row is occupied whether it changes or
    // stays. Nulls must be kept out of its list, or "not in" would be true for none. The dot
    // separates key and number: without it, key 12 with ID 3 and key 1 with ID 23 would look
    // alike.
    const QString withOwn = " from " + rows + " s inner join " + own() + " t on " + same("t", "s") + " and " +
                            isSettled("t") + " and s.OwnID is null",
                  sameId = " and t.ID=s.ID", says = " and " + set_.agree("s", "t"),
                  free = " and " + key("t") + "+'.'+cast(t.ID as varchar(12)) not in (select " + key() +
                         "+'.'+cast(abs(OwnID) as varchar(12)) from " + rows + " where OwnID is not null)";
    // The same number and the same content come first. Only if the own row would lose values does
    // it count as a change.
    cn_.Execute("update s set OwnID=case when " + lost() + " then t.ID else -t.ID end" + withOwn + sameId +
                says);
    // Without the date a row can only be recognized by its content; one that isn't can't be
    // assigned and is refused.
    if (!set_.begin.isEmpty()) {
        cn_.Execute("update s set OwnID=-t.ID" + withOwn + says);
        return requireDates(withOwn);
    }
    // Equal content under another number: the sent row 5 says what the own row 7 says, gets OwnID
    // -7, and row 7 stays. This has to come before the next step, or another sent row 7 could
    // overwrite it.
    cn_.Execute("update s set OwnID=-t.ID" + withOwn + says + free);
    // The same number and day but other content is a correction: the sent row 8 gets OwnID 8 and
    // updates that row. With another day it stays without OwnID and is added.
    cn_.Execute("update s set OwnID=t.ID" + withOwn + sameId + free +
                (set_.date.isEmpty() ? QString() : " and " + common::agree("s", "t", {set_.date})));
    // Equal rows may come twice.
    cn_.Execute("delete s from " + rows + " s inner join " + rows + " t on " + same("t", "s") +
                " and t.OwnID is not null" + says + " where s.OwnID is null");
}

void SetChanges::requireDates(const QString& fresh) const {
    // The condition comes from match() and finds rows still unassigned whose persons have settled
    // own rows; one is enough to refuse. Those without any don't get caught by the join.
    for (const ado::Row row :
         cn_.Execute("select top 1 s.B0110," + QString(isForUnits() ? "''" : "s.A0100") + fresh))
        refuse("数据包中没有“" + set_.name + "”的“" + set_.begin + "”，分不清“" +
               tests_.nameOf(row.text(0), row.text(1)) +
               "”的哪一条记录应当更新。请对方选上这个指标重新发送。");
}

int SetChanges::count() const {
    return cn_.value("select count(*) from " + rows_).toInt();
}

int SetChanges::losers() const {
    // New rows have no OwnID and so join nothing.
    return cn_
        .value("select count(*) from " + own() + " t inner join " + rows_ + " s on " + same("t", "s") +
               " and t.ID=s.OwnID where " + lost())
        .toInt();
}

// --- what others did meanwhile ---

void SetChanges::renew(const QString& persons) {
    const common::PersonKeys some = outdated();
    if (some.isEmpty()) return;
    for (const common::WorkTable* table : {&rows_, &seen_})
        cn_.Execute("delete from " + *table + " where " + key() + " in (" + some.query() + ")");
    // The former places must be forgotten before compare() places the rows anew.
    placement_.forget(some.query());
    remember(persons, some);
    compare(persons, some);
}

common::PersonKeys SetChanges::outdated() const {
    const QString person = isForUnits() ? "''" : "A0100";
    if (set_.table.isMain()) {
        // Their departments and posts.
        QStringList moved{"1=0"};
        for (const QString place : {"E0122", "M9021"})
            if (set_.columns().contains(place))
                moved << common::differ("s", "t", {place})
                      << "s." + place + "<>'' and s." + place + " not in (select code from sr_department)";
        return {cn_, "select " + key("s") + " from " + rows_ + " s left join " + own() + " t on " +
                         same("t", "s") + " where " + moved.join(" or ")};
    }
    // Two missing dates count as the same day, which a plain comparison with null wouldn't give.
    const QString sameDay =
        set_.date.isEmpty() ? QString()
                            : QString(" and (t.%1=s.Day or t.%1 is null and s.Day is null)").arg(set_.date);
    // The first half finds seen rows that are gone or begin on another day, the second a different
    // number of rows. Both are needed: if 1,2,3 became 1,2,4 the number is the same but 3 is
    // missing; if 1,2 became 1,2,3 nothing is missing but 2<>3.
    return {cn_, "select " + key("s") + " from " + seen_ + " s left join " + own() + " t on " +
                     same("t", "s") + " and t.ID=s.ID" + sameDay +
                     " where s.ID is not null and t.B0110 is null union select " + key("g") +
                     " from (select B0110,A0100,count(ID) Number from " + seen_ +
                     " group by B0110,A0100) g where g.Number<>(select count(*) from " + own() + " t where " +
                     same("t", "g") + ")"};
}

// --- writing ---

SetChanges::Written SetChanges::write() {
    Written out;
    out.changed = cn_.value("select count(*) from " + rows_ + " where OwnID is not null").toInt();
    if (out.changed > 0) ado::asPart(0, 0.5, [&] { update(); });
    const ado::Turn::Part rest(0.5, 1, ado::Turn::Part::OneStatement);
    if (set_.table.isMain()) {
        // Units are never added: a main row of an unknown unit is left unwritten.
        if (!isForUnits()) out.added = addNewcomers();
        return out;
    }
    out.added = placement_.add(rows_);
    // Totals that weren't sent follow the amounts that were.
    QMap<QString, QString> written;
    // The new rows are in the own table by now, so their totals are computed from the stored
    // values.
    for (const QString& column : set_.columns()) written[column] = "t." + column;
    if (const QString totals = common::WageAmounts(cn_, set_.table).assignments(written, "t.");
        !totals.isEmpty())
        cn_.Execute("update t set " + totals.mid(1) + " from " + own() + " t inner join " + rows_ + " s on " +
                    same("t", "s") + " and t.ID=s.ID where s.OwnID is null");
    return out;
}

void SetChanges::update() const {
    QStringList values;
    QMap<QString, QString> written;
    for (const Field& field : set_.fields) {
        values << field.name + "=s." + field.name;
        written[field.name] = "s." + field.name;
    }
    if (mode_ == ReceiveMode::Overwrite && !set_.table.isMain())
        for (const Field& field : set_.others) {
            values << field.name + "=null";
            // In SQL a sum with null is null, so the emptied fields enter the totals as 0.
            written[field.name] = "0";
        }
    // In a sub-set, joining on OwnID leaves out the new rows, where it is null.
    cn_.Execute("update t set " + values.join(',') +
                common::WageAmounts(cn_, set_.table).assignments(written, "t.") + " from " + own() +
                " t inner join " + rows_ + " s on " + same("t", "s") +
                (set_.table.isMain() ? " where s.OwnID is not null" : " and t.ID=s.OwnID"));
}

// Who is here keeps his place in the list; the others come behind it, in their order.
int SetChanges::addNewcomers() const {
    // An empty table gives null and so 0, and the first newcomer gets 100. With 4200 as the
    // highest ID, two newcomers get 4300 and 4400, in the order of the sender's IDs.
    int id = cn_.value("select max(ID) from " + own()).toInt();
    std::vector<QVariantList> places;
    for (const ado::Row row :
         cn_.Execute("select B0110,A0100 from " + rows_ + " where OwnID is null order by ID,B0110,A0100"))
        places.push_back({id += 100, row.text(0), row.text(1)});
    const common::WorkTable fresh(cn_, "Fresh");
    cn_.Execute("create table " + fresh +
                "(ID int,B0110 varchar(20),A0100 varchar(30),primary key(B0110,A0100))");
    cn_.WriteRows("insert into " + fresh + " values(?,?,?)", places);
    // The sender's ID and status are replaced before the copy, as they hold only in his own list.
    cn_.Execute("update s set ID=f.ID,Status=?,Status2='' from " + rows_ + " s inner join " + fresh +
                    " f on " + same("f", "s"),
                {current});
    common::copyRows(cn_, rows_, own(), "OwnID is null");
    return int(places.size());
}

}  // namespace exchange
