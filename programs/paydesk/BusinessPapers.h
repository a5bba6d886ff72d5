#pragma once

#include <QWidget>
#include <functional>

#include "business/CBusiness.h"
#include "forms/Form.h"
#include "start/Commands.h"

namespace paydesk {

class BusinessCards;
class BusinessForms;
class Session;

// All papers of a wage business, and the commands that bring them. Forms and cards are shown here, in place
// of the business's list; summaries and workbooks have windows of their own.
class BusinessPapers : public QWidget {
    Q_OBJECT
  public:
    struct Host {
        // Takes over what was typed last, since a paper shows that, too. False: a value was refused.
        std::function<bool()> finishEdit;
        std::function<common::PersonKey()> person;  // with whom a paper begins
    };
    BusinessPapers(Session& session, const business::CBusiness& business, start::Commands& commands,
                   const Host& host);

    void enable(bool isPossible);  // those that the business has
    bool mayLeave();

  signals:
    void opened();  // in place of the list
    void closed();  // back to it

  private:
    void addCommands();
    bool isMeant();
    common::PersonKey person() const;  // the host's, if he has papers
    void addToBar(const QWidget& view);
    void turnTo(QWidget& view);
    void showForms(forms::Kind kind);
    void showCards();
    void showRosters();
    void ShowBusinessSummary();

    Session& session_;
    const business::CBusiness& business_;
    start::Commands& commands_;
    const Host host_;
    BusinessForms* forms_;
    BusinessCards* cards_;
};

}  // namespace paydesk
