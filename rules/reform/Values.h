#pragma once

#include <functional>
#include <vector>

#include "ado/Connection.h"

// What zz_vqxp_exec_standard computes.
namespace reform {

struct Value {
    const char *name, *categories;  // "C0105", "A001 A022"
    // The condition chooses persons by their main records and follows others: " and (B0110='01')".
    std::function<void(ado::Connection&, const QString& category, const QString& condition)> compute;
};

// A name may stand several times: all that it means is done in this order.
const std::vector<Value>& valuesOfAll();  // years, post, probation
const std::vector<Value>& valuesOfGovernmentStaff();
const std::vector<Value>& valuesOfInstitutionStaff();
const std::vector<Value>& resultSets();  // records of other sets

// One statement on the main records: "C0105=G0114".
Value statement(const char* name, const char* categories, const QString& values,
                const QString& where = "1=1");

// The place of a reform post "0306" in a civil servant's record follows from his post "109".
inline constexpr auto rankOfCivilPost =
    "case when right(C0117,2) between '03' and '13' then "
    "'03'+right('0'+cast(cast(right(C0117,2) as int)-3 as varchar(2)),2) end";

}  // namespace reform
