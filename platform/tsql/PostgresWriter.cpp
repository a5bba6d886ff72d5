#include "tsql/PostgresWriter.h"

namespace tsql {

std::string storedType(const Type& type) {
    switch (type.family()) {
        case Family::Binary: return "bytea";
        case Family::Bit: return "smallint";
        case Family::Date: return "timestamp(0)";
        case Family::Approximate: return type.code == Code::Real ? "real" : "float8";
        case Family::Whole:
            return type.code == Code::SmallInt ? "smallint"
                   : type.code == Code::BigInt ? "bigint"
                                               : "integer";
        case Family::Exact:
            return "numeric(" + std::to_string(type.length) + "," + std::to_string(type.scale) + ")";
        default: return "text";
    }
}

bool isNothing(const Expression& e) {
    return e.type.family() == Family::Null;
}

std::string expressionFor(const std::string& pattern) {
    std::string out = "^";
    for (size_t i = 0; i < pattern.size(); ++i) {
        const char c = pattern[i];
        const size_t close = c == '[' ? pattern.find(']', i + 2) : pattern.npos;
        if (c == '%') {
            out += ".*";
        } else if (c == '_') {
            out += ".";
        } else if (close != pattern.npos) {
            out += "[";
            for (const char inside : pattern.substr(i + 1, close - i - 1))
                out += inside == '[' || inside == '\\' ? std::string{'\\', inside} : std::string{inside};
            out += "]";
            i = close;
        } else {
            if (std::string_view("\\.^$*+?(){}|[]").find(c) != std::string_view::npos) out += '\\';
            out += c;
        }
    }
    return out + " *$";
}

}  // namespace tsql
