#pragma once

#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "tsql/Syntax.h"

namespace tsql {

// What an update or a delete joins with its target, and the conditions for all of them: so the target can
// stand alone in front. Nothing if it stands in an outer join, where it matters what is on which side.
struct Partners {
    std::vector<SourcePtr> sources;
    std::vector<ExpressionPtr> conditions;
};
std::optional<Partners> partnersOf(const Statement& statement);

// Two texts joined by "+"; and a piece of a text beside a constant of its length, which need no more than
// their bytes compared.
bool isConcatenation(const Expression& e);
bool isExactPiece(const Expression& piece, const Expression& text);

// What every database's SQL has alike. "Dialect" derives from it and writes the rest: names, parameters,
// values, tables, sub-selects and the expressions that databases compute differently.
template <typename Dialect>
class Clauses {
  public:
    std::string out;

    void source(const Source& source) {
        if (source.kind != Source::Join) {
            dialect().table(source);
            out += " as " + source.handle;
            return;
        }
        this->source(*source.left);
        out += source.join == Source::Left    ? " left join "
               : source.join == Source::Cross ? " cross join "
                                              : " join ";
        const bool bracketed = source.right->kind == Source::Join;
        if (bracketed) out += "(";
        this->source(*source.right);
        if (bracketed) out += ")";
        if (source.on) out += " on ", dialect().expression(*source.on);
    }

    void from(const std::vector<SourcePtr>& sources, const char* word = " from ") {
        for (size_t i = 0; i < sources.size(); ++i) {
            out += i ? "," : word;
            source(*sources[i]);
        }
    }

    void where(const ExpressionPtr& condition) {
        if (condition) out += " where ", dialect().expression(*condition);
    }

    void where(const std::vector<ExpressionPtr>& conditions) {
        const char* word = " where ";
        for (const ExpressionPtr& condition : conditions)
            out += std::exchange(word, " and "), dialect().expression(*condition);
    }

  protected:
    void write(const Expression& e) {
        Dialect& to = dialect();
        switch (e.kind) {
            case Expression::Null: out += "null"; break;
            case Expression::Value: to.value(e); break;
            case Expression::Parameter: out += to.parameter + std::to_string(e.number); break;
            case Expression::Name: to.name(e); break;
            case Expression::Star: to.star(e); break;
            case Expression::Operator: to.operation(e); break;
            case Expression::Negate: out += "(-", to.expression(*e.arguments[0]), out += ")"; break;
            case Expression::Not: out += "(not ", to.expression(*e.arguments[0]), out += ")"; break;
            case Expression::Like: to.like(e); break;
            case Expression::In: to.in(e); break;
            case Expression::IsNull:
                out += "(", to.expression(*e.arguments[0]), out += e.negated ? " is not null)" : " is null)";
                break;
            case Expression::Exists: out += "exists(", to.nested(*e.select), out += ")"; break;
            case Expression::Scalar: to.scalar(*e.select); break;
            case Expression::Case: to.caseOf(e); break;
            case Expression::Cast: to.cast(e); break;
            case Expression::Convert: to.convert(*e.arguments[0], e.type, e.lenient); break;
            case Expression::Call: to.call(e); break;
            case Expression::Between: break;  // the binder has turned it into two comparisons
        }
    }

    void arguments(const Expression& e, const std::string& name) {
        out += name + "(";
        for (size_t i = 0; i < e.arguments.size(); ++i) {
            if (i) out += ",";
            dialect().expression(*e.arguments[i]);
        }
        out += ")";
    }

  private:
    Dialect& dialect() { return static_cast<Dialect&>(*this); }
};

}  // namespace tsql
