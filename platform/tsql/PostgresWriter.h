/*
 * Declares a writer that walks Select and Expression trees and appends SQL text to out, so the
 * order of its calls is the order of the text. Clauses takes this class as its template argument
 * and, as a friend, can reach the private members without virtual calls. The methods share out and
 * groups_, so one writer cannot serve two threads at once.
 */
#pragma once

#include <span>
#include <string>
#include <vector>

#include "tsql/Clauses.h"

namespace tsql {

std::string storedType(const Type& type);
bool isNothing(const Expression& e);

// Writes bound trees as statements for PostgreSQL.
class PostgresWriter : public Clauses<PostgresWriter> {
  public:
    // How the texts of a result are written: to be read, or to be compared by somebody else.
    enum Form { Read, Compared };

    std::string parameter = "$";                      // stands before its number
    // The parentheses make this a scalar subquery that refers to no row, which is why PostgreSQL
    // can evaluate it once and give all rows the same time.
    std::string clock = "(values(suite.getdate()))";  // asked once, not for each row

    void select(const Select& select, Form form = Read, const std::vector<Type>& wanted = {});
    void expression(const Expression& e);
    // A value as a column of this type takes it.
    void stored(const Expression& e, const Type& type);
    void storedRow(const std::vector<ExpressionPtr>& values, const std::vector<Type>& types);

  private:
    friend Clauses<PostgresWriter>;
    // Inside the class this name hides tsql::Item, so nameOf has to spell out the namespace for
    // its list.
    enum class Item { Plain, Sorted, Distinct, Compared };

    void nested(const Select& select, Form form = Read);
    void scalar(const Select& select);
    // The argument is ignored: whatever the expression holds, a bare star is written.
    void star(const Expression&) { out += "*"; }
    void table(const Source& source);
    static bool isRow(const Core& core);
    void rows(const Select& select, const std::vector<Type>& types);
    static std::string nameOf(const std::vector<tsql::Item>& items, size_t i);
    void core(const Core& core, Item form, const std::vector<Type>& types);
    void item(const Expression& e, Item form, const Type& type);
    void order(const Select& select, Form form);
    void limit(const Core& core);
    std::string plain(const Expression& e) const;
    static std::string keyOf(const Expression& e, const std::string& text);
    static bool isFolded(const Expression& e);
    bool isGroup(const Expression& e, Form form = Read);
    void compared(const Expression& e);
    void name(const Expression& e);
    void value(const Expression& e);
    void caseOf(const Expression& e);
    void operation(const Expression& e);
    // A span lets a caller pass part of an operand list without copying the pointers.
    void terms(std::span<const ExpressionPtr> all, const std::string& sign);
    void operands(const Expression& e);
    bool isGrouped(const Expression& e) const;
    void division(const Expression& e);
    void comparison(const std::string& sign, const Expression& left, const Expression& right);
    bool comparesPlainly(const std::string& sign, const Expression& left, const Expression& right);
    static bool hasNoLetters(const Expression& e);
    static const Expression* pieceWithDigit(const Expression& left, const Expression& right);
    void like(const Expression& e);
    static bool isWorkTable(const Select& select);
    void in(const Expression& e);
    void cast(const Expression& e);
    void wrap(const std::string& before, const Expression& e, const std::string& after);
    void convert(const Expression& e, const Type& type, bool lenient);
    void length(const Expression& e);
    void call(const Expression& e);
    void aggregate(const Expression& e);
    void system(const Source& source);

    // Kept as text, so an expression can be matched to a group only by the way it is written.
    std::vector<std::string> groups_;  // by which the present rows are grouped
};

}  // namespace tsql
