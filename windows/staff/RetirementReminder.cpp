#include "staff/RetirementReminder.h"

#include <QApplication>
#include <QTimer>

#include "staff/MainForm.h"

namespace staff {

namespace {

constexpr int afterStart = 3000, managerWithoutReminder = 2;

}  // namespace

RetirementReminder::RetirementReminder(MainForm& main) : QObject(&main), main_(main) {
    connect(&main, &MainForm::loaded, this,
            [this] { QTimer::singleShot(afterStart, this, &RetirementReminder::remind); });
}

// It doesn't push in front of a question, another program or what is being typed.
bool RetirementReminder::mayAppear() const {
    const QWidget* box = QApplication::focusWidget();
    return QApplication::activeWindow() == &main_ && !QApplication::activePopupWidget() &&
           !(box && (box->inherits("QLineEdit") || box->inherits("QPlainTextEdit")));
}

void RetirementReminder::remind() {
    Session& session = main_.session();
    if (session.ManagerLevel == managerWithoutReminder || !session.SysCommon.allows("FUNC_LTAlert")) return;
    reminder_ = std::make_unique<retirewatch::Retirewatch>(&main_);
    reminder_->setViewer(session.viewer());
    if (!session.UserUnitCode.isEmpty())
        reminder_->UnitCondition =
            "(B0110 LIKE " + common::quoted(common::escapedLike(session.UserUnitCode) + "%") + ")";
    reminder_->mayAppear = [this] { return mayAppear(); };
    reminder_->ShowReminder();
}

}  // namespace staff
