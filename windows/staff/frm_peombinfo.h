#pragma once

#include <QComboBox>
#include <memory>

#include "staff/ChildWindow.h"
#include "start/Commands.h"

namespace Ui {
class frm_peombinfo;
}

namespace staff {

// Persons or units on a card that is laid out by a stored template.
class frm_peombinfo : public ChildWindow {
    Q_OBJECT
  public:
    explicit frm_peombinfo(MainForm& main);
    ~frm_peombinfo() override;

    void open(const common::PersonKey& key);  // on the template of the last time

    QString treelocal() const override;
    bool commit() override;
    void dropEmpty() override;
    void ShowQuery() override;
    void RefreshView(Refresh what = List) override;
    void forgetEdits() override;
    void showCategory() override;
    void follow(const ViewOptions& options) override;
    common::PersonKey current() const override;

  protected:
    void closeEvent(QCloseEvent* event) override;

  private:
    void addCommands();
    void addAnswers();
    void updateCommands();
    void apply();
    void RefreshForm();  // the list of templates
    void Refreshmb();
    int usualTemplate() const;
    QString lastKey() const;  // the chosen one
    void lock();
    void design();
    void output();
    bool hasTemplate() const;
    bool agrees(const QString& question);

    std::unique_ptr<Ui::frm_peombinfo> ui_;
    start::Commands commands_;
    QComboBox* cboCardpad_;
    int undoCount_ = 0;
};

}  // namespace staff
