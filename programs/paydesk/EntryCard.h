#pragma once

#include <QComboBox>
#include <QLabel>
#include <QWidget>

#include "business/CBusiness.h"
#include "cards/Cardpad.h"

namespace paydesk {

class Session;

// One person of a wage business on a card, in place of the list: what is typed goes into the rows of the
// business, and only there.
class EntryCard : public QWidget {
    Q_OBJECT
  public:
    EntryCard(Session& session, const business::CBusiness& business);

    bool hasTemplates() const { return templates_->count() > 0; }
    void show(const common::PersonKey& person, bool isEditable);
    cards::Cardpad& card() { return *card_; }

  signals:
    void edited();

  private:
    common::Viewer viewer() const;
    void load();

    Session& session_;
    const business::CBusiness& business_;
    QComboBox* templates_;
    QLabel* hint_;  // while nobody is shown
    cards::Cardpad* card_;
    common::PersonKey person_;
    bool isEditable_ = false;
};

}  // namespace paydesk
