#pragma once

#include <QString>
#include <QVector>

#include "ado/Connection.h"

namespace cards {

struct CardTemplate {
    int id;
    QString name;
};

// Those that a user is offered for a category, in their order. The function is that of the host:
// "FUNC_WORK", "FUNC_UNITCARD", "FUNC_SALY".
QVector<CardTemplate> cardTemplates(ado::Connection& cn, const QString& category, const QString& function,
                                    const QString& user);

}  // namespace cards
