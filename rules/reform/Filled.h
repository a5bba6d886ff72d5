#pragma once

#include <QString>

// What the reform fills follows what it was made of, for as long as nobody typed over it. Each row remembers
// these values in its column Filled: ",C0101=7,G0102=17,".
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

}  // namespace reform
