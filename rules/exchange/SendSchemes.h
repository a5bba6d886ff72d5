#pragma once

#include "exchange/RecordSender.h"

namespace exchange {

// A choice that is kept under a name, for all who send records of the category.
struct SendScheme {
    QString name, description;
    bool isPublic = false;  // 公有方案
    SendChoice choice;
    QStringList sets;  // chosen ones; of one without fields everything goes
};

class SendSchemes {
  public:
    SendSchemes(ado::Connection& cn, const QString& category, const QString& user)
        : cn_(cn), category_(category), user_(user) {}

    QVector<SendScheme> list() const;
    std::optional<SendScheme> find(const QString& name) const;
    void save(const SendScheme& scheme);  // in place of the one of that name
    void remove(const QString& name);

  private:
    ado::Connection& cn_;
    QString category_, user_;
};

// Persons that were chosen one by one are kept with the units where they stood.
QString handPicked(const common::SetTable& main, const QVector<common::PersonKey>& persons);
bool isHandPicked(const QString& query);
// Where they are now; nothing for any other query.
struct Picked {
    QString query;
    int gone = 0;  // how many have left the category
};
std::optional<Picked> pickedNow(ado::Connection& cn, const common::SetTable& main, const QString& query);

}  // namespace exchange
