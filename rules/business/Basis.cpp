/*
 * Stores, for each person and order mark, the person's current records as one text, and later
 * finds the persons whose text has become different. The constructor builds a single SQL
 * expression, records_, which both note() and changed() use, so that equal records give equal
 * texts. That expression refers to the main set's row as "m", an alias that each query using it
 * must declare.
 */
#include "business/Basis.h"

#include "business/BusinessSettings.h"
#include "business/OrderMarks.h"
#include "common/Tables.h"

namespace business {

using common::SetTable;

namespace {

// "E5804=06 E5805=646 ": empty fields leave nothing, so that new ones change no text. Remarks (M…) and counts
// aren't computed with.
QString textOf(ado::Connection& cn, const SetTable& set) {
    // An empty value turns to null through nullif, the null swallows the whole concatenation, and
    // the outer isnull makes it ''. So E5804 with 06 gives "E5804=06 " and a blank one gives
    // nothing.
    QStringList fields;
    for (const QString& column : common::columnsOf(cn, set.name()))
        if (!column.startsWith('M', Qt::CaseInsensitive) &&
            !column.startsWith("Status", Qt::CaseInsensitive) &&
            !QStringList{"B0110", "A0100", "ID"}.contains(column, Qt::CaseInsensitive) && !isCounted(column))
            fields << QString("isnull('%1='+nullif(cast(s.%1 as varchar(100)),'')+' ','')").arg(column);
    // The current row with the highest ID counts. A person without one gets '', because a null
    // would make the entire joined text null.
    return "isnull((select top 1 " + fields.join('+') + " from " + set.name() +
           " s where s.B0110=m.B0110 and s.A0100=m.A0100 and left(s.Status,1)='1' order by s.ID desc),'')";
}

}  // namespace

Basis::Basis(ado::Connection& cn, const QString& category)
    : cn_(cn),
      main_(SetTable("A001", category).name()),
      orders_(SetTable("A055", category).buffer()),
      table_("BASIS_" + SetTable("A055", category).name()) {
    cn.Execute("if object_id('" + table_ + "') is null create table " + table_ +
               "(A0100 varchar(30),Status2 varchar(250),Records varchar(8000))");
    QStringList texts;
    for (const QString& set : SelectSet(cn, category))
        if (const SetTable table(set, category); !table.isMain()) texts << textOf(cn, table);
    records_ = texts.join('+');
}

void Basis::note(const common::PersonKeys& persons, const QString& mark) const {
    // Besides the notes about to be replaced, this drops the persons' notes whose order is no
    // longer in the buffer.
    cn_.Execute("delete from " + table_ + " where A0100 in (select A0100 from " + main_ + " where " +
                    persons.condition() + ") and (Status2=? or not exists(select * from " + orders_ +
                    " o where o.A0100=" + table_ + ".A0100 and o.Status2=" + table_ + ".Status2))",
                {mark});
    cn_.Execute("insert into " + table_ + "(A0100,Status2,Records) select m.A0100,?," + records_ + " from " +
                    main_ + " m where m.B0110+m.A0100 in (" + persons.query() + ")",
                {mark});
}

QString Basis::changed(const common::PersonKeys& persons) const {
    // The inner joins leave out orders without a note. Reported and rejected orders are passed
    // over as well, since isUnreported is asked of the order.
    return "select m.B0110+m.A0100 from " + main_ + " m inner join " + orders_ +
           " o on o.B0110=m.B0110 and o.A0100=m.A0100 inner join " + table_ +
           " b on b.A0100=o.A0100 and b.Status2=o.Status2 where m.B0110+m.A0100 in (" + persons.query() +
           ") and " + isUnreported("o.") + " and b.Records<>" + records_;
}

}  // namespace business
