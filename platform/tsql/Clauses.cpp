/*
 * Takes the from clause of an update or delete apart so that its target can stand alone, and spots
 * text expressions of special shape. partnersOf walks each source tree with addPartners, which
 * gathers partners and join conditions and gives up at a left join around the target. The target
 * is recognised by its address, so statement.changed must point into those same trees.
 */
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
    // With target a, "a join b on p, c" yields the condition p and the sources b and c; a cross
    // join has no condition to add.
    if (from->on) out.conditions.push_back(from->on);
    return addPartners(out, from->left, target) && addPartners(out, from->right, target);
}

int64_t characters(const std::string& text) {
    return std::ranges::count_if(text, [](char c) { return (c & 0xC0) != 0x80; });
}

}  // namespace

bool isConcatenation(const Expression& e) {
    return e.kind == Expression::Operator && e.text == "+" && e.type.isText();
}

// left(x,1)='1' needs no collation: a piece of that length equals the text only byte by byte.
bool isExactPiece(const Expression& piece, const Expression& text) {
    if (piece.kind != Expression::Call || text.kind != Expression::Value || text.text.empty()) return false;
    if (piece.text != "left" && piece.text != "right" && piece.text != "substring") return false;
    const Expression& length = *piece.arguments.back();
    // left(x,2)='12' passes, since '12' has 2 characters; left(x,2)='ab' fails because letters may
    // match in either case.
    const auto folds = [](char c) { return c == ' ' || (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z'); };
    return length.kind == Expression::Value && length.text == std::to_string(characters(text.text)) &&
           std::ranges::none_of(text.text, folds);
}

std::optional<Partners> partnersOf(const Statement& statement) {
    Partners out;
    const bool apart = std::ranges::all_of(
        statement.from, [&](const SourcePtr& from) { return addPartners(out, from, *statement.changed); });
    if (!apart) return std::nullopt;
    if (statement.where) out.conditions.push_back(statement.where);
    return out;
}

}  // namespace tsql
