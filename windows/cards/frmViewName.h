#pragma once

#include <QDialog>
#include <memory>

#include "cards/CardSettings.h"
#include "cards/clsViewParameters.h"

namespace Ui {
class frmViewName;
}

namespace cards {

// Lists, makes, changes and deletes the views that a card can take, and chooses one of them. The chosen one
// is also the first one for all cards of the same function.
class frmViewName : public QDialog {
    Q_OBJECT

  public:
    frmViewName(clsViewParameters& view, const CardSettings& settings, QWidget* parent = nullptr);
    ~frmViewName() override;
    // Modal; answers whether the card has to show itself anew.
    bool choose();

  private:
    void list();
    void showChosen();
    void create();
    void remove();
    void clear();
    void apply();
    void edit(const std::function<void(clsViewParameters&)>& window);
    void useNone();  // the view of the card is gone
    void use(const QString& name);
    void tell(const QString& text);

    clsViewParameters& view_;
    const CardSettings& settings_;
    bool isChanged_ = false;
    std::unique_ptr<Ui::frmViewName> ui_;
};

}  // namespace cards
