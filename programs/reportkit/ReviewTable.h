#pragma once

#include "reportkit/UnitSets.h"

namespace reportkit {

// What a review table of institution staff counts, and where it writes some of it.
struct ReviewKind {
    const char* form;
    const char* isCurrent;  // condition on a row
    // Persons in compulsory education take no part.
    bool leavesOutCompulsory;
    int firstRetirementMonth;  // from which the retired are counted; their wages always from February
    bool assessedWithRetired;  // the number of assessed persons includes them
    bool paysBasic;            // a row for who passed only basically: 60% of the wage
    QStringList results;       // codes that count
    QStringList listed;        // codes whose persons are named
};
const ReviewKind& institutionReview();
const ReviewKind& cityReview();

// The progress tells how many posts of compulsory education were left out.
void writeReviewTable(const Order& order, const ReviewKind& kind, const QString& path);

}  // namespace reportkit
