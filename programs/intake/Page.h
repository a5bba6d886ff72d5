#pragma once

#include <QWidget>

#include "intake/Session.h"

namespace intake {

// A page of the wizard. What goes wrong in a step is thrown, and the page stays.
class Page : public QWidget {
    Q_OBJECT
  public:
    explicit Page(Session& session) : session_(session) {}
    virtual void load() {}                    // the page comes, from either side
    virtual bool next() { return commit(); }  // False: stays; it has said why
    virtual bool back() { return commit(); }
    virtual bool commit() { return true; }  // what is being typed is stored

  signals:
    void personChanged();  // another one is worked on

  protected:
    bool mayRecompute();  // asks when the result was corrected by hand
    newcomers::Intake& person() const { return session_.person(); }
    Session& session_;
};

}  // namespace intake
