#pragma once

#include <QComboBox>
#include <QWidget>

#include "business/CBusiness.h"
#include "cards/Cardpad.h"
#include "start/Commands.h"

namespace paydesk {

class Session;

// The templates that a business item names.
void fillTemplates(QComboBox& list, ado::Connection& cn, const business::BusinessSettings& item);

// The persons of a wage business on cards by template, to look at and to print.
class BusinessCards : public QWidget {
    Q_OBJECT
  public:
    BusinessCards(Session& session, const business::CBusiness& business);

    bool hasTemplates() const { return cboBCardpad_->count() > 0; }
    void open(const common::PersonKey& person);

  signals:
    void closed();  // back to the list

  private:
    void showCard(const common::PersonKey& person);
    void batchPrint();
    bool print(const std::vector<common::PersonKey>& keys);

    Session& session_;
    const business::CBusiness& business_;
    start::Commands commands_;
    QComboBox* cboBCardpad_;
    cards::Cardpad* Cardpad1_;
};

}  // namespace paydesk
