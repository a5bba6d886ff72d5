/*
 * Gathers the forms that the person's settings name, puts the fitting ones first and hands them to
 * a desk together with the person. The desk does the showing and printing, and leaving the dialog
 * needs its consent.
 */
#include "intake/frmRegistry.h"

#include <QVBoxLayout>
#include <algorithm>

#include "intake/Session.h"
#include "papers/FormDesk.h"

namespace intake {

frmRegistry::frmRegistry(Session& session, QWidget* parent) : QDialog(parent) {
    setObjectName("frmRegistry");
    setWindowTitle("审批表");
    resize(parent->window()->size());
    const newcomers::Intake& intake = session.person();
    std::vector<papers::Paper> forms;
    for (const QString& code : intake.settings().DJb_List) {
        const QVariant name = session.MainCn.value(
            "select c.description from rpt_class c inner join rpt_table t on t.rptcode=c.rptcode where c.rptcode=? "
            "and t.rpttype='1'",
            {code.toInt()});
        // A code without a matching report of type '1' gives no value and is left out.
        if (name.isValid()) forms.push_back({code.toInt(), name.toString().trimmed()});
    }

    // The wages of athletes and of others stand on different forms.
    std::ranges::stable_partition(forms, [&](const papers::Paper& form) {
        // Forms that suit the person move to the front, and the order within both groups stays.
        // For an athlete, the forms A, 运动员B, C become 运动员B, A, C; the others can still be chosen.
        return form.name.contains("运动员") == intake.kind().isAthlete();
    });

    desk_ = new papers::FormDesk(session.SysCommon, "审批表");
    desk_->commands().add({"exit", "退出", [this] { reject(); }, "exit", "Esc"});
    desk_->placeCommands({"printview", "Pprint", "TaoDa", "|", "Fill", "output", "btnjc", "codejc", "exit"});
    auto* layout = new QVBoxLayout(this);
    layout->setContentsMargins({});
    layout->addWidget(desk_);

    papers::Scope scope;
    scope.setViewer(session.personViewer());
    scope.PhotoCn = &session.StandardCn;
    scope.UnitType = intake.settings().UnitType;
    scope.query = intake.persons();
    scope.person = intake.person();
    scope.listsPersons = true;
    // The desk gets its forms and the person before a form is chosen. Without forms nothing is
    // chosen.
    desk_->setPapers(forms::Kind::Registration, forms);
    desk_->serve(scope);
    if (!forms.empty()) desk_->choose(forms.front().code);
}

// The exit command, Esc and closing the window come through here, so changes can't be dropped
// unasked.
void frmRegistry::reject() {
    if (desk_->mayDiscard()) QDialog::reject();
}

}  // namespace intake
