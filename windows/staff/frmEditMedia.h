#pragma once

#include <QDialog>
#include <memory>

#include "staff/Media.h"

namespace Ui {
class frmEditMedia;
}

namespace staff {

// The files that are kept with a person or unit: the photo and up to four others.
class frmEditMedia : public QDialog {
    Q_OBJECT
  public:
    struct Rights {
        bool isEditable = false;
        bool withPhoto = false;  // among those that can be changed
    };
    frmEditMedia(common::MediaStore media, Rights rights, QWidget* parent);
    ~frmEditMedia() override;
    bool isChanged() const { return isChanged_; }  // what shows the photo has to read it again

  private:
    void FillMediaList();
    int slot() const;  // of the chosen one, 0 = none
    common::MediaStore::File file() const;
    void import();
    void remove();
    void updateButtons();

    common::MediaStore media_;
    Rights rights_;
    bool isChanged_ = false;
    std::unique_ptr<Ui::frmEditMedia> ui_;
};

}  // namespace staff
