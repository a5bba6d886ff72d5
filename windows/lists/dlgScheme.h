#pragma once

#include <QDialog>
#include <memory>

#include "lists/Schemes.h"

namespace Ui {
class dlgScheme;
}

namespace lists {

// One scheme: the fields to choose from on the left, the chosen ones on the right.
class dlgScheme : public QDialog {
    Q_OBJECT
  public:
    dlgScheme(ado::Connection& cn, Schemes& schemes, const common::Rights& rights, const QString& shownSet,
              const Scheme& scheme, QWidget* parent);
    ~dlgScheme() override;
    int saved() const { return scheme_.id; }  // its number, after the dialog was accepted

  protected:
    void accept() override;

  private:
    void listFields(ado::Connection& cn, const common::Rights& rights, const QString& first);
    void add();
    void remove();
    void setDescending(bool isDescending);
    void show(int row);
    void follow(int row);

    Schemes& schemes_;
    Scheme scheme_;
    std::unique_ptr<Ui::dlgScheme> ui_;
};

}  // namespace lists
