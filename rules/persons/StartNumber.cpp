/*
 * Works out which personal numbers are taken and keeps the counter in sr_pno above them.
 * MinimumPersonNumber reads the main tables of all categories, and the other functions measure the
 * counter, or a typed number, against its result.
 */
#include "persons/StartNumber.h"

#include <QRegularExpression>
#include <algorithm>

#include "common/Categories.h"
#include "common/Names.h"

namespace persons {

QString MinimumPersonNumber(ado::Connection& cn) {
    qint64 greatest = 0;
    for (const common::Category& category : common::personCategories(cn)) {
        const QString main = common::SetTable("A001", category.id).name();
        // Codes whose last ten characters aren't all digits are left out. The maximum is one of
        // text, which agrees with the order of numbers where all ten digits are there: 0000000417
        // gives 418.
        const QVariant number = cn.value("select max(right(A0100,10)) from " + main +
                                         " where right(A0100,10) not like '%[^0-9]%'");
        greatest = std::max(greatest, number.toString().trimmed().toLongLong());
    }
    return greatest > 0 ? QString::number(greatest + 1) : QString();
}

void keepNumbersFree(ado::Connection& cn) {
    // With nobody there the empty text counts as 0, so -1 is passed on and a counter from 0
    // upwards stays.
    keepNumbersFree(cn, MinimumPersonNumber(cn).toLongLong() - 1);
}

bool keepNumbersFree(ado::Connection& cn, qint64 greatest) {
    // pNumber is the next to give out, so one equal to the greatest is taken too. With 417 as the
    // greatest, 400 and 417 become 418, while 418 stays and the answer is false. The counter is
    // never lowered here.
    if (!cn.value("select pNumber from sr_pno where pNumber<=?", {greatest}).isValid()) return false;
    cn.Execute("update sr_pno set pNumber=? where pNumber<=?", {greatest + 1, greatest});
    return true;
}

void setStartNumber(ado::Connection& cn, const QString& typed) {
    static const QRegularExpression number("^[0-9]{1,10}$");
    const QString text = typed.trimmed();
    if (!number.match(text).hasMatch() || text.toLongLong() == 0)
        throw std::runtime_error("新进人员起始编码是不超过10位的数字");
    ado::Transaction transaction(cn);
    // The minimum itself is allowed. While there is nobody it counts as 0, and every number from 1
    // passes.
    if (text.toLongLong() < MinimumPersonNumber(cn).toLongLong())
        throw std::runtime_error("新进人员起始编码不能小于最小人员编码");
    // The number is given twice, for the update and for the insert; only one of them runs.
    cn.Execute(
        "if exists(select * from sr_pno) update sr_pno set pNumber=? else insert into sr_pno(pNumber) "
        "values(?)",
        {text.toLongLong(), text.toLongLong()});
    transaction.commit();
}

}  // namespace persons
