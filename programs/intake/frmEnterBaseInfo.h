#pragma once

#include <QPushButton>

#include "cards/Keyform.h"
#include "intake/Page.h"

namespace intake {

// The main record, of somebody new or of a person who is chosen. Behind it the reform is computed.
class frmEnterBaseInfo : public Page {
    Q_OBJECT
  public:
    explicit frmEnterBaseInfo(Session& session);
    void load() override;
    bool next() override;
    bool commit() override { return card_->CommitEdit(); }

  private:
    void show(const common::PersonKey& person);
    void choose();
    bool reform();

    cards::Keyform* card_;
    QPushButton* choose_;
};

}  // namespace intake
