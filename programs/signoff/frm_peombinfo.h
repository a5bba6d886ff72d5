/*
 * Declares the window that shows persons of a session to look at. The session is held by reference
 * and has to outlive the window; the widgets belong to ui_, and personTakenOut() tells listeners
 * about a removal.
 */
#pragma once

#include <QComboBox>
#include <QMainWindow>
#include <memory>

#include "signoff/Session.h"
#include "start/Commands.h"

namespace Ui {
class frm_peombinfo;
}

namespace signoff {

// The persons of the open business on cards by template, to look at.
class frm_peombinfo : public QMainWindow {
    Q_OBJECT
  public:
    frm_peombinfo(Session& session, QWidget* parent);
    // Defined elsewhere because the Ui class is only declared here, and unique_ptr needs the
    // complete type to delete it.
    ~frm_peombinfo() override;
    void load();
    void choose(const common::PersonKey& person);

  signals:
    void personTakenOut();

  protected:
    void closeEvent(QCloseEvent* event) override;

  private:
    void addCommands();
    void RefreshForm();
    void Refreshmb();
    void SetButtonsEnabled(bool on);
    void output();
    void takeOut();

    Session& session_;
    std::unique_ptr<Ui::frm_peombinfo> ui_;
    start::Commands commands_;
    QComboBox* templates_;
};

}  // namespace signoff
