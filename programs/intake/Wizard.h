#pragma once

#include <QLabel>
#include <QPushButton>
#include <QStackedWidget>

#include "intake/frmEnterBaseInfo.h"
#include "start/Commands.h"

namespace intake {

// The window with the pages, from the kind of staff to the saved result. Which ones there are depends on the
// kind.
class Wizard : public QWidget {
    Q_OBJECT
  public:
    explicit Wizard(Session& session);
    void load();

  protected:
    void closeEvent(QCloseEvent* event) override;
    bool eventFilter(QObject* watched, QEvent* event) override;

  private:
    Page* page() const { return static_cast<Page*>(pages_->currentWidget()); }
    std::vector<Page*> way() const;
    void open(Page* page);
    void showPerson();
    void next();
    void back();
    void beginAnew();
    bool mayLeave();
    bool keepEntries();

    Session& session_;
    start::Commands commands_;
    QLabel *step_, *who_;
    QStackedWidget* pages_;
    QPushButton *cmdPrevious_, *cmdNext_, *cmdCancel_;
    Page* kind_;
    frmEnterBaseInfo* record_;
    Page *resume_, *years_, *education_, *placements_, *posts_, *athlete_, *result_;
};

}  // namespace intake
