#pragma once

#include "business/BusinessSettings.h"
#include "common/PersonKeys.h"

namespace newcomers {

// The sets of one person, copied from the standard database into the calculation database, where nobody else
// stands then, and the way back.
class PersonCopy {
  public:
    PersonCopy(ado::Connection& calculation, ado::Connection& standard, const QString& category);

    void fetch(const common::PersonKey& person);  // an empty one: nobody
    void isNew(const common::PersonKey& person);  // he was entered here
    const common::PersonKey& person() const { return person_; }
    bool isEmpty() const { return person_.person.isEmpty(); }

    // Throws when somebody else changed his records there since they were copied.
    void requireUnchanged() const;
    bool hasChanges() const { return rows(cn_) != copied_; }  // here, since they were copied or stored
    // The rows of a set that meet the condition take the place of those there that meet it.
    void store(const QString& set, const QString& condition);
    void storeBuffers();
    void noteStored();  // what stands on both sides now is known

  private:
    QStringList rows(ado::Connection& cn) const;  // all of his, buffers included
    QString there(const QString& table) const;
    void storeMain();

    ado::Connection& cn_;
    ado::Connection& standard_;
    const QString category_;
    common::PersonKey person_;
    QStringList stored_, copied_;  // there and here
};

}  // namespace newcomers
