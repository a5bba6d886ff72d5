#pragma once

#include <QString>
#include <exception>

#include "tsql/Types.h"

namespace ado {

using tsql::ErrorNumber;

// What a connection refuses. Numbers: tsql::ErrorNumber.
class Error : public std::exception {
  public:
    enum For { Users, Makers };  // in words for the message box, or what is wrong with a statement
    Error(long number, const QString& text, For whom = Users)
        : number_(number), text_(text), bytes_(text.toUtf8()), for_(whom) {}
    bool isForMakers() const { return for_ == Makers; }
    long number() const { return number_; }
    const QString& text() const { return text_; }
    const char* what() const noexcept override { return bytes_.constData(); }

  private:
    long number_;
    QString text_;
    QByteArray bytes_;
    For for_;
};

// By the user, at a moment when all can still be taken back.
inline Error stopped() {
    return {tsql::Stopped, "已停止，数据没有改变。"};
}

}  // namespace ado
