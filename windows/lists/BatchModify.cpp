#include "lists/BatchModify.h"

#include "ado/Turn.h"
#include "common/ApprovalMark.h"
#include "common/PersonKeys.h"
#include "common/Refuse.h"
#include "common/WageAmounts.h"

namespace lists {

using common::Field;
using common::refuse;

QVector<Field> BatchModify::fields() const {
    QVector<Field> out;
    const common::WageAmounts wage(cn_, table_);
    for (const Field& field : common::readFields(cn_, table_, rights_))
        if (field.editable && field.type != Field::Memo && !untouched.contains(field.name) &&
            !wage.addsUp(field.name))
            out << field;
    return out;
}

int BatchModify::persons() const {
    return cn_.value("select count(*) from (" + persons_ + ") persons").toInt();
}

// The value to write or to add.
QVariant BatchModify::checked(const Order& order) const {
    if (!rights_.T_Priv2.has(table_.set()) || !order.field.editable) refuse("你没此项权限");
    if (!order.current && !order.history) refuse("请选择修改类别！");
    const common::FieldValues values(codes_);
    const Field& field = order.field;
    const auto demand = [](const common::Checked& checked, const char* what) {
        if (!checked.ok()) refuse(what + checked.refusal);
    };
    const common::Checked typed = values.checked(field, order.typed);
    demand(typed, field.isNumber()                    ? "您输入的数值太大，请重新输入\n"
                  : field.isCoded() || field.isDate() ? ""
                                                      : "您输入的字符串超长，请重新输入\n");
    if (order.way == Constant) return typed.value;
    if (!typed.value.isValid()) refuse("请输入修改内容！");
    const double change = order.way == Increase ? typed.value.toDouble() : -typed.value.toDouble();
    const ado::Recordset ends = cn_.Execute("select isnull(max(" + field.name + "),0),isnull(min(" +
                                            field.name + "),0) from " + table_.name());
    for (const int end : {0, 1})
        demand(values.checked(field, values.text(field, ends.at(0).value(end).toDouble() + change, false)),
               change > 0 ? "您输入的数值与表中本列最大值之和太大，请重新输入\n"
                          : "子集中本列最小值与您输入的值的差太小，请重新输入\n");
    return change;
}

QString BatchModify::rows(const Order& order, const QString& persons) const {
    const bool isAll = table_.isMain() || (order.current && order.history);
    return " where " + table_.key() + " in (" + persons + ")" +
           (isAll           ? ""
            : order.current ? " and left(Status,1)='1'"
                            : " and left(Status,1)<>'1'") +
           " and not " + common::awaitsApproval() +
           (condition.isEmpty() ? QString() : " and (" + condition + ")");
}

int BatchModify::count(const Order& order) const {
    return cn_.value("select count(*) from " + table_.name() + rows(order, persons_)).toInt();
}

int BatchModify::check(const Order& order) const {
    checked(order);
    return count(order);
}

void BatchModify::run(const Order& order) {
    const QVariant value = checked(order);
    const QString name = order.field.name, table = table_.name();
    const QString after = order.way == Constant
                              ? QString("?")
                              : QString("round(isnull(%1,0)+?,%2)")
                                    .arg(name)
                                    .arg(order.field.type == Field::Whole ? 0 : order.field.decimals);
    const QString totals = common::WageAmounts(cn_, table_).assignments({{name, after}});
    const QVariantList values(1 + totals.count('?'), value);
    ado::Transaction transaction(cn_, table_.category());
    {
        const ado::Turn::Part changing(0, follow ? 0.3 : 0.9);
        common::PersonKeys(cn_, persons_).inPortions([&](const common::PersonKeys& some) {
            cn_.Execute("update " + table + " set " + name + "=" + after + totals + rows(order, some.query()),
                        values);
        });
    }
    if (follow) {
        const ado::Turn::Part following(0.3, 0.9);
        follow();
    }
    ado::asPart(0.9, 1, [&] { transaction.commit(); });
}

}  // namespace lists
