#pragma once

#include <QHash>
#include <QSet>
#include <QStringList>
#include <array>
#include <map>
#include <memory>
#include <optional>

#include "ado/Connection.h"
#include "standards/Grades.h"

namespace standards {

// A table of the standards file: what its keys lead to.
struct Standard {
    const char* table;
    const char* keys;           // "JB,DC"
    const char* values;         // "JBGZ"
    const char* missing = "0";  // the answer where the table has no row
    std::array<int, 3> most{};  // key by key: more years than this count as this many
    // Rows are read one by one as they are asked for, or all at the first question. Keys are numbers of two
    // digits; codes may hold letters, whose case doesn't count.
    enum Reading { ByKey, Whole, Codes } reading = ByKey;
};

// Wages of government bodies
inline constexpr Standard JgGwyJbGzbz{"SM_WAGE_JG_GWY_JB_GZBZ", "JB,DC", "JBGZ", "0", {}, Standard::Whole};
inline constexpr Standard JgGwyZwGzbz{"SM_WAGE_JG_GWY_ZW_GZBZ", "ZW,LDZW", "ZWGZ"};
inline constexpr Standard JgJsgrGwGzbz{
    "SM_WAGE_JG_JSGR_GW_GZBZ", "JSDJ,DC", "GWGZ", "0", {}, Standard::Whole};
inline constexpr Standard JgJsgrJsdjGzbz{"SM_WAGE_JG_JSGR_JSDJ_GZBZ", "JSDJ", "JSDJ_GZ"};
inline constexpr Standard JgPtgrGwGzbz{"SM_WAGE_JG_PTGR_GW_GZBZ", "DC", "GWGZ"};
inline constexpr int ordinaryWorker = 16;  // as a technical grade; 11 (highest) to 15 are those of the others
// Wages of institutions; the second amount of a post is for geological field staff
inline constexpr Standard SyJsgrGwGzbz{"SM_WAGE_SY_JSGR_GW_GZBZ", "GWDJ", "DJGZ,Geologic"};
inline constexpr Standard SyXzglGwGzbz{"SM_WAGE_SY_XZGL_GW_GZBZ", "GWDJ", "DJGZ,Geologic"};
inline constexpr Standard SyZyjsGwGzbz{"SM_WAGE_SY_ZYJS_GW_GZBZ", "GWDJ", "DJGZ,Geologic"};
inline constexpr Standard SyJsgrXJGzbz{"SM_WAGE_SY_JSGR_XJ_GZBZ", "XJ", "XJGZ"};
inline constexpr Standard SyPtgrXjGzbz{"SM_WAGE_SY_PTGR_XJ_GZBZ", "XJ", "XJGZ"};
inline constexpr Standard SyXzglAndZyjsXjGzbz{"SM_WAGE_SY_XZGLANDZYJS_XJ_GZBZ", "XJ", "XJGZ"};
// Results of the reform by years that count for it and years in post
inline constexpr Standard JgGwyTgb{"SM_WAGE_JG_GWY_TGB", "ZW,TGNX,RZNX", "JBDC", "", {0, 48, 16}};
inline constexpr Standard JgJsgrTgb{"SM_WAGE_JG_JSGR_TGB", "JSDJ,TGNX,RZNX", "DC", "", {0, 48, 16}};
inline constexpr Standard JgPtgrTgb{"SM_WAGE_JG_PTGR_TGB", "TGNX", "DC", "", {48}};
inline constexpr Standard SyJsgrTgb{"SM_WAGE_SY_JSGR_TGB", "GWDJ,TGNX,RZNX", "XJ", "", {0, 41, 13}};
inline constexpr Standard SyPtgrTgb{"SM_WAGE_SY_PTGR_TGB", "TGNX,RZNX", "XJ", ""};
inline constexpr Standard SyXzglTgb{"SM_WAGE_SY_XZGL_TGB", "GWDJ,TGNX,RZNX", "XJ", "", {0, 47, 16}};
inline constexpr Standard SyZyjsTgb{"SM_WAGE_SY_ZYJS_TGB", "GWDJ,TGNX,RZNX", "XJ", "", {0, 48, 16}};
// Probation by education
inline constexpr Standard SyqInfo{"SM_WAGE_SYQ_INFO", "TYPEID,XLCODE", "SYQMONEY,ZW,JB,DC,GWDJ,XJ,FIRSTMONEY,MONTHS", "", {},
                                  Standard::Codes};

class StandardTable {
  public:
    StandardTable(ado::Connection& file, const Standard& standard) : file_(file), standard_(standard) {}

    QString getStandard(const QStringList& key, int value = 0);
    // All values of a row, or none. A key without its last parts finds the first row that fits.
    QStringList row(const QStringList& asked);
    bool isEmpty();
    bool holds(const QStringList& key) const { return rows_.contains(getKey(key)); }

  private:
    QString getKey(const QStringList& key) const;
    void loadAllStandard();
    void loadStandard(const QStringList& key);

    ado::Connection& file_;
    const Standard& standard_;
    QHash<QString, QStringList> rows_;
    QSet<QString> absent_;
    bool allLoaded_ = false;
};

// The standards file beside the programs. All holders of one file share its connection and what was read of
// it; it closes with the last of them.
class Standards {
  public:
    // Of an installation, as its database has them now; or from a folder.
    static std::shared_ptr<Standards> open(ado::Connection& installation);
    static std::shared_ptr<Standards> open(const QString& folder);
    explicit Standards(const QString& path);

    StandardTable& operator[](const Standard& standard);

    // Grade and step, two digits each, that the reform gave a civil servant.
    QString reformed(const QString& post, const QString& reformYears, const QString& yearsInPost);
    // An amount that is ten per cent higher for teachers and nurses.
    QString raised(const Standard& standard, const QString& code, bool teacherOrNurse);
    const Grades& grades();           // of civil servants
    const Grades& technicalGrades();  // of organ workers, ordinary ones included
    // The post wage of a civil servant, leading ("1") or not.
    QString postWage(const QString& post, const QString& leading);

    // The wage rules have codes of their own. A code without translation stays as it is.
    QString getBusinessCode(const QString& field, const QString& code);
    QString getDBCode(const QString& field, const QString& businessCode);
    QString getBusinessDescription(const QString& field, const QString& businessCode);

  private:
    ado::Connection file_;
    std::map<const Standard*, StandardTable> tables_;
    std::optional<Grades> grades_, technicalGrades_;
};

}  // namespace standards
