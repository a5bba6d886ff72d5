/*
 * Turns rows of the field dictionary into Field values, and uses those to check what users type
 * and to print what is stored. Typed text goes through FieldValues::checked, which tests
 * assessment years by themselves, leaves the rest to read, and then holds dates against the latest
 * one that the field may have. read picks the check by code class, date, number or text. The
 * answer is a Checked: a value to store, or a refusal that names the field by its caption.
 */
#include "common/FieldModel.h"

#include <QDateTime>
#include <QRegularExpression>

#include "files/Files.h"

namespace common {

namespace {

constexpr int latestYear = 2100;

constexpr auto fieldColumns =
    "i.SetId,i.FieldName,i.Description,i.FieldType,i.FieldLen,i.FieldDec,i.CodeId,i.Flag";

Field fieldOf(const ado::Row& row) {
    Field field;
    field.set = row.text("SetId").trimmed().toUpper();
    field.name = row.text("FieldName").trimmed().toUpper();
    field.caption = row.text("Description").trimmed();
    field.type = fieldTypeOf(row.text("FieldType"));
    field.length = int(row.integer("FieldLen"));
    field.decimals = int(row.integer("FieldDec"));
    field.codeClass = row.text("CodeId").trimmed().toUpper();
    // The third character of Flag decides; a shorter Flag leaves the field visible.
    field.isHidden = row.text("Flag").mid(2, 1) == "1";
    return field;
}

QString refused(const Field& field, const QString& why) {
    return "“" + field.caption + "”" + why;
}

// Digits are counted as text before anything is converted. "1,234.50" loses its comma and splits
// into 1234 and 50, of which 5 remains without the end zero. With length 6 and two decimals, four
// digits may stand before the point, so it fits. "12,34" isn't grouped in threes, keeps its comma
// and is refused.
Checked checkedNumber(const Field& field, QString typed) {
    // 1,234.50 comes from spreadsheets
    static const QRegularExpression grouped(R"(^-?\d{1,3}(,\d{3})+(\.\d*)?$)");
    static const QRegularExpression plain(R"(^[-+]?(\d*)(?:\.(\d*))?$)");
    if (grouped.match(typed).hasMatch()) typed.remove(',');
    const QRegularExpressionMatch found = plain.match(typed);
    QString whole = found.captured(1), fraction = found.captured(2);
    // Tested before the zeros are stripped: "0" ends as two empty parts too, but it is a number,
    // while "-" or "." is none.
    if (!found.hasMatch() || (whole.isEmpty() && fraction.isEmpty()))
        return {{}, refused(field, "要填数字。")};
    while (whole.startsWith('0')) whole.remove(0, 1);
    while (fraction.endsWith('0')) fraction.chop(1);
    const int decimals = field.type == Field::Whole ? 0 : field.decimals;
    if (fraction.size() > decimals)
        return {{},
                refused(field, decimals ? QString("最多 %1 位小数。").arg(decimals) : QString("要填整数。"))};
    if (field.length > 0 && whole.size() > field.length - decimals)
        return {{}, refused(field, QString("最多 %1 位整数。").arg(field.length - decimals))};
    // A whole number may have been typed as "3.00", which toLongLong wouldn't take, so the part
    // before the point is converted alone.
    return {field.type == Field::Whole ? QVariant(typed.section('.', 0, 0).toLongLong())
                                       : QVariant(typed.toDouble()),
            {}};
}

// Assessments count for the next rise from these years on: a mistyped one brings it at once, or never.
bool isRiseYear(const Field& field) {
    return field.name == "E5504" || field.name == "E5507";
}

Checked checkedRiseYear(const Field& field, const QString& typed) {
    static const QRegularExpression year(R"(^(19|20)\d\d$)");
    const int last = ado::serverTime().date().year() + 2;  // of a post that begins next year
    if (year.match(typed).hasMatch() && typed.toInt() <= last) return {typed, {}};
    return {{}, refused(field, QString("要填年度，例如 2006，最晚 %1。").arg(last))};
}

// Nobody is born ahead of time, no later year than this one is assessed, and posts and wages aren't planned
// for long. Other dates may be far off, such as the end of a contract.
QDate latest(const Field& field) {
    static const QStringList births{"A0111", "A3603"},
        planned{"A0141", "A0430", "A0707", "A2815", "A5545", "C0150", "C0151", "C0152",
                "C1301", "C3002", "E5845", "G0115", "G0119", "G0124", "G0132"};
    const QDate today = ado::serverTime().date();
    if (births.contains(field.name)) return today;
    if (field.name == "A2510") return QDate(today.year(), 12, 31);
    return planned.contains(field.name) ? latestStart().date() : QDate(latestYear, 12, 31);
}

}  // namespace

QDateTime latestStart() {
    return ado::serverTime().addYears(3);
}

Checked checkedDate(const Field& field, const QString& typed) {
    static const QRegularExpression day(
        R"(^(\d{4})(?:(?:[-./]|年)(\d{1,2})(?:[-./]|月)(\d{1,2})日?|(\d\d)(\d\d))$)");
    // A day is accepted here if it is the first: 2006-07-01 passes and 2006-07-15 doesn't, as its
    // day would be lost.
    static const QRegularExpression month(
        R"(^(\d{4})(?:(?:[-./]|年)(\d{1,2})(?:月(?:1日)?|[-./]0?1)?|(\d\d)(?:01)?)$)");
    const QRegularExpressionMatch found = (field.type == Field::Month ? month : day).match(typed);
    // Separated and joined digits have groups of their own, and the filled one is taken: for a
    // day, 2006-7-1 fills groups 2 and 3, 20060701 fills 4 and 5. "2006" alone in a field of
    // months fills neither, so the month is 0 and the date invalid.
    const auto part = [&](int plain, int joined) {
        return (found.captured(plain).isEmpty() ? found.captured(joined) : found.captured(plain)).toInt();
    };
    const QDate date = field.type == Field::Month ? QDate(part(1, 1), part(2, 3), 1)
                                                  : QDate(part(1, 1), part(2, 4), part(3, 5));
    if (!found.hasMatch() || !date.isValid())
        return {{},
                refused(field, field.type == Field::Month ? "要填年月，例如 2006-07。"
                                                          : "要填日期，例如 2006-07-01。")};
    if (date.year() < 1900 || date.year() > latestYear)
        return {{}, refused(field, QString("的年份要在 1900 到 %1 之间。").arg(latestYear))};
    return {date.startOfDay(), {}};
}

Field::Type fieldTypeOf(const QString& dictionaryType) {
    const QString type = dictionaryType.trimmed().toUpper();
    // Must precede the test for DATE, which DATETIME6 contains as well.
    if (type == "DATETIME6") return Field::Month;
    if (type.contains("DATE")) return Field::Date;
    if (type == "INT") return Field::Whole;
    if (type == "FLOAT" || type == "NUMERIC") return Field::Number;
    return type == "TEXT" ? Field::Memo : Field::Text;
}

bool isOrderMark(const Field& field) {
    return QStringList{"M5503", "M5504", "M5524", "M5803", "M5824"}.contains(field.name);
}

QString dictionaryType(Field::Type type) {
    // Indexed by Field::Type, so the names must keep the order of that enum. FLOAT is read as
    // Number too, but goes back as NUMERIC.
    static constexpr const char* names[]{"VARCHAR", "TEXT", "INT", "NUMERIC", "DATETIME", "DATETIME6"};
    return names[type];
}

QVector<Field> readFields(ado::Connection& cn, const SetTable& table, const Rights& rights) {
    const ado::Recordset rows = cn.Execute(
        QString("select %1,b.formula from sr_builtitem b inner join sr_sourceitem i on i.SetId=b.setid and "
                "i.FieldName=b.fieldname where b.setid=? and b.typeid=? order by b.ordersame,b.fieldname")
            .arg(fieldColumns),
        {table.set(), table.category()});
    const bool changeable = rights.T_Priv2.has(table.set());
    QVector<Field> out;
    for (const ado::Row row : rows) {
        Field field = fieldOf(row);
        // Fields that the dictionary hides stay in the list with isHidden set; it's for the
        // callers to leave them out.
        if (field.caption.isEmpty() || !rights.seesField(field.set, field.name)) continue;
        field.formula = row.text("formula").trimmed();
        // Names of units stand in trees and papers too: they are changed where units are set up.
        field.editable = changeable && field.name != "B0105" && !isOrderMark(field) &&
                         rights.changesField(field.set, field.name);
        out << field;
    }
    return out;
}

std::optional<Field> findField(ado::Connection& cn, const QString& name) {
    const ado::Recordset rows = cn.Execute(
        QString("select %1 from sr_sourceitem i where i.FieldName=?").arg(fieldColumns), {name.trimmed()});
    if (rows.RecordCount() == 0) return std::nullopt;
    return fieldOf(rows.at(0));
}

QString quotedName(ado::Connection& cn, const QString& field, const QString& code) {
    const std::optional<Field> known = findField(cn, field);
    // Each call builds a book of its own and so reads a whole code class for one description. For
    // many codes, one shared CodeBook costs far less.
    const QString name = known ? CodeBook(cn).description(known->codeClass, code) : QString();
    return "“" + (name.isEmpty() ? code : name) + "”";
}

// Tries the text as a code, then as a full description, then as the beginning of one. Several hits
// at either later stage are refused, not guessed at. For "汉" the first two find nothing, and the
// third settles it if a single description begins so.
Checked FieldValues::checkedCode(const Field& field, const QString& typed) const {
    const CodeItem* item = codes_.typed(field.codeClass, typed);
    if (!item) {
        const QVector<const CodeItem*> named = codes_.named(field.codeClass, typed);
        if (named.size() > 1) {
            QStringList codes;
            for (const CodeItem* each : named) codes << each->code;
            codes.sort();
            return {{},
                    refused(field, "有几个代码都叫“" + typed + "”：" + codes.join("、") +
                                       "。请输入代码，或从列表中选择。")};
        }
        const QVector<const CodeItem*> begun =
            named.isEmpty() ? codes_.beginning(field.codeClass, typed) : named;  // "汉" is enough for 汉族
        if (begun.size() > 1)
            return {{}, refused(field, "有几个代码以“" + typed + "”开头，请从列表中选择。")};
        // An empty list gives null here, which the next test turns into a refusal.
        item = begun.value(0);
    }
    if (!item) return {{}, refused(field, "没有代码“" + typed + "”。")};
    // The search by full description covers items in use alone, so a retired one has to be caught
    // here when its code was typed.
    if (!item->isInUse) return {{}, refused(field, "“" + item->description + "”已经停用，请另选一项。")};
    if (!item->mayBeEntered)
        return {{}, refused(field, "不能填“" + item->description + "”，请选择它的下级。")};
    return {item->code, {}};
}

// Codes come first because a coded field may have any stored type, and isDate doesn't exclude
// coded ones. Empty text is accepted with an invalid value, which means NULL.
Checked FieldValues::read(const Field& field, const QString& typed) const {
    const QString text = typed.trimmed();
    if (text.isEmpty()) return {};
    if (field.isCoded()) return checkedCode(field, text);
    if (field.isDate()) return checkedDate(field, text);
    if (field.isNumber()) return checkedNumber(field, text);
    const int length = files::oldLength(text);
    if (field.length > 0 && field.type != Field::Memo && length > field.length)
        return {
            {},
            refused(
                field,
                QString("最多 %1 个字节（一个汉字占两个），现在有 %2 个。").arg(field.length).arg(length))};
    return {text, {}};
}

// A Date field typed as "2006-07" fails as a day, is read again as a month and gets 2006-07-01. If
// that fails too, the first refusal stands, which asks for a full date. An empty assessment year
// goes on to read and becomes NULL.
Checked FieldValues::checked(const Field& field, const QString& typed) const {
    if (isRiseYear(field) && !typed.trimmed().isEmpty()) return checkedRiseYear(field, typed.trimmed());
    Checked out = read(field, typed);
    if (field.type == Field::Date && !out.ok()) {
        Field month = field;
        month.type = Field::Month;
        if (const Checked first = read(month, typed); first.ok()) out = first;
    }
    // Refusals and empty input carry no valid value, so they leave here before the limit is
    // applied.
    if (!field.isDate() || !out.value.isValid() || out.value.toDate() <= latest(field)) return out;
    return {{},
            refused(field, "最晚 " +
                               latest(field).toString(field.type == Field::Month ? "yyyy-MM" : "yyyy-MM-dd") +
                               "，请检查年份。")};
}

QString FieldValues::text(const Field& field, const QVariant& value, bool descriptions) const {
    if (!value.isValid()) return {};
    if (field.isCoded()) {
        const QString code = value.toString();
        const QString description = descriptions ? codes_.description(field.codeClass, code) : QString();
        return description.isEmpty() ? code : description;
    }
    if (field.isDate())
        return value.toDateTime().toString(field.type == Field::Month ? "yyyy-MM" : "yyyy-MM-dd");
    if (field.type == Field::Number && field.decimals > 0)
        return QString::number(value.toDouble(), 'f', field.decimals);
    // Number fields without decimals come here too, and a stored fraction is rounded away: 1234.6
    // is shown as 1235.
    if (field.isNumber()) return QString::number(value.toDouble(), 'f', 0);
    return value.toString();
}

}  // namespace common
