#pragma once

#include <optional>

#include "common/FieldModel.h"
#include "grid/CodePicker.h"

namespace queries {

// A box for a code in a window: a click opens the list, Enter and the mouse take a code from it, Escape
// closes it. Where a query asks for the code, upper ones are offered too.
class CodeBox : public grid::CodePicker {
  public:
    CodeBox(const common::CodeBook& codes, const QString& codeClass, QWidget* parent = nullptr);
    void take();  // shows the chosen code by its description

  protected:
    void keyPressEvent(QKeyEvent* event) override;
    void mouseReleaseEvent(QMouseEvent* event) override;
    void focusOutEvent(QFocusEvent* event) override;

  private:
    const common::CodeBook& codes_;
    QString class_;
};

// Asks for a code in a window of its own (frmJDCXVal). Nothing: the user chose none.
std::optional<QString> pickCode(const common::CodeBook& codes, const QString& codeClass, QWidget* parent);

// For a value of the field; a list or a range is typed.
QLineEdit* valueBox(const common::CodeBook& codes, const common::Field& field, bool isList = false);
QString valueOf(const QLineEdit& box);  // of a picked code the code

}  // namespace queries
