#pragma once

#include <QWidget>

#include "cards/CardSettings.h"
#include "cards/clsViewParameters.h"

// The settings windows of a card's view. Each returns when the user has closed it, and answers whether the
// card has to show itself anew. What they save is in the view then.
namespace cards {

bool editFont(QWidget* parent, clsViewParameters& view);
bool editColours(QWidget* parent, clsViewParameters& view);
bool editDisplay(QWidget* parent, clsViewParameters& view);
bool editRowsAndColumns(QWidget* parent, clsViewParameters& view);
bool editOperation(QWidget* parent, clsViewParameters& view);
bool editValidity(QWidget* parent, clsViewParameters& view);
bool editAlignment(QWidget* parent, clsViewParameters& view, bool toRight);
bool editFields(QWidget* parent, clsViewParameters& view, const CardSettings& settings);

QString defaultView(const QString& functionCode);

}  // namespace cards
