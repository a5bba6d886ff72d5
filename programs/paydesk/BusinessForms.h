#pragma once

#include "business/CBusiness.h"
#include "papers/FormDesk.h"

namespace paydesk {

class Session;

// The papers of a wage business: approval forms, rosters and statistics of its persons, with the amounts as
// they stand now.
class BusinessForms : public papers::FormDesk {
    Q_OBJECT
  public:
    BusinessForms(Session& session, const business::CBusiness& business);

    bool has(forms::Kind kind) const { return !papers(kind).empty(); }
    void open(forms::Kind kind, const common::PersonKey& person);

  signals:
    void closed();  // back to the list

  private:
    std::vector<papers::Paper> papers(forms::Kind kind) const;

    Session& session_;
    const business::CBusiness& business_;
};

}  // namespace paydesk
