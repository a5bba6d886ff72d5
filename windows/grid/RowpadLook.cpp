/*
 * Reads and writes the look of a grid, a single line of comma-separated values in a text file
 * named after the control. Position alone gives a value its meaning, so read() and write() must
 * keep the same order. What the file lacks or what isn't a number leaves the member as it was.
 */
#include <QRegularExpression>

#include "files/Files.h"
#include "grid/RowpadSettings.h"

namespace grid {

namespace {

QStringList fieldsOf(const QString& appPath, const QString& controlName) {
    const QString file = files::findFile(appPath, controlName + ".Txt");
    // Text in quotes may contain commas and is captured without its quotes, other values run to
    // the next comma. The line "Some Font, Bold",10,0 with the name quoted gives three entries,
    // and an empty pair of quotes still keeps its place.
    static const QRegularExpression field(R"re("([^"]*)"|([^,]+))re");
    QStringList out;
    const QString line = file.isEmpty() ? QString() : files::readText(file).section('\n', 0, 0).trimmed();
    for (auto found = field.globalMatch(line); found.hasNext();) {
        const QRegularExpressionMatch each = found.next();
        out << (each.hasCaptured(2) ? each.captured(2) : each.captured(1)).trimmed();
    }
    return out;
}

}  // namespace

void RowpadLook::read(const QString& appPath, const QString& controlName) {
    const QStringList fields = fieldsOf(appPath, controlName);
    const auto number = [&](int place, auto& value) {
        bool isNumber = false;
        // A place behind the end reads as empty text, which is no number, so short files are fine.
        // Reading as double accepts decimals too; the cast then fits them to the member, and 10.5
        // becomes 10 in an int.
        const double read = fields.value(place).toDouble(&isNumber);
        if (isNumber) value = static_cast<std::remove_reference_t<decltype(value)>>(read);
    };
    if (!fields.value(0).isEmpty()) FontName = fields[0];
    number(1, FontSize);
    number(2, FontBold);
    number(3, FontItalic);
    number(4, LockedColor);
    number(5, CodeColor);
    number(6, GeneralColor);
    number(7, EnterDirection);
    number(8, IntervalRows);
    number(9, IntervalColor);
}

void RowpadLook::write(const QString& appPath, const QString& controlName, Form form) const {
    // Quotes inside the name are removed, since the first of them would end the name when it is
    // read again.
    QStringList fields{'"' + QString(FontName).remove('"') + '"',
                       QString::number(FontSize),
                       QString::number(FontBold),
                       QString::number(FontItalic),
                       QString::number(LockedColor),
                       QString::number(CodeColor),
                       QString::number(GeneralColor),
                       QString::number(EnterDirection)};
    // The shorter form doesn't set the last two values but carries over those in the present file,
    // so they must be read before it is written. If the file has none, mid() gives an empty list
    // and eight values are written.
    if (form == TenFields)
        fields << QString::number(IntervalRows) << QString::number(IntervalColor);
    else
        fields << fieldsOf(appPath, controlName).mid(8, 2);
    files::writeText(files::writableFile(controlName + ".Txt"), fields.join(',') + "\r\n");
}

}  // namespace grid
