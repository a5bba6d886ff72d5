#pragma once

#include <array>

#include "common/Tables.h"
#include "reform/Filled.h"
#include "reform/Values.h"

// What the benchmarks of the reform share.
namespace reform {

// Sets of an office in which everybody waits: they are put back before each run, and its results are
// compared.
class WaitingOffice {
  public:
    WaitingOffice(ado::Connection& cn, const QStringList& sets) : cn_(cn), sets_(sets) { keep("Waiting"); }
    void keep(const QString& name) const {
        for (const QString& set : sets_) cn_.Execute("select * into " + name + set + " from " + set);
    }
    void restore() const {
        ado::Transaction all(cn_);
        for (const QString& set : sets_) {
            cn_.Execute("delete from " + set);
            common::copyRows(cn_, "Waiting" + set, set);
        }
        all.commit();
    }
    // Rows that were written otherwise, or not at all.
    int differences(const QString& name) const {
        int out = 0;
        for (const QString& set : sets_)
            for (const auto& [one, other] : {std::pair(set, name + set), {name + set, set}})
                out += cn_.value("select count(*) from " + one + " a where not exists(select * from " +
                                 other + " r where r.B0110=a.B0110 and r.A0100=a.A0100 and " +
                                 common::agree("a", "r", common::columnsOf(cn_, set)) + ")")
                           .toInt();
        return out;
    }

  private:
    ado::Connection& cn_;
    const QStringList sets_;
};

// What comes before the statements of a benchmark: everybody can be reformed, and the buffers of wage
// businesses are emptied.
inline void requireReady(ado::Connection& cn, const QString& category, const QStringList& wrong) {
    const QString main = "A001" + category, key = "B0110+A0100", busy = key + " in (select " + key + " from ";
    for (const QString& condition :
         QStringList{"A0141 is null", busy + "A058" + category + " where E5845>'2006-07-01')",
                     busy + "GZ_A055" + category + " where M5504='2')"} +
             wrong)
        if (cn.value("select top 1 A0100 from " + main + " where " + condition).isValid())
            throw std::runtime_error("not everybody can be reformed");
    for (const QString& table : common::tablesOfCategory(cn, category))
        if (table.startsWith("GZ_"))
            cn.Execute("delete from " + table + " where " + key + " in (select " + key + " from " + main +
                       ")");
}

// Years that nobody typed are counted anew, and noted for the next reform.
inline void countYears(ado::Connection& cn, const QString& category) {
    const QString total = "C0108";  // of the others
    QString values = total + "=case when " + isFilled(total) + " then null else " + total + " end", notes;
    for (const CountedYears& each : countedYears) {
        const QString field = each.field;
        if (field == total || !QString(each.categories).contains(category)) continue;
        const QString isDue = "case when (" + field + " is null or " + isFilled(field) + ") and " +
                              each.since + " is not null then ";
        values += "," + field + "=" + isDue + each.count + " else " + field + " end";
        notes += "+" + isDue + "'" + field + "='+cast(" + each.count + " as varchar(20))+',' else '' end";
    }
    const QString table = "A001" + category, sum = "isnull(G0102,0)+isnull(G0103,0)-isnull(G0104,0)";
    cn.Execute("update " + table + " set " + values + ",Filled=','" + notes);
    cn.Execute("update " + table + " set " + total + "=" + sum + ",Filled=Filled+'" + total +
               "='+cast(cast(" + sum + " as int) as varchar(20))+',' where " + total + " is null");
}

}  // namespace reform
