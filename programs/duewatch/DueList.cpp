/*
 * Reads the reminders stored for a year and turns them into a table of texts. shown() picks the
 * columns that the category and the reader's rights allow; columnsOf() takes the captions from it
 * and read() the SQL sources, so the two stay in step. read() then puts words for codes, and
 * text() joins captions and rows into tab-separated lines.
 */
#include "duewatch/DueList.h"

#include "ado/Steps.h"
#include "common/Names.h"
#include "workbook/PlainText.h"

namespace duewatch {

namespace {

// source is SQL over the aliases P and R that read() gives its tables, so it can be an expression
// as well as a field.
struct Column {
    const char *caption, *source, *codes;  // codes: class that explains the value; null: it's a text
    const char *set, *field;               // of a record that says the same; null: everybody may read it
    bool isOfServants = false;
};
// The remarks have to stay last and open to everybody: read() cleans the last text of a row as a
// list of remarks, and without this column it would take another one for it.
constexpr Column columns[] = {
    {"所属单位", "P.B0110", "UN", nullptr, nullptr},
    {"所属部门", "P.E0122", "UM", nullptr, nullptr},
    {"姓名", "P.A0101", nullptr, nullptr, nullptr},
    {"性别", "P.A0107", "AX", "A001", "A0107"},
    {"变动类型", "R.C1109", "PK", nullptr, nullptr},
    {"新级别", "R.C1101", "QI", "A058", "E5806", true},
    {"新档次", "R.C1102", "QJ", "A058", "E5804", true},
    // 0: nobody knows
    {"新级别工资标准", "case when R.C1103>0 then R.C1103 end", nullptr, "A058", "E5805", true},
    {"备注", "R.C1106", nullptr, nullptr, nullptr},
};

std::vector<Column> shown(const QString& category, const common::Rights& rights) {
    std::vector<Column> out;
    for (const Column& each : columns)
        if ((!each.isOfServants || category == "A001") &&
            (!each.field || rights.seesField(each.set, each.field)))
            out.push_back(each);
    return out;
}

}  // namespace

QStringList DueList::columnsOf(const QString& category, const common::Rights& rights) {
    QStringList out;
    for (const Column& each : shown(category, rights)) out << each.caption;
    return out;
}

DueList DueList::read(ado::Connection& cn, const common::CodeBook& codes, const QString& category,
                      const common::Rights& rights, const QString& personQuery, int year) {
    const std::vector<Column> columns = shown(category, rights);
    const QString main = common::SetTable("A001", category).name(),
                  reminders = common::SetTable("A011", category).name();
    QStringList sources;
    for (const Column& each : columns) sources << each.source;
    DueList list{columnsOf(category, rights), {}};
    const ado::Recordset found = ado::asPart(0, 0.6, [&] {
        // The year is a parameter, but personQuery goes in as SQL and has to yield one column,
        // unit and person key joined.
        return cn.Execute("select " + sources.join(',') + " from " + main + " P inner join " + reminders +
                              " R on R.B0110=P.B0110 and R.A0100=P.A0100"
                              " where R.C1104=? and R.C1109>='1' and P.B0110+P.A0100 in (" +
                              personQuery + ") order by P.B0110,P.E0122,P.ID,P.A0100",
                          {year});
    });
    const ado::Turn::Part words(0.6, 1);
    ado::Steps steps(found.RecordCount());
    for (const ado::Row row : found) {
        steps.next();
        QStringList texts;
        for (const Column& each : columns) {
            // texts.size() is the index of the column being read, since one text is appended a
            // column. A code without a description stays as the code itself.
            const QString text = row.text(int(texts.size())).trimmed(),
                          description = each.codes ? codes.description(each.codes, text) : QString();
            texts << (description.isEmpty() ? text : description);
        }
        texts.last() = distinctList(texts.last());
        list.rows.push_back(texts);
    }
    return list;
}

QString DueList::text() const {
    QString out = columns.join("\t\t") + "\r\n";
    for (const QStringList& row : rows) out += workbook::plainText(row).join("\t\t") + "\r\n";
    return out;
}

// The comparison ignores case and the first spelling stays. A list of nothing but commas and
// blanks gives an empty string.
QString distinctList(const QString& list) {
    QStringList out;
    for (const QString& item : list.split(',')) {
        const QString text = item.trimmed();
        if (!text.isEmpty() && !out.contains(text, Qt::CaseInsensitive)) out << text;
    }
    return out.join(',');
}

}  // namespace duewatch
