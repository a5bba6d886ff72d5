#pragma once

#include <QDialog>
#include <memory>

#include "grid/Rowpad.h"
#include "lists/Schemes.h"

namespace Ui {
class dlgSchemes;
}

namespace lists {

// Lets the user choose a scheme for a list, or none, and shows the list so. "current" is the one applied
// last, 0 for none; it follows the choice.
void arrange(grid::Rowpad& list, Schemes::Kind kind, int& current);

// Sorts the list by a stored scheme from its next load on. Answers its number, 0 when it's gone.
int sort(grid::Rowpad& list, int scheme);

// The schemes of a category: chosen, made, changed and deleted. Fields of the set that the list shows are
// offered first.
class dlgSchemes : public QDialog {
    Q_OBJECT
  public:
    dlgSchemes(ado::Connection& cn, Schemes::Kind kind, const common::SetTable& shown,
               const common::Rights& rights, int current, QWidget* parent);
    ~dlgSchemes() override;
    Scheme chosen() const;  // id 0: the list as it is without one

  private:
    void list(int selected);
    void showState();
    void edit(const Scheme& scheme);
    void remove();

    ado::Connection& cn_;
    Schemes store_;
    common::Rights rights_;
    int current_;
    QString set_;
    QVector<Scheme> shown_;  // behind the first entry
    std::unique_ptr<Ui::dlgSchemes> ui_;
};

}  // namespace lists
