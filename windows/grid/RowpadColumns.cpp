/*
 * Loads and stores a user's choice of fields and column widths in an ini file. Both directions
 * build the section name in the same way, so what write() puts down is found again by read().
 */
#include "grid/RowpadColumns.h"

#include "common/Names.h"
#include "files/Files.h"
#include "files/Profile.h"

namespace grid {

namespace {

constexpr auto file = "Rowpad.ini";

QString section(const RowpadSource& settings) {
    // Upper case lets spellings that differ only in case share a section: "li", "m1" and "a01" +
    // "x" give "LI M1 A01X".
    return QStringList{settings.UserName, settings.ModuleCode, settings.SetID + settings.TypeID}
        .join(' ')
        .toUpper();
}

}  // namespace

void RowpadColumns::read(const RowpadSource& settings) {
    const files::Profile profile(files::writableFile(file));
    chosen = common::listEntries(profile.value(section(settings), "Fields"));
    widths.clear();
    // An entry reads like "A0101:80". One without a positive number is dropped, since toInt()
    // gives 0 for text that isn't a number.
    for (const QString& entry : common::listEntries(profile.value(section(settings), "Widths")))
        if (const int width = entry.section(':', 1).toInt(); width > 0)
            widths[entry.section(':', 0, 0)] = width;
}

void RowpadColumns::write(const RowpadSource& settings) const {
    const files::Profile profile(files::writableFile(file));
    QStringList given;
    for (auto width = widths.begin(); width != widths.end(); ++width)
        given << width.key() + ":" + QString::number(*width);
    // A QHash has no fixed order; sorting gives the same text for the same widths.
    given.sort();
    profile.setValue(section(settings), "Fields", chosen.join(','));
    profile.setValue(section(settings), "Widths", given.join(','));
}

}  // namespace grid
