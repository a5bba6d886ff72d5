/*
 * Edits a copy of a sending scheme. The constructor fills the boxes from the copy and has text
 * cleaned while it is typed. accept() checks the name and only then writes the boxes back, so
 * scheme() gives the former values until a name has passed.
 */
#include "staff/frmsendprecept.h"

#include <QRegularExpression>

#include "desktop/Messages.h"
#include "ui_frmsendprecept.h"

namespace staff {

namespace {

constexpr int longestDescription = 100;

// Conditions quote texts with these.
QString withoutQuotes(QString text) {
    static const QRegularExpression quotes("['‘]");
    return text.remove(quotes);
}

}  // namespace

frmsendprecept::frmsendprecept(const exchange::SendScheme& scheme, QWidget* parent)
    : QDialog(parent), scheme_(scheme), ui_(std::make_unique<Ui::frmsendprecept>()) {
    ui_->setupUi(this);
    ui_->txt_name->setText(scheme.name);
    ui_->txt_des->setPlainText(scheme.description);
    ui_->Check1->setChecked(scheme.isPublic);
    // setText doesn't emit textEdited, so putting the plain text back doesn't come here again.
    connect(ui_->txt_name, &QLineEdit::textEdited, this, [this](const QString& typed) {
        if (const QString plain = withoutQuotes(typed); plain != typed) ui_->txt_name->setText(plain);
    });
    connect(ui_->txt_des, &QPlainTextEdit::textChanged, this, [this] {
        const QString typed = ui_->txt_des->toPlainText(),
                      plain = withoutQuotes(typed).left(longestDescription);
        // setPlainText below emits textChanged once more; that second call finds nothing left to
        // remove and ends here.
        if (plain == typed) return;
        ui_->txt_des->setPlainText(plain);
        ui_->txt_des->moveCursor(QTextCursor::End);
    });
    connect(ui_->smd_save, &QPushButton::clicked, this, &frmsendprecept::accept);
    connect(ui_->smd_exit, &QPushButton::clicked, this, &QDialog::reject);
}

frmsendprecept::~frmsendprecept() = default;

void frmsendprecept::accept() {
    const QString typed = ui_->txt_name->text();
    if (typed.trimmed().isEmpty()) return ui_->txt_name->setFocus();
    const QChar first = typed[0];
    // Below 256 only ASCII letters pass: "A" does, while "1", "é" and a leading space don't. From
    // 256 on everything passes, Chinese characters among it.
    if (first.unicode() < 256 && !(first.unicode() < 128 && first.isLetter())) {
        desktop::MsgBox(this, "方案名的第一个字符为字母或汉字", "信息提示");
        return ui_->txt_name->setFocus();
    }
    scheme_.name = typed.trimmed();
    scheme_.description = ui_->txt_des->toPlainText();
    scheme_.isPublic = ui_->Check1->isChecked();
    QDialog::accept();
}

}  // namespace staff
