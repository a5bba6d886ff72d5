/*
 * Builds the modal dialogs and questions of the grid. Each dialog is filled from the data passed
 * in, runs in exec() and is turned into a plain answer, such as a list of fields, a number of acts
 * or a position. The lambdas may refer to local variables because these live until exec() returns.
 * None of the functions changes the model or writes data; that is left to the caller.
 */
#include "grid/RowpadDialogs.h"

#include <QDialog>

#include "common/Identity.h"
#include "desktop/Messages.h"
#include "start/dlgProgress.h"
#include "ui_dlgRowpadFields.h"
#include "ui_dlgRowpadFind.h"
#include "ui_dlgRowpadFindings.h"
#include "ui_dlgRowpadUndo.h"

namespace grid {

void findInGrid(QWidget* parent, const RowpadModel& model,
                const std::function<bool(const QString&, int)>& find) {
    QDialog dialog(parent);
    Ui::dlgRowpadFind ui;
    ui.setupUi(&dialog);
    ui.cboColumn->addItem("所有列", -1);
    // The model's column number goes along as item data, because hidden columns are left out and
    // the place in the box therefore differs from it.
    for (const int i : model.shownColumns())
        ui.cboColumn->addItem(model.columns()[size_t(i)].field.caption, i);
    QObject::connect(ui.cmdClose, &QPushButton::clicked, &dialog, &QDialog::reject);
    // The dialog stays open after a search, so that each click can go on to the next place. Blank
    // text is ignored without a message.
    QObject::connect(ui.cmdNext, &QPushButton::clicked, &dialog, [&] {
        const QString text = ui.txtText->text().trimmed();
        if (!text.isEmpty() && !find(text, ui.cboColumn->currentData().toInt()))
            desktop::MsgBox(&dialog, "没有找到“" + text + "”。", dialog.windowTitle());
    });
    dialog.exec();
}

namespace {

void fill(QListWidget* list, const QVector<common::Field>& all, const QStringList& shown) {
    list->clear();
    const auto add = [&](const common::Field& field, bool isShown) {
        auto* item = new QListWidgetItem(field.caption, list);
        item->setData(Qt::UserRole, field.name);
        item->setCheckState(isShown ? Qt::Checked : Qt::Unchecked);
    };
    // Shown fields come first, checked and in the user's order, then the others unchecked in the
    // order of "all". With all = A, B, C and shown = C, A the list is C, A, B. Names that "all"
    // doesn't have are left out.
    for (const QString& name : shown)
        for (const common::Field& field : all)
            if (field.name == name) add(field, true);
    for (const common::Field& field : all)
        if (!shown.contains(field.name)) add(field, false);
    list->setCurrentRow(0);
}

void moveItem(QListWidget* list, int step) {
    const int from = list->currentRow(), to = from + step;
    if (from < 0 || to < 0 || to >= list->count()) return;
    // The item is taken out before it is inserted, so "to" is its final place in both directions:
    // in a, b, c, d moving c from 2 to 3 leaves a, b, d and then gives a, b, d, c.
    list->insertItem(to, list->takeItem(from));
    list->setCurrentRow(to);
}

void checkAll(QListWidget* list, Qt::CheckState state) {
    for (int i = 0; i < list->count(); ++i) list->item(i)->setCheckState(state);
}

QStringList checkedFields(const QListWidget* list) {
    QStringList out;
    for (int i = 0; i < list->count(); ++i)
        if (list->item(i)->checkState() == Qt::Checked) out << list->item(i)->data(Qt::UserRole).toString();
    return out;
}

}  // namespace

// The order of the list is the order of the result, so moving items and checking them is all the
// user has to do. An accepted list is never empty: OK refuses that, and in RowpadColumns an empty
// list would mean all fields.
std::optional<QStringList> chooseFields(QWidget* parent, const QVector<common::Field>& all,
                                        const QStringList& shown) {
    QDialog dialog(parent);
    Ui::dlgRowpadFields ui;
    ui.setupUi(&dialog);
    QListWidget* list = ui.lstFields;
    fill(list, all, shown);
    QStringList everything;
    for (const common::Field& field : all) everything << field.name;
    QObject::connect(ui.cmdUp, &QPushButton::clicked, list, [=] { moveItem(list, -1); });
    QObject::connect(ui.cmdDown, &QPushButton::clicked, list, [=] { moveItem(list, 1); });
    QObject::connect(ui.cmdAll, &QPushButton::clicked, list, [=] { checkAll(list, Qt::Checked); });
    QObject::connect(ui.cmdNone, &QPushButton::clicked, list, [=] { checkAll(list, Qt::Unchecked); });
    // The default is every field, checked, in the order of "all"; order and checks made so far are
    // lost, but only within the dialog.
    QObject::connect(ui.cmdDefault, &QPushButton::clicked, list, [&] { fill(list, all, everything); });
    // Switches between the list for choosing and a numbered view of the checked fields. The view
    // is built anew at each switch, so it follows the latest checks and order. The index of the
    // box arrives as a bool: 0 is the list, other entries are the view.
    const auto show = [&](bool onlyChosen) {
        ui.lstDisp->clear();
        // Each name was put into the list from "all", so the search for its caption always finds a
        // field and its result may be dereferenced.
        for (const QString& name : checkedFields(list))
            ui.lstDisp->addItem(QString("%1  %2  %3")
                                    .arg(ui.lstDisp->count() + 1, 3)
                                    .arg(name, std::ranges::find(all, name, &common::Field::name)->caption));
        ui.lstDisp->setVisible(onlyChosen);
        for (QWidget* each : std::initializer_list<QWidget*>{ui.lblFields, list, ui.cmdUp, ui.cmdDown,
                                                             ui.cmdAll, ui.cmdNone, ui.cmdDefault})
            each->setVisible(!onlyChosen);
    };
    QObject::connect(ui.cmbSel, &QComboBox::currentIndexChanged, &dialog, show);
    // The signal comes only when the index changes, so the first state has to be set by hand.
    show(false);
    QObject::connect(ui.cmdCancel, &QPushButton::clicked, &dialog, &QDialog::reject);
    QObject::connect(ui.cmdOK, &QPushButton::clicked, &dialog, [&] {
        if (!checkedFields(list).isEmpty()) return dialog.accept();
        desktop::MsgBox(&dialog, "请至少选择一个指标。", dialog.windowTitle(), desktop::Icon::Warning);
    });
    if (dialog.exec() != QDialog::Accepted) return std::nullopt;
    return checkedFields(list);
}

int chooseUndo(QWidget* parent, const QVector<RowpadEditor::Act>& acts) {
    QDialog dialog(parent);
    Ui::dlgRowpadUndo ui;
    ui.setupUi(&dialog);
    for (const RowpadEditor::Act& act : acts)
        ui.lstActs->addItem(act.time.toString("HH:mm:ss  ") + act.title);
    ui.lstActs->setCurrentRow(0);
    ui.cmdUndo->setEnabled(!acts.isEmpty());
    QObject::connect(ui.cmdUndo, &QPushButton::clicked, &dialog, &QDialog::accept);
    QObject::connect(ui.cmdClose, &QPushButton::clicked, &dialog, &QDialog::reject);
    // Acts are listed with the last one first, and one can be taken back only together with those
    // after it. So choosing the third line, row 2, means 3 acts; 0 means none.
    return dialog.exec() == QDialog::Accepted ? ui.lstActs->currentRow() + 1 : 0;
}

bool mayEmpty(QWidget* parent, const QVector<Change>& changes) {
    int records = 0;
    // A record is counted wherever the row differs from that of the change before, so changes of
    // one row must stand together, as RowpadClipboard::emptied() delivers them. Rows 4, 4, 7 make
    // 2 records and 3 cells. Fewer than 2 records are emptied without a question.
    for (qsizetype i = 0; i < changes.size(); ++i)
        records += i == 0 || !(changes[i].row == changes[i - 1].row);
    return records < 2 ||
           desktop::MsgBox(parent, {.text = QString("将清空 %1 条记录的 %2 个单元格。确定要清空吗？")
                                                .arg(records)
                                                .arg(changes.size()),
                                    .title = {},
                                    .icon = desktop::Icon::Question,
                                    .buttons = desktop::Buttons::OkCancel,
                                    .loses = true}) == desktop::Answer::Ok;
}

bool mayDeleteNameless(QWidget* parent, const QStringList& held) {
    const QString text = "刚增加的人员还没有姓名。是否删除这个人员和已填写的内容？\n选择“否”，可以补填姓名。";
    // Only a clear Yes permits the deletion; every other answer keeps the person.
    return desktop::MsgBox(parent, {.text = text,
                                    .title = {},
                                    .icon = desktop::Icon::Question,
                                    .buttons = desktop::Buttons::YesNo,
                                    .loses = true,
                                    .names = held,
                                    .counter = "项"}) == desktop::Answer::Yes;
}

bool mayIdentify(QWidget* parent, const common::Viewer& viewer, const QVector<Change>& changes) {
    if (viewer.isAlone) return true;
    const auto look = [&] {
        return common::identityDoubts(*viewer.Cn, viewer.rights, viewer.TypeID, changes);
    };
    constexpr int few = 100;
    // Fewer than 100 changes are checked directly, from 100 on a progress window is shown
    // meanwhile.
    const common::IdentityDoubts doubts =
        changes.size() < few ? look() : start::withProgress("正在核对...", parent, look);
    QStringList names = doubts.mistakes;
    for (const QString& other : doubts.others) names << "可能已经录入：" + other;
    const QString text =
        QString("请核对录入的信息。") +
        (doubts.others.isEmpty() ? "" : "同一个人不要重复录入；他换了单位或人员类别，请用“人员变动”办理。") +
        "\n\n仍要保存吗？";
    // Without doubts the question is skipped and the changes may go on. Otherwise the mistakes are
    // listed first, then the possible duplicates, and only Ok lets them be saved.
    return names.isEmpty() || desktop::MsgBox(parent, {.text = text,
                                                       .title = {},
                                                       .icon = desktop::Icon::Question,
                                                       .buttons = desktop::Buttons::OkCancel,
                                                       .loses = true,
                                                       .names = names,
                                                       .counter = "项"}) == desktop::Answer::Ok;
}

int showFindings(QWidget* parent, const RowpadModel& model, const QVector<RowpadReview::Finding>& findings) {
    QDialog dialog(parent);
    Ui::dlgRowpadFindings ui;
    ui.setupUi(&dialog);
    // Is -1 when the grid has no such column; the findings are then listed without a name.
    const int name = model.columnOf("A0101");
    for (const RowpadReview::Finding& finding : findings)
        ui.lstFindings->addItem(QString("第 %1 行 %2：%3")
                                    .arg(finding.row + 1)
                                    .arg(name < 0 ? QString() : model.text(finding.row, name), finding.text));
    ui.lstFindings->setCurrentRow(0);
    QObject::connect(ui.cmdGo, &QPushButton::clicked, &dialog, &QDialog::accept);
    QObject::connect(ui.lstFindings, &QListWidget::itemDoubleClicked, &dialog, &QDialog::accept);
    QObject::connect(ui.cmdClose, &QPushButton::clicked, &dialog, &QDialog::reject);
    // The list has one line for each finding in the same order, so its current row is the index
    // into "findings".
    return dialog.exec() == QDialog::Accepted ? ui.lstFindings->currentRow() : -1;
}

}  // namespace grid
