#pragma once

#include <QVector>

#include "ado/Connection.h"
#include "forms/Form.h"

namespace exchange {

inline constexpr auto formFiles = "报表包 (*.bdb)";

// Writes forms into a file that only offices with the same password can read. Who may use them here stays.
void sendForms(ado::Connection& cn, const QVector<int>& codes, const QString& file, const QString& password);

// The file can't be read with this password, or is none of forms.
struct NoForms : std::runtime_error {
    using std::runtime_error::runtime_error;
};

// Forms from another office: registration forms and rosters for which this one has everything they need.
class ReceivedForms {
  public:
    ReceivedForms(ado::Connection& cn, const QString& file, const QString& password);
    const std::vector<forms::Form>& forms() const { return forms_; }
    QString ownName(int code) const;  // of the form that has the number here; empty: it's free
    void leaveOut(int code);
    // All of them or none. New ones are for SA and the user; others stay with whom they have.
    void store(const QString& user);

  private:
    ado::Connection& cn_;
    std::vector<forms::Form> forms_;
};

}  // namespace exchange
