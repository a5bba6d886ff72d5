#pragma once

#include "signoff/Session.h"

class QWidget;

namespace signoff {

bool hasRoster(const QString& category);

// The persons of the open business on paper.
void showRoster(Session& session, QWidget* window);           // 花名册
void showSummary(Session& session, QWidget* window);          // 汇总表
void showBusinessRosters(Session& session, QWidget* window);  // 业务花名册

}  // namespace signoff
