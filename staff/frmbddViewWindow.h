#pragma once

#include <QDialog>

#include "cards/Keyform.h"
#include "common/PersonKeys.h"
#include "staff/Session.h"

namespace staff {

// A card on which the user types one row of a sub-set; each of those chosen gets it.
class frmbddViewWindow : public QDialog {
    Q_OBJECT
  public:
    // Lets the user choose a sub-set first. Answers as below.
    static bool chooseSet(Session& session, const QString& first, const QString& query, QWidget* parent);
    // Tells how many persons or units of a key query it is for and shows the card. Answers whether rows were
    // added.
    static bool addForAll(Session& session, const Session::Set& set, const QString& query, QWidget* parent);

    void reject() override;

  private:
    frmbddViewWindow(Session& session, const Session::Set& set, const common::PersonKeys& whom,
                     QWidget* parent);

    cards::Keyform* hnd_main_;
    bool isAdded_ = false;
};

}  // namespace staff
