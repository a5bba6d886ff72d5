#pragma once

#include <QDialog>

#include "cards/Keyform.h"
#include "common/Categories.h"
#include "common/PersonKeys.h"

namespace cards {

// A card on which the user types one row of a sub-set; each of those chosen gets it.
//
// The settings name connection, rights, user, category and function. Both calls tell how many persons or
// units of a key query it is for, and answer whether rows were added.
class frmbddViewWindow : public QDialog {
    Q_OBJECT
  public:
    // Asks for the sub-set first; that of the settings is proposed.
    static bool chooseSet(const CardSettings& settings, const std::vector<common::NamedSet>& sets,
                          const QString& query, QWidget* parent);
    static bool addForAll(const CardSettings& settings, const common::NamedSet& set, const QString& query,
                          QWidget* parent);

    void reject() override;

  private:
    frmbddViewWindow(const CardSettings& settings, const common::NamedSet& set,
                     const common::PersonKeys& whom, QWidget* parent);

    Keyform* hnd_main_;
    bool isAdded_ = false;
};

}  // namespace cards
