/*
 * Takes a group of persons through the steps of a reform on copies of their main records. The
 * constructor collects the keys, copies the records and puts the copies in place of the main
 * table, so that statements naming that table reach the copies. Steps then change records in bulk
 * or person by person, and may leave persons out, which deletes both copy and key. Finishing joins
 * the remaining copies back to the real table, so those left out keep what they had; without it no
 * main record is changed.
 */
#include "reform/Run.h"

#include "ado/Turn.h"
#include "common/Tables.h"

namespace reform {

namespace {

// The brackets keep an "or" inside the condition from reaching beyond it; an empty condition adds
// nothing.
QString bracketedAnd(const QString& condition) {
    return condition.isEmpty() ? QString() : " and (" + condition + ")";
}

}  // namespace

QString keyQuery(const Request& request, const QString& whom) {
    const common::SetTable main("A001", request.category);
    return "select B0110+A0100 from " + main.name() + " where B0110+A0100 in (" + request.persons + ")" +
           bracketedAnd(whom) + bracketedAnd(request.rights.clause(main));
}

// The keys are read while the name still means the real table. The full read applies above a
// tenth: 100 persons of 900 give 1000>900.
Run::Run(ado::Connection& cn, const Request& request, const QString& whom)
    : cn_(cn),
      request_(request),
      main_("A001", request.category),
      keys_(cn, keyQuery(request, whom)),
      persons_(keys_.condition()),
      records_(cn, "Records") {
    // For so many it is quicker to read a table from end to end than to look each of them up.
    if (keys_.count() * 10 > cn.value("select count(*) from " + main_.name()).toInt())
        persons_ = "''+" + persons_;
    cn.Execute("select * into " + records_ + " from " + main_.name() + " where 1=0");
    // The select above copies columns but no keys. This one also makes a second main record of the
    // same person fail at the copying.
    cn.Execute("alter table " + records_ + " add primary key(B0110,A0100)");
    // Must come before the replacement, after which the same name would mean the empty copies.
    ado::asPart(0, 0.05, [&] { common::copyRows(cn, main_.name(), records_, persons()); });
    inPlace_.emplace(cn, main_.name(), records_);
}

standards::Standards& Run::standards() {
    if (!standards_) standards_ = request_.standards ? request_.standards : standards::Standards::open(cn_);
    return *standards_;
}

void Run::change(const common::SetTable& table, const QString& values, const QString& where,
                 const QVariantList& parameters) {
    cn_.Execute("update " + table.name() + " set " + values + " where " +
                    (table.isMain() ? "1=1" : persons()) + bracketedAnd(where),
                parameters);
}

void Run::compute(const QString& name) {
    cn_.Call("zz_vqxp_exec_standard", {name, main_.category()});
}

void Run::judge(const QString& read, const QString& where, const QString& written, const Judge& each) {
    // Rows are written in portions to bound what is held in memory: 25,000 persons are written at
    // 10,000, at 20,000 and after the loop.
    constexpr int portion = 10'000;
    const ado::Recordset persons = cn_.Execute("select B0110,A0100," + read + " from " + main_.name() +
                                               " where 1=1" + bracketedAnd(where));
    std::vector<QVariantList> rows;
    const auto write = [&] {
        cn_.WriteRows("update " + main_.name() + " set " + written + " where B0110=? and A0100=?", rows);
        rows.clear();
    };
    // Refusals wait until the loop is over, because leaving out deletes from the table being read.
    // Persons with the same reason go in one call.
    QMap<QString, QStringList> refused;  // by reason
    int done = 0;
    for (const ado::Row person : persons) {
        if (++done % portion == 0) {
            write();
            ado::Turn::Part::advance(double(done) / persons.RecordCount());
        }
        try {
            QVariantList values = each(person);
            if (values.isEmpty()) continue;
            rows.push_back(values << person.text(0) << person.text(1));
        } catch (const std::exception& reason) {
            refused[reason.what()] << common::quoted(person.text(0) + person.text(1));
        }
    }
    write();
    for (const auto& [reason, persons] : refused.asKeyValueRange())
        leaveOut("B0110+A0100 in (" + persons.join(',') + ")", reason);
}

void Run::leaveOut(const QString& where, const QString& reason) {
    const QString those = " from " + main_.name() + " where " + where;
    const ado::Recordset found = cn_.Execute("select B0110,A0100,A0101" + those + " order by ID");
    if (found.RecordCount() == 0) return;
    for (const ado::Row person : found)
        leftOut_.append({{person.text(0), person.text(1)}, person.text(2).trimmed(), reason});
    // The keys go before the records, since the subquery finds them through the records.
    cn_.Execute("delete from " + keys_.table() + " where B0110A0100 in (select B0110+A0100" + those + ")");
    cn_.Execute("delete" + those);
}

void Run::tell(const QString& caption, int done, int steps) {
    caption_ = caption;
    done_ = done;
    steps_ = steps;
    pause();
}

void Run::pause() {
    if (!request_.progress) return;
    // True just while the callback runs. If that throws, the reset below is skipped, and
    // isStopped() tells a stop from a failed step.
    isStopped_ = true;
    request_.progress(caption_, done_, steps_);
    isStopped_ = false;
}

Outcome Run::finish() {
    // From here on the name means the real table again, which the update has to reach.
    inPlace_.reset();
    QStringList values;
    for (const QString& column : common::columnsOf(cn_, main_.name()))
        if (!QStringList{"B0110", "A0100", "ID"}.contains(column, Qt::CaseInsensitive))
            values << QString("%1=r.%1").arg(common::bracketed(column));
    cn_.Execute("update t set " + values.join(',') + " from " + main_.name() + " t inner join " + records_ +
                " r on r.B0110=t.B0110 and r.A0100=t.A0100");
    return {keys_.count(), leftOut_};
}

QString remark(const QString& text) {
    return "G0127=isnull(G0127+',','')+" + common::quoted(text);
}

QString withRemark(const ado::Row& person, const QString& text) {
    return person.text("G0127").isEmpty() ? text : person.text("G0127") + "," + text;
}

void dropRemarks(Run& run, const QString& where) {
    run.judge("G0127", "G0127<>''" + bracketedAnd(where), "G0127=?",
              [](const ado::Row& person) -> QVariantList {
                  const QString text = person.text("G0127");
                  QStringList own = text.split(',');
                  own.removeIf([](const QString& each) { return remarks.contains(each.trimmed()); });
                  // An unchanged text gives an empty list and isn't written. If nothing remains,
                  // the list holds one null, which clears the field.
                  if (own.join(',') == text) return {};
                  return {own.isEmpty() ? QVariant() : own.join(',')};
              });
}

}  // namespace reform
