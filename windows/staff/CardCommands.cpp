/*
 * Adds the commands that open cards, templates, the photo and other media for the current person
 * or unit, and keeps them enabled to suit the active window. Cards and templates are new child
 * windows that get their key after they are shown. The photo window exists at most once and lives
 * on beside the others: followPhoto() gives it whoever is current, with shown_ remembering the
 * last key. Changes made in the dialogs and the photo window are passed back by refreshing the
 * window concerned.
 */
#include "staff/CardCommands.h"

#include <QMdiSubWindow>

#include "cards/frmbddViewWindow.h"
#include "staff/MainForm.h"
#include "staff/frmEditMedia.h"
#include "staff/frmListInput.h"
#include "staff/frmViewWindow.h"
#include "staff/frm_peombinfo.h"
#include "staff/frm_photo.h"

namespace staff {

CardCommands::CardCommands(MainForm& main) : QObject(&main), main_(main) {
    start::Commands& commands = main.commands();
    const Session& session = main.session();
    commands.add(
        {"menu_StView", "视图(&V)", [this] { showView(); }, "", "", "", session.function("_INPUT_VIEW")});
    commands.add({"menu_EviewAdd", "视图增加(&V)", [this] { addInView(); }, "", "Ctrl+U", "",
                  session.function("_EDIT_ADD")});
    commands.add(
        {"mnuTempLate", "模板(&M)", [this] { showTemplate(); }, "", "", "", session.function("_INPUT_MB")});
    commands.add({"menu_BatAdd", "批量增加(&A)", [this] { addForAll(); }, "", "", "",
                  session.function("_EDIT_BAT_ADD")});
    // Viewing and editing call the same method with another flag, here and for the media below.
    // Only the editing command is tied to a function of the session.
    commands.add({"mnuViewPhoto", "照片(&P)", [this] { showPhoto(false); }, "picture", "F7"});
    commands.add({"mnuEditPicture", "照片(&X)", [this] { showPhoto(true); }, "picture", "Ctrl+F7", "",
                  session.function("_EDIT_PHOTO")});
    commands.add({"mnuRelationInfo", "多媒体信息(&I)", [this] { showMedia(false); }, "", "F8"});
    commands.add({"mnuEditMedia", "多媒体信息(&Y)", [this] { showMedia(true); }, "", "", "",
                  session.function("_EDIT_MEDIA")});
    Menus& menus = main.menus();
    menus.place("mnuInputMode", {{1.2, "menu_StView"}, {1.3, "mnuTempLate"}});
    menus.place("mnuEdit", {{2.15, "menu_EviewAdd"}, {4.1, "mnuEditPicture"}, {4.3, "mnuEditMedia"}});
    menus.place("mnuBathUnit", {{1.1, "menu_BatAdd"}});
    menus.place("mnuView", {{1.1, "mnuViewPhoto"}, {1.2, "mnuRelationInfo"}});
    connect(&main, &MainForm::stateChanged, this, &CardCommands::update);
    // A unit has the same key in each, but not the same photo.
    connect(&main, &MainForm::categoryChanged, this, [this] { followPhoto(true); });
}

// Runs at each change of state, so it also moves the photo on to whoever is current now.
void CardCommands::update() {
    const ChildWindow* child = main_.active();
    const bool isSomebody = child && !child->current().isEmpty();
    for (const char* key : {"mnuViewPhoto", "mnuEditPicture", "mnuRelationInfo", "mnuEditMedia"})
        main_.commands().enable(key, isSomebody);
    const frmListInput& list = main_.list();
    main_.commands().enable("menu_BatAdd", child == &list);
    // With units somebody has to be current. With persons an empty list will do, since addInView()
    // can open a card for a new one.
    main_.commands().enable("menu_EviewAdd", child == &list && (!main_.session().isForUnits() || isSomebody));
    followPhoto();
}

// A card begins with whom the user has before him, be it in the list or on another card.
common::PersonKey CardCommands::person() const {
    const ChildWindow* child = main_.active();
    return child && !child->current().isEmpty() ? child->current() : main_.list().current();
}

void CardCommands::showView() {
    // Asked before the card is made: person() looks at the active window, and showing the new one
    // may change which that is.
    const common::PersonKey key = person();
    newView().open(key, main_.list().ActiveRowpad().SetID);
}

// In the main set a new person, in any other a record of the current one.
void CardCommands::addInView() {
    frmListInput& list = main_.list();
    const QString set = list.ActiveRowpad().SetID;
    const bool isMain = set == main_.session().mainSet().set();
    // An empty key stands for somebody new. The list is asked directly, not person(), because the
    // command is enabled only while the list is active.
    newView().addTo(isMain ? common::PersonKey() : list.current(), set, list.node());
}

// Returns a card that holds nobody yet, so the caller has to follow with open() or addTo().
// showChild() must come before the connection, which needs the subwindow as the card's parent.
frmViewWindow& CardCommands::newView() {
    auto* window = new frmViewWindow(main_);
    main_.showChild(*window);
    // Queued, since the click that brings it to the front may choose somebody in the tree.
    connect(qobject_cast<QMdiSubWindow*>(window->parentWidget()), &QMdiSubWindow::aboutToActivate, window,
            &frmViewWindow::RefreshOnActivate, Qt::QueuedConnection);
    return *window;
}

void CardCommands::showTemplate() {
    const common::PersonKey key = person();
    auto* window = new frm_peombinfo(main_);
    main_.showChild(*window);
    window->open(key);
}

// Offers every set but the main one in which the user holds the T_Priv3 right, the same that
// copyRows() in BatchCommands asks for. The records go to those the list shows, and it is
// refreshed only if the choice was carried through.
void CardCommands::addForAll() {
    frmListInput& list = main_.list();
    Session& session = main_.session();
    cards::CardSettings settings;
    settings.setViewer(session.viewer());
    settings.SetID = list.ActiveRowpad().SetID;
    settings.FunctionCode = session.function("");
    std::vector<common::NamedSet> sets;
    for (const common::NamedSet& set : session.sets())
        if (!set.isMain() && settings.rights.T_Priv3.has(set.id)) sets.push_back(set);
    if (cards::frmbddViewWindow::chooseSet(settings, sets, list.shown(), &main_)) list.RefreshView();
}

// --- photos and other files ---

void CardCommands::showPhoto(bool isEditable) {
    // Closing the window deletes it and the QPointer turns null, so the next call builds another.
    // Both connections end with the window, so they don't pile up.
    if (!photo_) {
        photo_ = new frm_photo(&main_);
        photo_->setAttribute(Qt::WA_DeleteOnClose);
        connect(photo_, &frm_photo::changed, this, [this] {
            if (main_.active() != &main_.list()) main_.active()->RefreshView();
        });
        connect(&main_.list().mainList(), &grid::Rowpad::RowChanged, photo_, [this] { followPhoto(); });
    }
    photo_->setEditable(isEditable);
    // Forced, since shown_ outlives the window: a new one would stay empty if the same person was
    // shown in the one before.
    followPhoto(true);
    photo_->show();
    photo_->raise();
}

void CardCommands::followPhoto(bool isChanged) {
    if (!photo_) return;
    const ChildWindow* child = main_.active();
    const common::PersonKey key = child ? child->current() : common::PersonKey();
    // Spares loading the photo again when the state changes but the person doesn't. Callers pass
    // true where the picture may differ under the same key.
    if (key == shown_ && !isChanged) return;
    shown_ = key;
    Session& session = main_.session();
    photo_->ShowPhoto(
        key.isEmpty() ? std::nullopt
                      : std::optional(common::MediaStore(session.StandardCn, session.CurrentTypeId, key)));
}

// Uses the active window without a test, relying on update(), which enables both media commands
// only while that window has somebody current.
void CardCommands::showMedia(bool isEditable) {
    Session& session = main_.session();
    ChildWindow* child = main_.active();
    frmEditMedia window({session.StandardCn, session.CurrentTypeId, child->current()},
                        {.isEditable = isEditable, .withPhoto = session.allows("_EDIT_PHOTO")}, &main_);
    window.exec();
    if (!window.isChanged()) return;
    // The key is the same as before, but the photo can be among what was changed.
    followPhoto(true);
    if (child != &main_.list()) child->RefreshView();
}

}  // namespace staff
