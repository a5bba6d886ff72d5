/*
 * Brings the forms of one kind at a time for the persons of a wage business. open() reads the
 * codes that the settings list for the kind, gives them to the desk as its choice of papers, and
 * then serves a scope that tells the desk whose data to fill in. has() uses the same lookup, so a
 * kind is offered just when open() would find a paper for it.
 */
#include "paydesk/BusinessForms.h"

#include "paydesk/Session.h"

namespace paydesk {

BusinessForms::BusinessForms(Session& session, const business::CBusiness& business)
    : FormDesk(session.SysCommon, "工资管理"), session_(session), business_(business) {
    commands().add({"back", "返回",
                    [this] {
                        if (mayDiscard()) emit closed();
                    },
                    "", "Esc", "回到列表"});
    placeCommands({"printview", "Pprint", "setup=批打", "TaoDa", "|", "Fill", "btnML=名单", "PersonInfor",
                   "|", "output", "back"});
}

// In the order that the item's settings give.
std::vector<papers::Paper> BusinessForms::papers(forms::Kind kind) const {
    const business::BusinessSettings& item = business_.settings();
    const QStringList& codes = kind == forms::Kind::Registration ? item.DJb_List
                               : kind == forms::Kind::Roster     ? item.HMCList
                                                                 : item.TJBList;
    std::vector<papers::Paper> out;
    for (const QString& code : codes) {
        // The kind is part of the question, so a listed code that has no form, or a form of
        // another kind, gives no valid value and is skipped. The result may thus be shorter than
        // the settings' list, or empty.
        const QVariant name = session_.MainCn.value(
            "select c.description from rpt_class c inner join rpt_table t on t.rptcode=c.rptcode where "
            "c.rptcode=? and t.rpttype=?",
            {code.toInt(), int(kind)});
        if (name.isValid()) out.push_back({code.toInt(), name.toString().trimmed()});
    }
    return out;
}

void BusinessForms::open(forms::Kind kind, const common::PersonKey& person) {
    // Asked before anything is set: after a refusal the former papers and their scope are still in
    // place.
    if (!mayLeave()) return;
    const business::BusinessSettings& item = business_.settings();
    const std::vector<papers::Paper> own = papers(kind);
    setPapers(kind, own,
              kind == forms::Kind::Registration ? "审批表："
              : kind == forms::Kind::Roster     ? "花名册："
                                                : "统计表：");
    papers::Scope scope;
    scope.setViewer(session_.businessViewer(item.PersonType));
    scope.PhotoCn = &session_.StandardCn;
    scope.UnitType = item.UnitType;
    scope.query = business_.paperPersons();
    scope.work = item.GetBusinessAccount();
    scope.person = person;
    scope.listsPersons = true;
    scope.hasBackPay = true;
    serve(scope);
    // A paper that is still chosen stays. Otherwise the first one is taken, and the test for an
    // empty list must come before front().
    if (!isChosen() && !own.empty()) choose(own.front().code);
}

}  // namespace paydesk
