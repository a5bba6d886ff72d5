#include "duewatch/DueList.h"

#include "ado/Steps.h"
#include "common/Names.h"
#include "workbook/PlainText.h"

namespace duewatch {

QStringList DueList::columnsOf(const QString& category) {
    QStringList columns{"所属单位", "所属部门", "姓名", "性别", "变动类型"};
    if (category == "A001")
        columns << "新级别"
                << "新档次"
                << "新级别工资标准";
    return columns << "备注";
}

DueList DueList::read(ado::Connection& cn, const common::CodeBook& codes, const QString& category,
                      const QString& personQuery, int year) {
    const QString main = common::SetTable("A001", category).name(),
                  reminders = common::SetTable("A011", category).name();
    const auto described = [&](const char* codeClass, const QString& code) {
        const QString text = codes.description(codeClass, code.trimmed());
        return text.isEmpty() ? code.trimmed() : text;
    };
    DueList list{columnsOf(category), {}};
    const ado::Recordset found = ado::asPart(0, 0.6, [&] {
        return cn.Execute(
            "select P.B0110,P.E0122,P.A0101,P.A0107,R.C1109,R.C1101,R.C1102,R.C1103,R.C1106 from " + main +
                " P inner join " + reminders +
                " R on R.B0110=P.B0110 and R.A0100=P.A0100"
                " where R.C1104=? and R.C1109>='1' and P.B0110+P.A0100 in (" +
                personQuery + ") order by P.B0110,P.E0122,P.ID,P.A0100",
            {year});
    });
    const ado::Turn::Part words(0.6, 1);
    ado::Steps steps(found.RecordCount());
    for (const ado::Row row : found) {
        steps.next();
        QStringList texts{described("UN", row.text(0)), described("UM", row.text(1)), row.text(2).trimmed(),
                          described("AX", row.text(3)), described("PK", row.text(4))};
        if (category == "A001")
            texts << described("QI", row.text(5)) << described("QJ", row.text(6))
                  << (row.text(5).trimmed().isEmpty() ? QString() : row.text(7));  // 0: nobody knows
        list.rows.push_back(texts << distinctList(row.text(8)));
    }
    return list;
}

QString DueList::text() const {
    QString out = columns.join("\t\t") + "\r\n";
    for (const QStringList& row : rows) out += workbook::plainText(row).join("\t\t") + "\r\n";
    return out;
}

QString distinctList(const QString& list) {
    QStringList out;
    for (const QString& item : list.split(',')) {
        const QString text = item.trimmed();
        if (!text.isEmpty() && !out.contains(text, Qt::CaseInsensitive)) out << text;
    }
    return out.join(',');
}

}  // namespace duewatch
