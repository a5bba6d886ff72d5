#include "intake/frmTransfer.h"

#include <QButtonGroup>

#include "ui_frmTransfer.h"

namespace intake {

frmTransfer::frmTransfer(Session& session, std::function<bool()> mayLeave)
    : Page(session), mayLeave_(std::move(mayLeave)), ui_(std::make_unique<Ui::frmTransfer>()) {
    ui_->setupUi(this);
    auto* all = new QButtonGroup(this);  // of both frames one is chosen
    for (const newcomers::Kind& kind : newcomers::kinds) {
        auto* option = findChild<QRadioButton*>(kind.name);
        all->addButton(option);
        option->setText(kind.caption);
        option->setEnabled(session.PersonType.isEmpty() || session.PersonType == kind.category);
        if (option->isEnabled() && !all->checkedButton()) option->setChecked(true);
    }
}

frmTransfer::~frmTransfer() = default;

const newcomers::Kind* frmTransfer::chosen() const {
    for (const newcomers::Kind& kind : newcomers::kinds)
        if (findChild<QRadioButton*>(kind.name)->isChecked()) return &kind;
    return nullptr;
}

// Arrow keys choose from the chosen one on only.
void frmTransfer::load() {
    if (const newcomers::Kind* kind = chosen()) setFocusProxy(findChild<QRadioButton*>(kind->name));
}

bool frmTransfer::next() {
    const newcomers::Kind* kind = chosen();
    if (!kind) return false;
    if (session_.hasBegun() && &person().kind() == kind) return true;
    if (!mayLeave_()) return false;
    session_.begin(*kind);
    return true;
}

}  // namespace intake
