#pragma once

#include <QLabel>
#include <QPushButton>
#include <functional>

#include "cards/Keyform.h"
#include "intake/Page.h"

namespace intake {

// The main record, of somebody new or of a person who is chosen. Behind it the reform is computed.
class frmEnterBaseInfo : public Page {
    Q_OBJECT
  public:
    // mayLeave: asks what becomes of the entries for the present person.
    frmEnterBaseInfo(Session& session, std::function<bool()> mayLeave);
    void load() override;
    bool next() override;
    bool back() override;
    bool commit() override;
    // Before it is stored: asks whose card it is, and about what can hardly be right.
    bool isChecked() { return isHimself() && isRight(); }

  private:
    void show(const common::PersonKey& person);
    void choose();
    void takeNewPerson();
    bool isHimself();
    bool isRight();
    bool reform();

    const std::function<bool()> mayLeave_;
    cards::Keyform* card_;
    QPushButton* choose_;
    QLabel* hint_;
    QString renamed_;       // who is the same as before, says the officer
    QStringList accepted_;  // doubts that he has looked at
};

}  // namespace intake
