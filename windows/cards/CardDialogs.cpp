/*
 * Two modal dialogs, one for editing a long text and one for choosing how many steps to undo or
 * redo; each runs with exec until OK or Cancel and turns the outcome into the return value.
 */
#include "cards/CardDialogs.h"

#include <QDialog>
#include <QFileDialog>

#include "desktop/Messages.h"
#include "desktop/SaveFile.h"
#include "files/Files.h"
#include "ui_frmHistory.h"
#include "ui_frmMemo.h"

namespace cards {

std::optional<QString> editMemo(QWidget* parent, const QString& text) {
    QDialog dialog(parent);
    Ui::frmMemo ui;
    ui.setupUi(&dialog);
    ui.MemoText->setPlainText(text);
    ui.MemoText->moveCursor(QTextCursor::End);
    QObject::connect(ui.cmdOK, &QPushButton::clicked, &dialog, &QDialog::accept);
    QObject::connect(ui.cmdCancel, &QPushButton::clicked, &dialog, &QDialog::reject);
    // The imported file replaces the whole text in the box, not just a selection. An empty name
    // means the file dialog was cancelled, and the text stays.
    QObject::connect(ui.cmdImport, &QPushButton::clicked, &dialog, [&] {
        const QString file =
            QFileDialog::getOpenFileName(&dialog, "选择导入文本文件", desktop::documents(), "Text (*.txt)");
        if (!file.isEmpty()) ui.MemoText->setPlainText(files::readText(file));
    });
    if (dialog.exec() != QDialog::Accepted) return std::nullopt;
    return ui.MemoText->toPlainText();
}

int chooseSteps(QWidget* parent, const QStringList& steps, Way way) {
    QDialog dialog(parent);
    Ui::frmHistory ui;
    ui.setupUi(&dialog);
    dialog.setWindowTitle(way == Way::Undo ? "撤消" : "重做");
    ui.lvwHistory->setHeaderLabel(way == Way::Undo ? "可撤消的操作描述" : "可重做的操作描述");
    const int count = int(steps.size());
    for (int i = 0; i < count; ++i) {
        // The numbers run backwards, so that a line shows how many steps go when it is chosen: of
        // three steps the first gets (03) and the last (01).
        const QString number = QString("(%1)").arg(count - i, 2, 10, QChar('0'));
        auto* item = new QTreeWidgetItem(ui.lvwHistory, {number + steps[i]});
        item->setCheckState(0, Qt::Unchecked);
        item->setToolTip(0, steps[i]);
    }
    // Whoever takes a step back takes back what came after it.
    int first = count;
    // Choosing a line ticks it and those below it. With five steps and the fourth line chosen,
    // first is 3, the last two are ticked, and the answer is 5 - 3 = 2.
    QObject::connect(ui.lvwHistory, &QTreeWidget::itemSelectionChanged, &dialog, [&] {
        const QList<QTreeWidgetItem*> chosen = ui.lvwHistory->selectedItems();
        first = chosen.isEmpty() ? count : ui.lvwHistory->indexOfTopLevelItem(chosen[0]);
        for (int i = 0; i < count; ++i)
            ui.lvwHistory->topLevelItem(i)->setCheckState(0, i < first ? Qt::Unchecked : Qt::Checked);
    });
    QObject::connect(ui.cmdCancel, &QPushButton::clicked, &dialog, &QDialog::reject);
    QObject::connect(ui.cmdOK, &QPushButton::clicked, &dialog, [&] {
        // An empty list can be confirmed and answers 0, as first equals count. With steps in the
        // list but none chosen, the dialog stays open.
        if (first < count || count == 0) return dialog.accept();
        desktop::MsgBox(&dialog, "请选择取消的操作！", "信息提示");
    });
    return dialog.exec() == QDialog::Accepted ? count - first : 0;
}

}  // namespace cards
