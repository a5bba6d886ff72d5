#pragma once

#include <QDialog>
#include <memory>
#include <optional>

#include "grid/Rowpad.h"

namespace Ui {
class DAfrmEditOption;
}

namespace lists {

// How a list looks: font, colours, bands of rows, and where Enter goes. Kept for the user in the list's
// layout file. A program adds pages with its own switches and reads them when they're applied.
class DAfrmEditOption : public QDialog {
    Q_OBJECT
  public:
    struct Differences {
        bool hasBands = true;                           // else the list has none, and its file names none
        std::optional<grid::RowpadLook> defaults = {};  // offered by a button of their own
    };
    DAfrmEditOption(grid::Rowpad& list, const Differences& differences, QWidget* parent = nullptr);
    ~DAfrmEditOption() override;
    void addPage(QWidget* page, const QString& title);

  signals:
    void defaultsShown();
    void applied();

  private:
    void show(const grid::RowpadLook& look);
    grid::RowpadLook look() const;
    void showSample();
    bool apply();

    grid::Rowpad& list_;
    int LockedColor_ = 0;  // nobody chooses it, but the defaults have one
    Differences differences_;
    std::unique_ptr<Ui::DAfrmEditOption> ui_;
};

}  // namespace lists
