#pragma once

#include <QStringList>

#include "ado/Connection.h"

namespace common {

// Orders of wage businesses that wait in the buffers of a category, as a question names them before they go:
// "1、正常晋升工资（2026年1月）：12 人", the earliest first. Condition: on their rows.
QStringList savedOrders(ado::Connection& cn, const QString& category, const QString& condition);
// How a question ends that deletes whole persons; empty where none of them has such an order.
QString ordersOfDeleted(ado::Connection& cn, const QString& category, const QString& condition);

}  // namespace common
