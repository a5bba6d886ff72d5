#pragma once

#include <QDialog>
#include <QPushButton>
#include <optional>

#include "staff/Media.h"
#include "staff/PhotoBox.h"

namespace staff {

// The photo of the person or unit that is current in the list. The window stays open beside it and follows.
class frm_photo : public QDialog {
    Q_OBJECT
  public:
    explicit frm_photo(QWidget* parent);

    void setEditable(bool isEditable);  // photos can be taken in and deleted
    // Nothing: nobody is current. A photo that can't be read leaves the window empty.
    void ShowPhoto(const std::optional<common::MediaStore>& media);

  signals:
    void changed();  // the photo was replaced or deleted

  protected:
    void keyPressEvent(QKeyEvent* event) override;

  private:
    void take();
    void remove();
    void save();
    void attempt(void (frm_photo::*step)());

    std::optional<common::MediaStore> media_;
    common::MediaStore::File file_;
    bool isEditable_ = false;
    PhotoBox* Image1_;
    QPushButton *Command1_, *cmdDel_, *cmdSave_;
};

}  // namespace staff
