#include "tsql/Clauses.h"

#include <algorithm>

namespace tsql {
namespace {

bool holds(const Source& from, const Source& wanted) {
    return &from == &wanted ||
           (from.kind == Source::Join && (holds(*from.left, wanted) || holds(*from.right, wanted)));
}

// False: the target can't be taken out of this source.
bool addPartners(Partners& out, const SourcePtr& from, const Source& target) {
    if (from.get() == &target) return true;
    if (!holds(*from, target)) return out.sources.push_back(from), true;
    if (from->join == Source::Left) return false;
    if (from->on) out.conditions.push_back(from->on);
    return addPartners(out, from->left, target) && addPartners(out, from->right, target);
}

}  // namespace

std::optional<Partners> partnersOf(const Statement& statement) {
    Partners out;
    const bool apart = std::ranges::all_of(
        statement.from, [&](const SourcePtr& from) { return addPartners(out, from, *statement.changed); });
    if (!apart) return std::nullopt;
    if (statement.where) out.conditions.push_back(statement.where);
    return out;
}

}  // namespace tsql
