/*
 * Lays a label over the viewport of a scroll area for as long as a predicate calls that area
 * empty. Signals of the model and resizes of the viewport both end in follow(), which fits the
 * label and asks the predicate again.
 */
#include "start/EmptyHint.h"

#include <QEvent>

namespace start {

EmptyHint::EmptyHint(QAbstractItemView* list, const QString& text)
    : EmptyHint(list, text,
                [list] { return list->model()->rowCount() == 0 && !list->model()->canFetchMore({}); }) {
    // The signals are tied to the model that the list has now, so it must be set before the hint
    // is made.
    const QAbstractItemModel* model = list->model();
    connect(model, &QAbstractItemModel::modelReset, this, &EmptyHint::follow);
    connect(model, &QAbstractItemModel::rowsInserted, this, &EmptyHint::follow);
    connect(model, &QAbstractItemModel::rowsRemoved, this, &EmptyHint::follow);
}

EmptyHint::EmptyHint(QAbstractScrollArea* area, const QString& text, std::function<bool()> isEmpty)
    : QLabel(text, area->viewport()), area_(area), isEmpty_(std::move(isEmpty)) {
    setObjectName("hint");
    setAlignment(Qt::AlignCenter);
    setWordWrap(true);
    setMargin(24);
    setAutoFillBackground(true);
    setBackgroundRole(QPalette::Base);
    setForegroundRole(QPalette::Text);
    // Clicks go through to the list beneath.
    setAttribute(Qt::WA_TransparentForMouseEvents);
    area->viewport()->installEventFilter(this);
    follow();
}

void EmptyHint::follow() {
    resize(area_->viewport()->size());
    setVisible(isEmpty_());
}

bool EmptyHint::eventFilter(QObject*, QEvent* event) {
    if (event->type() == QEvent::Resize) follow();
    return false;
}

}  // namespace start
