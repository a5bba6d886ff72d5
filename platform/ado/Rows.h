/*
 * Keeps a result in two blocks: a flat vector of cells, row after row, and one string with the
 * bytes of texts and blobs, which the cells find by offset and length. The add methods append one
 * cell each, so they must be called in the order of the columns.
 */
#pragma once

#include <cstdint>
#include <cstring>
#include <string>
#include <string_view>
#include <vector>

#include "tsql/Types.h"

namespace ado {

// Values of a result, packed: 16 bytes a cell, texts one behind the other.
class Rows {
  public:
    explicit Rows(std::vector<tsql::Column> columns) : columns_(std::move(columns)) {}

    const std::vector<tsql::Column>& columns() const { return columns_; }
    // Only full rows count: 7 cells in 3 columns are 2 rows.
    int count() const { return columns_.empty() ? 0 : int(cells_.size() / columns_.size()); }

    enum Kind : uint32_t { Null, Whole, Real, Text, Binary };
    struct Cell {
        Kind kind = Null;
        uint32_t length = 0;
        union {
            int64_t whole = 0;
            double real;
            uint64_t offset;
        };
    };
    const Cell& cell(int row, int column) const {
        return cells_[size_t(row) * columns_.size() + size_t(column)];
    }
    // Kinds count too, so a whole 1 differs from a real 1.0; names and types of columns don't.
    // Comparing raw memory works because a cell's 16 bytes have no gaps.
    bool operator==(const Rows& other) const {
        return cells_.size() == other.cells_.size() && heap_ == other.heap_ &&
               (cells_.empty() ||
                std::memcmp(cells_.data(), other.cells_.data(), cells_.size() * sizeof(Cell)) == 0);
    }
    size_t size() const { return cells_.size() * sizeof(Cell) + heap_.size(); }  // in memory
    // The view points into heap_, so the next addBytes() may make it invalid.
    std::string_view bytes(const Cell& cell) const { return {heap_.data() + cell.offset, cell.length}; }

    Rows only(int row) const {
        Rows out(columns_);
        for (int i = 0; i < int(columns_.size()); ++i) {
            const Cell& cell = this->cell(row, i);
            // These are added anew, because their offsets must fit the new heap; other cells hold
            // their value themselves.
            if (cell.kind == Text || cell.kind == Binary)
                out.addBytes(cell.kind, heap_.data() + cell.offset, cell.length);
            else
                out.cells_.push_back(cell);
        }
        return out;
    }

    void addNull() { cells_.emplace_back(); }
    void addWhole(int64_t value) { cells_.emplace_back().kind = Whole, cells_.back().whole = value; }
    void addReal(double value) { cells_.emplace_back().kind = Real, cells_.back().real = value; }
    void addBytes(Kind kind, const void* data, size_t length) {
        Cell& cell = cells_.emplace_back();
        cell.kind = kind;
        cell.length = uint32_t(length);
        // Must come before the append, while the size is still where these bytes begin.
        cell.offset = heap_.size();
        heap_.append(static_cast<const char*>(data), length);
    }

  private:
    std::vector<tsql::Column> columns_;
    std::vector<Cell> cells_;
    std::string heap_;
};

}  // namespace ado
