/*
 * Shows one person of a wage business on a card, with a box to choose the template. show() keeps
 * the person and whether he may be edited, and load() passes these to the card together with the
 * template and narrowed rights. Choosing another template runs load() again with the same person.
 * Changes on the card are reported through edited().
 */
#include "paydesk/EntryCard.h"

#include <QHBoxLayout>

#include "desktop/Messages.h"
#include "paydesk/BusinessCards.h"
#include "paydesk/Session.h"

namespace paydesk {

EntryCard::EntryCard(Session& session, const business::CBusiness& business)
    : session_(session),
      business_(business),
      templates_(new QComboBox(this)),
      card_(new cards::Cardpad(this)) {
    templates_->setObjectName("cboEntryCard");
    card_->setObjectName("entryCard");
    templates_->setSizeAdjustPolicy(QComboBox::AdjustToContents);
    auto* caption = new QLabel("模板(&M)：", this);
    caption->setBuddy(templates_);
    auto* line = new QHBoxLayout;
    line->setContentsMargins(4, 2, 4, 2);
    line->addWidget(caption);
    line->addWidget(templates_);
    hint_ = new QLabel("　先用“选择”（F3）选择人员，再在左边选中一人。", this);
    line->addWidget(hint_);
    line->addStretch();
    auto* layout = new QVBoxLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->setSpacing(0);
    layout->addLayout(line);
    layout->addWidget(card_, 1);
    fillTemplates(*templates_, session.MainCn, business.settings());
    setFocusProxy(card_);
    // activated comes from the user's choice only, so filling the box above loads nothing.
    connect(templates_, &QComboBox::activated, this,
            [this] { desktop::attempt(this, {}, [this] { load(); }); });
    connect(card_, &cards::Cardpad::UndoStateChanged, this, &EntryCard::edited);
}

// Only the sets of the business are saved, and no rows are added to them.
common::Viewer EntryCard::viewer() const {
    common::Viewer out = session_.businessViewer(business_.settings().PersonType);
    QStringList own;
    // The rights are only ever narrowed: a set stays editable if it belongs to the business, is
    // not the main set and was granted to the user before. With sets X and Y in the business and a
    // right to X and Z, only X remains.
    for (const QString& set : business_.settings().sets)
        if (!business_.settings().table(set).isMain() && out.rights.T_Priv2.has(set)) own << set;
    out.rights.T_Priv2 = common::Granted(own);
    out.rights.T_Priv3 = out.rights.T_Priv4 = common::Granted();
    return out;
}

void EntryCard::show(const common::PersonKey& person, bool isEditable) {
    person_ = person;
    isEditable_ = isEditable;
    hint_->setVisible(person_.person.isEmpty());
    load();
}

void EntryCard::load() {
    const common::SetTable main = business_.settings().mainTable();
    // The card gives up its former content before any property changes. If it refuses, it keeps
    // its person, rights and template together.
    if (!card_->UnloadData()) return;  // what was done for somebody else can't be taken back here
    card_->setViewer(viewer());
    card_->PhotoCn = &session_.StandardCn;
    card_->TemplateID = templates_->currentData().toInt();
    // Unit and person code both select the row, as a person code alone need not be unique.
    card_->Condition = "select B0110+A0100 from " + main.name() +
                       " where B0110=" + common::quoted(person_.unit) +
                       " and A0100=" + common::quoted(person_.person);
    card_->LockEdit = !isEditable_;
    card_->ShowTree = false;  // the business has its own
    // Last, since it builds the card from the properties set above.
    card_->RefreshTemplate();
}

}  // namespace paydesk
