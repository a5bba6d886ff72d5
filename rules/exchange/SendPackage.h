#pragma once

#include <functional>

#include "exchange/Package.h"

namespace exchange {

// Hands a packed package over, and answers whether it was delivered. Comes last, when nothing else can fail.
using Deliver = std::function<bool(const QByteArray& packed)>;

// Packs the business data of persons, with their buffered and computed rows, and delivers them to the other
// office.
class SendPackage {
  public:
    // The persons of a key query. A report takes their records along, for an office that doesn't have them
    // yet; an answer has the id of the report. Throws when a person has no order in the buffers.
    SendPackage(ado::Connection& cn, const QString& category, const QString& persons,
                const QString& answered = {});
    const Letter& letter() const { return letter_; }
    const QByteArray& Packed() const { return packed_; }
    void Send(const Deliver& deliver) { delivered_ = deliver(packed_); }
    bool Delivered() const { return delivered_; }  // ask before anything is marked or deleted

  private:
    Letter letter_;
    QByteArray packed_;
    bool delivered_ = false;
};

}  // namespace exchange
