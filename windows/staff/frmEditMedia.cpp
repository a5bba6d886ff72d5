/*
 * Shows the files kept with one person or unit and lets the user open, save, add or delete them.
 * Each list item carries the number of its slot in the store, and the commands find their file
 * through the slot of the current item. Buttons run their steps inside desktop::attempt, so a step
 * may simply throw to have its failure shown. Adding and deleting set isChanged_, which the caller
 * reads afterwards.
 */
#include "staff/frmEditMedia.h"

#include <QFileDialog>
#include <QRegularExpressionValidator>

#include "desktop/Messages.h"
#include "desktop/SaveFile.h"
#include "staff/PhotoBox.h"
#include "ui_frmEditMedia.h"
#include "ui_frmMediaCaption.h"

namespace staff {

using desktop::MsgBox;

namespace {

// Empty: cancelled.
QString askTitle(QWidget* parent) {
    QDialog dialog(parent);
    Ui::frmMediaCaption ui;
    ui.setupUi(&dialog);
    // Keeps two kinds of quotation mark out of the title, whether typed or pasted.
    ui.Text1->setValidator(new QRegularExpressionValidator(QRegularExpression("[^'‘]*"), ui.Text1));
    // OK can't be pressed for a title of blanks, so an empty result is left to mean that the user
    // cancelled.
    QObject::connect(ui.Text1, &QLineEdit::textChanged, ui.cmdOk,
                     [&](const QString& text) { ui.cmdOk->setEnabled(!text.trimmed().isEmpty()); });
    QObject::connect(ui.cmdOk, &QPushButton::clicked, &dialog, &QDialog::accept);
    QObject::connect(ui.cmdCancel, &QPushButton::clicked, &dialog, &QDialog::reject);
    return dialog.exec() == QDialog::Accepted ? ui.Text1->text().trimmed() : QString();
}

}  // namespace

frmEditMedia::frmEditMedia(common::MediaStore media, Rights rights, QWidget* parent)
    : QDialog(parent), media_(media), rights_(rights), ui_(std::make_unique<Ui::frmEditMedia>()) {
    ui_->setupUi(this);
    // Whoever may not edit can still open a file, but neither add, save nor delete one.
    for (QPushButton* button : {ui_->cmdMediaIn, ui_->cmdSaveAs, ui_->cmdDelete})
        button->setVisible(rights.isEditable);
    const std::pair<QPushButton*, std::function<void()>> commands[]{
        {ui_->cmdMediaIn, [this] { import(); }},
        {ui_->cmdOpen, [this] { openMedia(this, file()); }},
        {ui_->cmdSaveAs, [this] { saveMedia(this, ui_->List1->currentItem()->text(), file()); }},
        {ui_->cmdDelete, [this] { remove(); }}};
    for (const auto& [button, step] : commands)
        connect(button, &QPushButton::clicked, this,
                [this, step] { desktop::attempt(this, windowTitle(), step); });
    connect(ui_->cmdCancel, &QPushButton::clicked, this, &QDialog::reject);
    connect(ui_->List1, &QListWidget::currentRowChanged, this, &frmEditMedia::updateButtons);
    // Goes through the button, so a double click gets the same error handling and does nothing
    // while the button is disabled.
    connect(ui_->List1, &QListWidget::itemDoubleClicked, ui_->cmdOpen, &QPushButton::click);
    desktop::attempt(this, windowTitle(), [this] { FillMediaList(); });
    ui_->List1->setCurrentRow(0);
    // An empty list has no row to change to and sends no signal, so the buttons are set once by
    // hand.
    updateButtons();
}

frmEditMedia::~frmEditMedia() = default;

void frmEditMedia::FillMediaList() {
    const QMap<int, QString> titles = media_.titles();
    ui_->List1->clear();
    // QMap runs in the order of its keys, so the items stand in the order of their slots, with the
    // photo in slot 1 first.
    for (auto each = titles.begin(); each != titles.end(); ++each) {
        // The photo is left out only for someone who may edit the files but not the photo. Who
        // merely looks sees it.
        if (each.key() == 1 && rights_.isEditable && !rights_.withPhoto) continue;
        auto* item = new QListWidgetItem(each.key() == 1 ? "照片" : each.value(), ui_->List1);
        item->setData(Qt::UserRole, each.key());
    }
}

void frmEditMedia::updateButtons() {
    for (QPushButton* button : {ui_->cmdOpen, ui_->cmdSaveAs, ui_->cmdDelete}) button->setEnabled(slot() > 0);
}

int frmEditMedia::slot() const {
    const QListWidgetItem* item = ui_->List1->currentItem();
    return item ? item->data(Qt::UserRole).toInt() : 0;
}

common::MediaStore::File frmEditMedia::file() const {
    // Read from the store at each use, since another program may have deleted the file after the
    // list was filled. The exception ends the command with this message.
    common::MediaStore::File file = media_.file(slot());
    if (file.bytes.isEmpty()) throw std::runtime_error("这个文件已被删除。");
    return file;
}

void frmEditMedia::import() {
    const QString full = "数据库中的多媒体信息已经足够多！";
    const QMap<int, QString> used = media_.titles();
    // The photo doesn't count towards the four. With a photo and three others, 4 - 1 = 3 leaves
    // room for one more; with a photo and four others, 5 - 1 = 4 is full. Asked first, so that
    // nobody chooses a file and a title in vain.
    if (used.size() - used.contains(1) == 4) return void(MsgBox(this, full, windowTitle()));
    const QString path =
        QFileDialog::getOpenFileName(this, "选择多媒体信息文件", desktop::documents(), "所有文件 (*)");
    if (path.isEmpty()) return;
    const QString title = askTitle(this);
    if (title.isEmpty()) return;
    // The store has the last word, as the place counted above may be taken while the user chooses.
    if (!media_.add(path, title)) return void(MsgBox(this, full, windowTitle()));
    isChanged_ = true;
    FillMediaList();
    ui_->List1->setCurrentRow(ui_->List1->count() - 1);
}

void frmEditMedia::remove() {
    if (MsgBox(this, {.text = "确实要删除所选中的对象吗?",
                      .title = windowTitle(),
                      .icon = desktop::Icon::Question,
                      .buttons = desktop::Buttons::OkCancel,
                      .loses = true,
                      .names = {ui_->List1->currentItem()->text()},
                      .counter = "个"}) != desktop::Answer::Ok)
        return;
    // Before the item is taken out, because slot() reads the number from the current item.
    media_.clear(slot());
    isChanged_ = true;
    const int row = ui_->List1->currentRow();
    // takeItem() hands the item over to the caller, who has to delete it.
    delete ui_->List1->takeItem(row);
    // The row above is chosen next: after row 2 it is row 1, after row 0 the new row 0. In an
    // emptied list nothing is chosen and the buttons go off.
    ui_->List1->setCurrentRow(std::max(row - 1, 0));
    updateButtons();
}

}  // namespace staff
