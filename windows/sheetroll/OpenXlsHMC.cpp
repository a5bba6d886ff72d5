/*
 * Ties each button of a dialog to the personnel categories that it serves and to a lambda that
 * opens its roster or summary. The category is upper-cased in the dialog's own copy of the
 * settings, which the lambdas read through this when a button is clicked.
 */
#include "sheetroll/OpenXlsHMC.h"

#include <QPushButton>

#include "sheetroll/OpenRoster.h"
#include "ui_OpenXlsHMC.h"

namespace sheetroll {

OpenXlsHMC::OpenXlsHMC(const Settings& settings, QWidget* parent)
    : QDialog(parent), ui_(std::make_unique<Ui::OpenXlsHMC>()), settings_(settings) {
    ui_->setupUi(this);
    const QString category = settings_.TypeID = settings.TypeID.toUpper();
    // A category other than these three enables all the buttons.
    const bool any = category != "A001" && category != "A002" && category != "A021";
    const auto offer = [&](QPushButton* button, const QStringList& categories, auto open) {
        button->setEnabled(any || categories.contains(category));
        connect(button, &QPushButton::clicked, this, open);
    };
    // The inner lambda runs long after this call has returned, so it takes type by value.
    const auto roster = [this](RosterType type) { return [=, this] { OpenRoster(settings_, type, this); }; };
    const auto summary = [this](SummaryType type) {
        return [=, this] { OpenSummary(settings_, type, this); };
    };
    offer(ui_->cmdJGGWYHmc, {"A001"}, roster(CivilServantRoster));
    offer(ui_->cmdJGGWYGDJJHmc, {"A001"}, roster(PromotionRoster));
    offer(ui_->cmdJggrHmc, {"A021"}, roster(WorkerRoster));
    offer(ui_->cmdSydwHmc, {"A002"}, roster(InstitutionRoster));
    offer(ui_->JGHZ, {"A001", "A021"}, summary(OrganSummary));
    offer(ui_->SYHZ, {"A002"}, summary(InstitutionSummary));
}

OpenXlsHMC::~OpenXlsHMC() = default;

}  // namespace sheetroll
