#pragma once

#include <QWidget>

#include "dept/Organisation.h"

namespace dept {

// Carries out a change that the user asked for. Conditions that can't follow it are shown first. False:
// nothing has changed; a refusal was told.
bool change(QWidget* window, Organisation organisation, const std::function<void(Organisation&)>& step);

}  // namespace dept
