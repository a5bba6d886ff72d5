#pragma once

#include <QDialog>
#include <functional>
#include <memory>

#include "pickstaff/DisplaySchemes.h"

class QListWidget;

namespace Ui {
class frmScheme;
}

namespace pickstaff {

// Maintains the display schemes. Every step is written at once.
class frmScheme : public QDialog {
    Q_OBJECT
  public:
    frmScheme(ado::Connection& cn, const QString& category, const common::Rights& rights, QWidget* parent);
    ~frmScheme() override;

  private:
    DisplaySchemes::Kind kind() const;
    const DisplayScheme* current() const;
    void LoadSchemes();
    void select(const QString& name);
    void showScheme();
    void showFields();
    // Sorts the fields into the two lists. Shown fields begin with the fixed ones.
    void LoadSchemeFields(const std::function<bool(const QString&)>& isChosen, DisplaySchemes::Kind kind);
    void SaveScheme();
    void add();
    void remove();
    void move(QListWidget* from, QListWidget* to);
    void moveAll(bool chosen);
    void nameChanged(const QString& name);
    void attempt(const std::function<void()>& step);

    DisplaySchemes schemes_;
    QVector<DisplayScheme> all_;
    std::unique_ptr<Ui::frmScheme> ui_;
};

}  // namespace pickstaff
