#include "start/EmptyHint.h"

#include <QEvent>

namespace start {

EmptyHint::EmptyHint(QAbstractItemView* list, const QString& text)
    : QLabel(text, list->viewport()), list_(list) {
    setObjectName("hint");
    setAlignment(Qt::AlignCenter);
    setWordWrap(true);
    setMargin(24);
    setForegroundRole(QPalette::Text);
    setAttribute(Qt::WA_TransparentForMouseEvents);
    list->viewport()->installEventFilter(this);
    const QAbstractItemModel* model = list->model();
    connect(model, &QAbstractItemModel::modelReset, this, &EmptyHint::follow);
    connect(model, &QAbstractItemModel::rowsInserted, this, &EmptyHint::follow);
    connect(model, &QAbstractItemModel::rowsRemoved, this, &EmptyHint::follow);
    follow();
}

void EmptyHint::follow() {
    resize(list_->viewport()->size());
    setVisible(list_->model()->rowCount() == 0);
}

bool EmptyHint::eventFilter(QObject*, QEvent* event) {
    if (event->type() == QEvent::Resize) follow();
    return false;
}

}  // namespace start
