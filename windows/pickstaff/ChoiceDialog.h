#pragma once

#include <QDialog>
#include <QGroupBox>
#include <memory>

#include "pickstaff/PersonList.h"

namespace Ui {
class ChoiceDialog;
}

namespace pickstaff {

// What the three ways of choosing share: the list of chosen persons with its number, the limit, and writing
// the choice. Only OK after a change writes; Cancel and the close box change nothing.
class ChoiceDialog : public QDialog {
    Q_OBJECT
  public:
    ChoiceDialog(Selection& selection, const QString& name, const QString& title, QWidget* parent);
    ~ChoiceDialog() override;

    // Reads the lists; false when that failed, which it has shown.
    bool load(const common::PersonKey& current);
    bool ChangeFlag() const { return ChangeFlag_; }  // the selection was written
    common::PersonKey current() const { return chosen()->current(); }

  protected:
    virtual void readLists() = 0;
    virtual void listsChanged();
    virtual Selection::Write how() const { return Selection::Replace; }
    void accept() override;

    PersonList* chosen() const;
    // Connects a control to a step of choosing. A failure is shown and the lists stay.
    template <typename Signal, typename Sender>
    void onChange(Sender* sender, Signal signal, std::function<void()> step) {
        connect(sender, signal, this, [this, step] { touched_ |= attempt(step); });
    }
    bool attempt(const std::function<void()>& step);
    // Asks for persons while the windows live.
    Listed read(const std::function<Persons()>& query);

    Selection& selection_;
    std::unique_ptr<Ui::ChoiceDialog> ui_;
    bool touched_ = false;  // the lists differ from the selection

  private:
    bool write();
    bool ChangeFlag_ = false;
};

// "已选择人员(3)：", without a number when there is nobody.
QString countedCaption(const QString& text, int count);

}  // namespace pickstaff
