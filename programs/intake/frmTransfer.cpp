/*
 * Lets the officer pick the kind of staff and decides what becomes of the person already in the
 * session. Going on with the same kind changes nothing. Another kind of the same category goes
 * through change(), which can keep the entries. For an empty card or another category mayLeave_ is
 * asked before session_.begin() starts afresh. A false from next() means that the step isn't
 * taken.
 */
#include "intake/frmTransfer.h"

#include <QButtonGroup>

#include "desktop/Messages.h"
#include "ui_frmTransfer.h"

namespace intake {

frmTransfer::frmTransfer(Session& session, std::function<bool()> mayLeave)
    : Page(session), mayLeave_(std::move(mayLeave)), ui_(std::make_unique<Ui::frmTransfer>()) {
    ui_->setupUi(this);
    auto* all = new QButtonGroup(this);  // of both frames one is chosen
    for (const newcomers::Kind& kind : newcomers::kinds) {
        // The form needs a radio button whose object name is kind.name; chosen() and load() look
        // it up the same way.
        auto* option = findChild<QRadioButton*>(kind.name);
        all->addButton(option);
        option->setText(kind.caption);
        option->setEnabled(session.PersonType.isEmpty() || session.PersonType == kind.category);
        // The first enabled kind becomes the default, so a disabled one isn't preselected.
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

// Whoever is on the card may go on as another kind of staff.
bool frmTransfer::change(const newcomers::Kind& kind) {
    using desktop::Answer;
    // Without entries nothing can be lost, so the No branch runs without a question.
    const Answer answer =
        !person().hasEntries()
            ? Answer::No
            : desktop::MsgBox(this, {.text = "是否要删除临时信息?\n\n是：放弃“" + person().name() +
                                             "”还没有保存的信息，录入其他人员。\n否：保留录入的信息，改按“" +
                                             kind.caption + "”办理。",
                                     .title = "提示信息",
                                     .icon = desktop::Icon::Question,
                                     .buttons = desktop::Buttons::YesNoCancel,
                                     .loses = true});
    if (answer == Answer::Yes) session_.begin(kind);
    if (answer == Answer::No) person().changeKind(kind);
    return answer != Answer::Cancel;
}

bool frmTransfer::next() {
    const newcomers::Kind* kind = chosen();
    if (!kind) return false;
    if (session_.hasBegun()) {
        const newcomers::Kind& former = person().kind();
        // Compared by address, since chosen() points into newcomers::kinds.
        if (&former == kind) return true;
        if (!person().isEmpty() && former.category == std::string_view(kind->category)) return change(*kind);
    }
    if (!mayLeave_()) return false;
    session_.begin(*kind);
    return true;
}

}  // namespace intake
