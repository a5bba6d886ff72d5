/*
 * Shows one photo in a small window and lets it be replaced, deleted or saved while editing is
 * allowed. ShowPhoto sets everything that is seen: store, file, title and buttons. Taking and
 * deleting change the store, go through ShowPhoto again and then emit changed. Each button step
 * runs inside attempt.
 */
#include "staff/frm_photo.h"

#include <QHBoxLayout>
#include <QKeyEvent>

#include "desktop/Messages.h"

namespace staff {

frm_photo::frm_photo(QWidget* parent)
    : QDialog(parent),
      Image1_(new PhotoBox(this)),
      Command1_(new QPushButton("取照片(&G)", this)),
      cmdDel_(new QPushButton("删照片(&D)", this)),
      cmdSave_(new QPushButton("另存为(&S)", this)) {
    setObjectName("frm_photo");
    setWindowTitle("照片");
    auto* buttons = new QHBoxLayout;
    const std::pair<QPushButton*, void (frm_photo::*)()> commands[]{
        {Command1_, &frm_photo::take}, {cmdDel_, &frm_photo::remove}, {cmdSave_, &frm_photo::save}};
    for (const auto& [button, step] : commands) {
        // Otherwise Enter in the dialog could press one of these buttons.
        button->setAutoDefault(false);
        buttons->addWidget(button);
        connect(button, &QPushButton::clicked, this, [this, step] { attempt(step); });
    }
    auto* layout = new QVBoxLayout(this);
    layout->addWidget(Image1_, 1);
    layout->addLayout(buttons);
    resize(260, 340);
    setEditable(false);
}

void frm_photo::attempt(void (frm_photo::*step)()) {
    desktop::attempt(this, windowTitle(), [this, step] { (this->*step)(); });
}

void frm_photo::setEditable(bool isEditable) {
    isEditable_ = isEditable;
    for (QPushButton* button : {Command1_, cmdDel_, cmdSave_}) button->setVisible(isEditable);
}

void frm_photo::ShowPhoto(const std::optional<common::MediaStore>& media) {
    media_.reset();
    if (media) media_.emplace(*media);
    file_ = {};
    setWindowTitle("照片");
    // An error ends just this block. The lines below still run, so with no bytes the picture is
    // cleared and deleting and saving are disabled.
    desktop::attempt(this, windowTitle(), [this] {
        if (media_) setWindowTitle("照片 " + media_->owner());
        if (!media_ || !media_->titles().contains(1)) return;
        file_ = media_->file(1);
        if (file_.bytes.isEmpty()) throw std::runtime_error("该记录没有照片");
    });
    Image1_->setPhoto(file_.bytes);
    Command1_->setEnabled(media_.has_value());
    cmdDel_->setEnabled(!file_.bytes.isEmpty());
    cmdSave_->setEnabled(!file_.bytes.isEmpty());
}

void frm_photo::take() {
    if (!media_ || !choosePhoto(this, *media_)) return;
    // A copy is passed on purpose: ShowPhoto takes a reference and resets media_ first, which
    // would empty its own argument.
    ShowPhoto(std::optional(media_));
    emit changed();
}

void frm_photo::remove() {
    if (!media_ ||
        desktop::MsgBox(this, {.text = "确实要删除“" + media_->owner() + "”的照片吗？删除后不能恢复。",
                               .title = windowTitle(),
                               .icon = desktop::Icon::Question,
                               .buttons = desktop::Buttons::OkCancel,
                               .loses = true}) != desktop::Answer::Ok)
        return;
    media_->clear(1);
    ShowPhoto(std::optional(media_));
    emit changed();
}

void frm_photo::save() {
    saveMedia(this, "照片", file_);
}

void frm_photo::keyPressEvent(QKeyEvent* event) {
    // The key must test both: setEditable hides the button but leaves it enabled.
    if (event->key() == Qt::Key_Delete && isEditable_ && cmdDel_->isEnabled())
        return attempt(&frm_photo::remove);
    QDialog::keyPressEvent(event);
}

}  // namespace staff
