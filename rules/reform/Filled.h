#pragma once

#include <QString>

// What the reform fills follows what it was made of, for as long as nobody typed over it. Each row remembers
// these values in its column Filled, and the entries that they took the place of:
// ",C0101=7,G0102=17,C0117=208,C0117<109,".
namespace reform {

inline QString filledText(const QString& field) {
    return "isnull(cast(" + field + " as varchar(20)),'')";
}

// SQL, of a row whose alias may stand in front ("t."): the field still is as it was filled, and what the row
// remembers of it.
inline QString isFilled(const QString& field, const QString& row = {}) {
    return "charindex('," + field + "='+" + filledText(row + field) + "+','," + row + "Filled)>0";
}
inline QString filledNote(const QString& field, const QString& row = {}) {
    return "'" + field + "='+" + filledText(row + field) + "+','";
}

// The text of the entry that the row remembers, or ''; and what the officer entered.
inline QString notedEntry(const QString& field, const QString& row = {}) {
    const QString place = "charindex('," + field + "<'," + row + "Filled)",
                  rest = QString("substring(%1Filled,%2+%3,200)").arg(row, place).arg(field.size() + 2);
    return "case when " + place + ">0 then left(" + rest + ",charindex(','," + rest + ")-1) else '' end";
}
inline QString entered(const QString& field, const QString& row = {}) {
    return "case when " + isFilled(field, row) + " then nullif(" + notedEntry(field, row) + ",'') else " +
           row + field + " end";
}

}  // namespace reform
