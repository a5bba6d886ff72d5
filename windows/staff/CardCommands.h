#pragma once

#include <QObject>
#include <QPointer>

#include "common/Names.h"

namespace staff {

class MainForm;
class frmViewWindow;
class frm_photo;

// One person or unit at a time: the cards, the photo and the other files that are kept with somebody.
class CardCommands : public QObject {
  public:
    explicit CardCommands(MainForm& main);

  private:
    common::PersonKey person() const;
    void showView();
    void addInView();
    frmViewWindow& newView();
    void showTemplate();
    void addForAll();
    void showPhoto(bool isEditable);
    void followPhoto(bool isChanged = false);
    void showMedia(bool isEditable);
    void update();

    MainForm& main_;
    QPointer<frm_photo> photo_;
    common::PersonKey shown_;  // whose photo it is
};

}  // namespace staff
