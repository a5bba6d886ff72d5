#include "pickstaff/frmPgr.h"

#include <QApplication>
#include <QEventLoop>
#include <QLabel>
#include <QProgressBar>
#include <QVBoxLayout>

namespace pickstaff {

frmPgr::frmPgr(QWidget* owner) : window_(new QWidget(owner, Qt::SplashScreen)) {
    auto* bar = new QProgressBar;
    bar->setObjectName("pgrStatus");
    bar->setRange(0, 0);  // a query answers all at once: there is no measure of its progress
    auto* layout = new QVBoxLayout(window_);
    layout->addWidget(new QLabel("正在加载数据，请稍候......"));
    layout->addWidget(bar);
    window_->resize(530, 60);
    window_->show();
    QApplication::processEvents(QEventLoop::ExcludeUserInputEvents);
}

frmPgr::~frmPgr() {
    delete window_;
}

}  // namespace pickstaff
