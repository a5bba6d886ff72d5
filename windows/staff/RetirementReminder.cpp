/*
 * Counts, after a pause, the persons who retire soon and shows the number on a button in the
 * status bar. A change of category or a refresh starts the timer, remind makes a new Retirewatch,
 * and its found signal fills the button, which opens that same window.
 */
#include "staff/RetirementReminder.h"

#include <QStatusBar>

#include "staff/MainForm.h"
#include "start/Icons.h"

namespace staff {

namespace {

constexpr int afterStart = 3000, managerWithoutReminder = 2;

}  // namespace

RetirementReminder::RetirementReminder(MainForm& main) : QObject(&main), main_(main), note_(new QToolButton) {
    note_->setObjectName("retirement");
    note_->setIcon(start::icon("reminder"));
    note_->setToolButtonStyle(Qt::ToolButtonTextBesideIcon);
    note_->setAutoRaise(true);
    note_->hide();
    main.statusBar()->addPermanentWidget(note_);
    soon_.setSingleShot(true);
    soon_.setInterval(afterStart);
    connect(&soon_, &QTimer::timeout, this, &RetirementReminder::remind);
    // Starting a running timer begins its 3000 ms again, so quick changes in a row lead to one
    // search.
    for (const auto change : {&MainForm::categoryChanged, &MainForm::refreshed})
        connect(&main, change, &soon_, qOverload<>(&QTimer::start));
    connect(note_, &QToolButton::clicked, this, [this] {
        reminder_->show();
        reminder_->activateWindow();
    });
}

void RetirementReminder::remind() {
    if (reminder_ && reminder_->isVisible()) return soon_.start();  // it's being read
    note_->hide();
    Session& session = main_.session();
    if (session.ManagerLevel == managerWithoutReminder || !session.SysCommon.allows("FUNC_LTAlert")) return;
    // This destroys the earlier window. The button was hidden above and comes back only through
    // found, so a click always meets a reminder_.
    reminder_ = std::make_unique<retirewatch::Retirewatch>(&main_);
    reminder_->setViewer(session.viewer());
    // A prefix match: code 01 also takes in 0102.
    if (!session.UserUnitCode.isEmpty())
        reminder_->UnitCondition =
            "(B0110 LIKE " + common::quoted(common::escapedLike(session.UserUnitCode) + "%") + ")";
    connect(reminder_.get(), &retirewatch::Retirewatch::found, this,
            [this](int persons, const QString& summary) {
                note_->setText(QString("退休提醒(&R)：%1人").arg(persons));
                note_->setToolTip(summary);
                note_->setVisible(persons > 0);
            });
    reminder_->ShowReminder();
}

}  // namespace staff
