#pragma once

#include <QPushButton>

namespace lists {

// Shows a colour beside its caption, and asks for another when it's pressed. Colours as in grid::RowpadLook.
class ColourButton : public QPushButton {
    Q_OBJECT
  public:
    explicit ColourButton(QWidget* parent = nullptr);
    int colour() const { return colour_; }
    void setColour(int colour);

  private:
    void pick();
    int colour_ = 0;
};

}  // namespace lists
