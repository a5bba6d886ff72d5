#pragma once

#include <optional>

#include "cards/clsViewParameters.h"
#include "common/FieldModel.h"
#include "desktop/Messages.h"

namespace cards {

// Why something can't be done, as the card tells it.
struct Refusal {
    QString text, title;
    desktop::Icon icon = desktop::Icon::Information;
    int entry = -1;  // the one whose box gets the focus
};

// May this sign be typed into the field?
bool ValidForType(const QString& sign, const common::Field& field);
// Is it changed in other windows alone? Cards only show it.
bool isOnlyShown(const common::Field& field);
// Length and range of a typed text, by the field and by the view in use.
std::optional<Refusal> CheckFieldBox(const QString& text, const common::Field& field,
                                     const clsViewParameters& view);
// The same for what common::check has against the value.
Refusal refusedValue(const common::FieldValues& texts, const common::Field& field, const QString& typed,
                     const QString& reason);

// How a card shows a value: ".50", no zero in whole numbers, dates in the given form ("yyyy年mm月").
QString cardText(const common::FieldValues& texts, const common::Field& field, const QVariant& value,
                 const QString& dateFormat);

}  // namespace cards
