/*
 * Shows a card made from a template for the person or unit chosen in a tree, lets it be edited in
 * place, and saves, undoes and prints it. Cardpad passes its calls to Private, which keeps the
 * widgets for good and a Load that is replaced with each template. A choice in the tree goes
 * through choose() to goTo(), which saves what is typed; then read() fills the record and builds
 * the boxes. Edits come back by the editor's settled signal to write(), which saves them and ends
 * in refresh(). Commands that move away from the present person ask mayLeave() first.
 */
#include "cards/Cardpad.h"

#include <QApplication>
#include <QClipboard>
#include <QScopedValueRollback>
#include <QSplitter>
#include <QVBoxLayout>

#include "cards/CardDialogs.h"
#include "cards/CardForm.h"
#include "cards/CardHistory.h"
#include "cards/CardPages.h"
#include "cards/CardSubSets.h"
#include "common/MediaStore.h"
#include "grid/CopiedCells.h"
#include "grid/RowpadDialogs.h"
#include "grid/RowpadQuery.h"
#include "grid/RowpadRecords.h"
#include "tree/VQXAddTree.h"

namespace cards {

using common::PersonKey;
using desktop::Answer;
using desktop::Buttons;
using desktop::Icon;
using desktop::MsgBox;
using tree::TreeNode;

namespace {

// A number outside 0 to 2 falls back to the second format, so 7 and -1 both give yyyy.MM.dd.
QString dateFormat(int number) {
    static const QStringList all{"yyyy年MM月dd日", "yyyy.MM.dd", "yyyy-MM-dd"};
    return all.value(number, all[1]);
}

// Only RefreshTemplate() takes these settings from the host; RefreshView() passes on those of the
// load it replaces.
CardSettings settingsOf(const Cardpad& card) {
    CardSettings out;
    out.setViewer(card);
    out.TypeID = card.TypeID.toUpper();
    out.InputType = Editing;
    return out;
}

}  // namespace

// A template as it was loaded, with the record on it.
struct Cardpad::Load : QObject {
    Load(const CardSettings& whose, int templateId, const Cardpad& look)
        : settings(whose),
          templateId(templateId),
          isLocked(look.LockEdit),
          codes(*settings.Cn, settings.rights.DEP_TREE),
          texts(codes),
          view(*settings.Cn, settings.UserName),
          record(texts, view),
          editor(record, texts, view),
          store(settings),
          form(*settings.Cn, templateId, settings.TypeID,
               {.rights = settings.rights, .dates = dateFormat(look.DateFormat), .photos = look.PhotoCn}),
          photos(look.PhotoCn ? look.PhotoCn : settings.Cn) {
        settings.IsContractField = look.IsContractField;
        editor.centresCodes = look.CenterCodeBox;
        editor.textOf = [this](const CardEntry& entry) { return texts.text(entry.field, entry.value); };
    }

    // Members are constructed in this order, and later ones are handed earlier ones: codes needs
    // settings, texts needs codes, record and editor need texts and view. Moving a line could hand
    // over an object that doesn't exist yet.
    CardSettings settings;
    int templateId;
    bool isLocked;
    common::CodeBook codes;
    common::FieldValues texts;
    clsViewParameters view;
    CardRecord record;
    CardEditor editor;
    CardStore store;
    CardForm form;
    ado::Connection* photos;
};

struct Cardpad::Private {
    explicit Private(Cardpad& card);

    Cardpad& card;
    QSplitter *sides, *areas;
    tree::VQXAddTree* tree;
    QTabBar* tabs;
    CardPages* pages;
    CardSubSets* subSets;
    QPointer<Load> load;
    // For units only the unit part is filled. An empty key means the form without data.
    PersonKey person;
    CardHistory history;

    bool attempt(const std::function<void()>& step) {
        return desktop::attempt(&card, {}, step, Icon::Critical);
    }
    // Those of the load: a host may have set others for the next one.
    ado::Connection& cn() const { return *load->settings.Cn; }
    const common::Rights& rights() const { return load->settings.rights; }
    bool isForUnits() const { return load && load->settings.isForUnits(); }
    QString nameOf(const PersonKey& who) const;

    void open(const CardSettings& settings, int templateId);
    void release();
    void loadTree();
    void showFirst();
    void choose(const TreeNode& node);
    bool goTo(const PersonKey& key);
    void selectShown();

    std::vector<int> read(const CardRecord* typed = nullptr);
    void refresh(const QString& outdated = {});
    void applyLook();
    void countPages();
    void fillSubSets();

    bool mayGo();
    // Saving comes first, so that the check of a newcomer's name sees what was just typed.
    bool mayLeave() { return mayGo() && settleNewcomer(); }
    bool settleNewcomer();
    bool finish();
    bool write();           // False: the user wants to correct something first
    bool isAsking = false;  // the click that brought a question would write meanwhile
    QString textOf(const QVector<common::Change>& changes) const;
    void undo(int count);
    void announceUndo() {
        emit card.UndoStateChanged(worksInSubSets() ? subSets->rows().UndoCount()
                                                    : int(history.done().size()));
    }

    // The main set by the rules of the grid.
    grid::RowpadSettings main;
    grid::RowpadRecords records{main, main};
    void prepareRecords();
    void add(bool isBefore);
    void dropEmpty();
    void removed(const PersonKey& gone);
    // Commands are for the rows of the sub-sets when these had the focus last.
    bool worksInSubSets() const { return load && isInSubSets && !subSets->isHidden(); }
    bool didInSubSets(const std::function<void(grid::Rowpad&)>& act);
    // The undo count comes either from the grid or from the card's history, so a real change of
    // side announces it anew.
    void workIn(bool theSubSets) {
        if (std::exchange(isInSubSets, theSubSets) != theSubSets) announceUndo();
    }
    bool isInSubSets = false;
    void enter(const QString& text);
    common::MediaStore media() const { return {*load->photos, load->settings.TypeID, person}; }
};

Cardpad::Private::Private(Cardpad& card)
    : card(card),
      sides(new QSplitter(&card)),
      areas(new QSplitter(Qt::Vertical)),
      tree(new tree::VQXAddTree(sides)),
      tabs(new QTabBar),
      pages(new CardPages(areas)),
      subSets(new CardSubSets(areas)) {
    auto* right = new QWidget(sides);
    auto* column = new QVBoxLayout(right);
    column->setContentsMargins(0, 0, 0, 0);
    column->setSpacing(0);
    column->addWidget(tabs);
    column->addWidget(areas, 1);
    tabs->setDocumentMode(true);
    areas->setStretchFactor(0, 3);
    areas->setStretchFactor(1, 1);
    sides->setStretchFactor(1, 1);
    sides->setSizes({220, 800});
    auto* layout = new QVBoxLayout(&card);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->addWidget(sides);
    tree->setMinimumWidth(120);
    // Being hidden is also a state that other methods ask for. They use isHidden(), not
    // isVisible(), as the latter is also false while the card itself isn't on the screen.
    subSets->hide();
}

Cardpad::Cardpad(QWidget* parent) : QWidget(parent), p_(std::make_unique<Private>(*this)) {
    connect(p_->tree, &tree::VQXAddTree::NodeClick, this,
            [this](const TreeNode* node) { p_->choose(*node); });
    connect(p_->tree, &tree::VQXAddTree::PlaceGone, this, &Cardpad::PlaceGone);
    // A click is heard, not a change of the current tab, because pageChanged sets that tab itself
    // and would come back here.
    connect(p_->tabs, &QTabBar::tabBarClicked, this, [this](int page) { p_->pages->showPage(page); });
    connect(p_->pages, &CardPages::pageChanged, this, [this](int page) { p_->tabs->setCurrentIndex(page); });
    connect(p_->pages, &CardPages::menuWanted, this, &Cardpad::PopupRequest);
    connect(&p_->subSets->rows(), &grid::Rowpad::GotFocus, this, [this] { p_->workIn(true); });
    connect(&p_->subSets->rows(), &grid::Rowpad::PlaceGone, this, &Cardpad::PlaceGone);
    connect(p_->subSets, &CardSubSets::changed, this, [this] {
        if (p_->load) p_->refresh();
        p_->announceUndo();
    });
}

Cardpad::~Cardpad() {
    // The load has no parent object, so it's deleted here, before the widgets go with their
    // parent.
    delete p_->load.data();
}

// --- loading ---

bool Cardpad::RefreshTemplate() {
    // Everything unsaved is settled first; the undo steps go then, because they belong to the
    // former load. Without a template number or connection the card is only emptied, which counts
    // as success.
    if (!p_->mayLeave()) return false;
    p_->history.clear();
    p_->announceUndo();
    if (TemplateID == 0 || !Cn) return p_->release(), true;
    return p_->attempt([this] {
        p_->open(settingsOf(*this), TemplateID);
        p_->loadTree();
        p_->showFirst();
    });
}

void Cardpad::Private::open(const CardSettings& settings, int templateId) {
    // The new load is built before the old one is released. If building it throws, the old card
    // stays as it was.
    auto fresh = std::make_unique<Load>(settings, templateId, card);
    release();
    load = fresh.release();
    QObject::connect(&load->editor, &CardEditor::settled, load, [this] { write(); });
    QObject::connect(&load->editor, &CardEditor::focused, load, [this](int entry) {
        workIn(false);
        card.setFocusProxy(load->editor.boxes()[size_t(entry)]);
        pages->showCell(load->form.places()[size_t(entry)]);
    });
    applyLook();
}

// A load may end while one of its boxes still handles the key that ended it.
void Cardpad::Private::release() {
    if (!load) return;
    card.setFocusProxy(nullptr);
    load->disconnect();
    load->editor.disconnect();
    // With the entries gone, makeBoxes() has none to build, and showCard() gets an empty sheet. So
    // the pages have nothing left to show of the load when its delayed deletion comes.
    load->record.setEntries({});
    load->editor.makeBoxes(pages->viewport());
    pages->showCard({}, load->editor, {});
    load->deleteLater();
    load = nullptr;
    person = {};
    countPages();
    fillSubSets();
}

void Cardpad::Private::loadTree() {
    const QString wanted = card.Condition.trimmed();
    tree->setViewer(load->settings);
    tree->ShowPeo = !isForUnits();
    tree->ShowStation = card.ShowStation;
    // For persons the condition may be a whole query or just a filter: text that starts with
    // "select", in upper or lower case, goes to PersonQuery, other text to PersonCondition. For
    // units both stay empty.
    const bool isQuery = wanted.startsWith("select", Qt::CaseInsensitive);
    tree->PersonQuery = isQuery && !isForUnits() ? wanted : QString();
    tree->PersonCondition = isQuery || isForUnits() ? QString() : wanted;
    if (!wanted.isEmpty() && isForUnits()) {
        // For units the condition is run as a query whose first column names units. Only those
        // that the user's rights already include are kept, so a condition can narrow the tree but
        // not widen it.
        const common::Granted seen = rights().units();
        QStringList units;
        for (const ado::Row row : cn().Execute(wanted))
            if (seen.has(row.text(0))) units << row.text(0);
        tree->rights.D_Priv = {{common::Granted(units), {}}};
    }
    tree->LoadTree();
}

// Persons start with the first person of the tree, units with the first child of the first top
// node. If there is no such child, whatever node is selected is chosen.
void Cardpad::Private::showFirst() {
    if (!isForUnits()) {
        tree->FirstPeop();
    } else if (const QModelIndex unit = tree->nodes().index(0, 0, tree->nodes().index(0, 0));
               unit.isValid()) {
        tree->Locate(tree::OrganisationTree::node(unit)->code);
    }
    if (const TreeNode* node = tree->SelectedNode()) choose(*node);
}

// A group has no card of its own among persons: the form without data.
void Cardpad::Private::choose(const TreeNode& node) {
    if (node.kind == TreeNode::Person)
        goTo({node.unit, node.code});
    else
        goTo(isForUnits() && node.kind != TreeNode::Root ? PersonKey{node.code, {}} : PersonKey());
}

// Moves the card to another key and answers whether it stands there. The same key again does
// nothing, except an empty one, which reads the form anew. A refusal or failure sets the tree back
// to the person who is still shown, because a click has moved its selection already.
bool Cardpad::Private::goTo(const PersonKey& key) {
    if (!load || (key == person && !key.isEmpty())) return true;
    if (!mayLeave()) return selectShown(), false;
    const PersonKey former = std::exchange(person, key);
    if (!attempt([this] { read(); })) {
        person = former;  // he still stands on the card
        return selectShown(), false;
    }
    fillSubSets();
    isInSubSets = false;
    announceUndo();
    emit card.RecordChanged();
    // read() may have changed person, to the place where the row is now or to an empty key, so
    // this can be false though nothing failed.
    return person == key;
}

void Cardpad::Private::selectShown() {
    isForUnits() ? tree->Locate(person.unit) : tree->Locate(person);
}

// goTo() sets the tree only when it refuses, so the selection is moved here after success. For
// units the person part is dropped, to match the keys that choose() makes.
bool Cardpad::OpenTemplate(const QString& unit, const QString& person) {
    if (!p_->load) return false;
    if (!p_->goTo({unit, p_->isForUnits() ? QString() : person})) return false;
    p_->selectShown();
    return true;
}

bool Cardpad::ShowAllRecords() {
    if (!p_->load || !p_->mayLeave()) return !p_->load;
    return p_->attempt([this] {
        p_->loadTree();
        p_->showFirst();
    });
}

// He stays on the card, so unlike UnloadData() this doesn't ask about a newcomer without a name.
bool Cardpad::CommitEdit() {
    return p_->mayGo();
}

bool Cardpad::UnloadData() {
    if (!p_->mayLeave()) return false;
    p_->release();
    p_->history.clear();
    return true;
}

void Cardpad::RefreshView() {
    if (!p_->load) return;
    p_->finish();
    // The former load outlives open(), as release() only schedules its deletion. The person and
    // the name of the box are taken now, because release() clears the one and the boxes are built
    // anew.
    const QPointer<Load> former = p_->load;
    const PersonKey shown = p_->person;
    const int entry = former->editor.current();
    const QString box = entry < 0 ? QString() : former->record[entry].box();
    const bool hasFocus = p_->pages->isAncestorOf(QApplication::focusWidget());
    p_->attempt([&] {
        // This must be a copy: open() empties the entries of the former record, and read() needs
        // them to bring back what is typed.
        const CardRecord typed = former->record;
        p_->open(former->settings, former->templateId);
        p_->person = shown;
        p_->read(&typed);
        p_->fillSubSets();
        if (auto* same = p_->pages->viewport()->findChild<QLineEdit*>(box);
            hasFocus && !box.isEmpty() && same)
            same->setFocus(Qt::TabFocusReason);
    });
}

void Cardpad::Reload() {
    if (p_->load) p_->refresh();
}

void Cardpad::Private::applyLook() {
    tree->setVisible(card.ShowTree);
    tabs->setVisible(card.ShowPageTabs);
    pages->setHeads(card.ShowColumnHeads, card.ShowRowHeads);
    // Numbers out of range go to the nearest style: 7 becomes 4 and -2 becomes 0.
    pages->setLook(CardPages::Mark(std::clamp(card.BackgroundStyle, 0, 4)), !card.TransMode);
    card.RefreshSubSets();
}

// The shown record, with what isn't saved of it. Answers the fields among these that somebody else changed
// meanwhile.
std::vector<int> Cardpad::Private::read(const CardRecord* typed) {
    CardRecord& record = load->record;
    load->form.read(person, load->isLocked, record);
    if (!load->isLocked) load->store.see(record);
    // An unfilled form means that no row was found for the key. If present() knows another place,
    // the key follows and the host is told; otherwise the key is emptied.
    if (!load->form.isFilled()) {
        const PersonKey former =
            std::exchange(person, common::Records(cn(), load->settings.mainSet()).present(person));
        if (person != former)
            emit card.PlaceGone();
        else
            person = {};  // nobody there whom the user may see
    }
    // The values just read are set aside before keepTyped() brings the typed ones back in, so that
    // rebase() can compare each entry with what is stored now.
    std::vector<QVariant> stored;
    for (const CardEntry& entry : record.entries()) stored.push_back(entry.stored);
    if (typed) record.keepTyped(*typed);
    std::vector<int> elsewhere;
    for (int i = 0; i < record.count(); ++i)
        if (record.rebase(i, stored[size_t(i)]) && !record[i].wrong) elsewhere.push_back(i);
    load->editor.makeBoxes(pages->viewport());
    const auto& entries = record.entries();
    const auto first =
        std::ranges::find_if(entries, [](const CardEntry& each) { return each.field.editable; });
    // Boxes are new after each reading. A focus proxy is chosen only when none is left, as after
    // release(): the first editable entry, or entry 0 if none is editable.
    if (!card.focusProxy() && !entries.empty())
        card.setFocusProxy(
            load->editor.boxes()[first == entries.end() ? 0 : size_t(first - entries.begin())]);
    pages->showCard(load->form.sheet(), load->editor, load->form.places());
    typed ? load->editor.refresh() : load->editor.showAll();
    countPages();
    return elsewhere;
}

// "Outdated": why something wasn't saved.
void Cardpad::Private::refresh(const QString& outdated) {
    const CardRecord typed = load->record;
    std::vector<int> elsewhere;
    if (!attempt([&] { elsewhere = read(&typed); })) return;
    const QScopedValueRollback<bool> asking(isAsking, true);
    // If fields were changed elsewhere, the questions below tell it, and the general message would
    // be one too many.
    if (elsewhere.empty() && !outdated.isEmpty()) MsgBox(&card, outdated, {}, Icon::Warning);
    bool insists = false;
    for (const int entry : elsewhere) {
        const CardEntry& at = load->record[entry];
        const QString text = QString("“%1”已被其他人改为“%2”。\n仍要保存您填写的“%3”吗？")
                                 .arg(at.field.caption, load->texts.text(at.field, at.stored),
                                      load->texts.text(at.field, at.value));
        if (MsgBox(&card, {.text = text,
                           .title = {},
                           .icon = Icon::Question,
                           .buttons = Buttons::YesNo,
                           .loses = true}) == Answer::Yes) {
            insists = true;
        } else {
            // On No the entry takes the value that the other user stored, so write() finds nothing
            // to save in it. On Yes the typed value stays beside the new stored one and still
            // counts as a change.
            load->record.setStored(entry, QVariant(at.stored));
            load->editor.show(entry);
        }
    }
    // Cleared early, since write() returns at once while this is set.
    isAsking = false;
    if (insists) write();
}

void Cardpad::Private::countPages() {
    // Tabs are cut from the end: going from 3 pages to 1 removes index 1 twice. Without a load or
    // rows all tabs go.
    const int count = load && !load->form.sheet().rows.empty() ? pages->pages().count() : 0;
    while (tabs->count() > count) tabs->removeTab(count);
    while (tabs->count() < count) tabs->addTab(QString("第 %1 页").arg(tabs->count() + 1));
    tabs->updateGeometry();  // a hidden bar doesn't tell that it has grown
}

void Cardpad::RefreshSubSets() {
    p_->subSets->setVisible(ShowSubSets && p_->load);
    if (!ShowSubSets || !p_->load) return;
    // The grid gets its settings before list(), which reads them to choose the sets. The rows come
    // last by fillSubSets(), as list() only makes tabs.
    grid::Rowpad& rows = p_->subSets->rows();
    rows.setViewer(p_->load->settings);
    rows.ModuleCode = "CARD";
    rows.AllowEdit = rows.AllowRecordEdit = !p_->load->isLocked;
    rows.IsContractField = IsContractField;
    rows.UndoMode = UndoMode;
    rows.CodeColor = CodeColor;
    rows.GeneralColor = GeneralColor;
    p_->subSets->allow({MayAdd, MayInsert, MayDelete});
    p_->attempt([this] { p_->subSets->list(); });
    p_->fillSubSets();
}

void Cardpad::FocusTree() {
    p_->tree->setFocus();
}

void Cardpad::FocusSubSets(int by) {
    p_->subSets->step(by);
    p_->subSets->rows().setFocus();
}

void Cardpad::Private::fillSubSets() {
    if (!subSets->isHidden()) subSets->show(person);
    if (worksInSubSets()) announceUndo();  // other rows have no steps yet
}

// --- writing ---

bool Cardpad::Private::finish() {
    if (!load) return true;
    // takeOver() comes first, for text still in a box has to reach the record, and write() saves
    // from the record alone.
    load->editor.takeOver();
    return write();
}

// What isn't saved by now was refused, or its saving failed.
bool Cardpad::Private::mayGo() {
    if (!load) return true;
    // The grid commits first: if it refuses, the card isn't touched. Entries still typed after
    // finish() either need correcting, when the cursor goes to the first of them, or are given up
    // if the user agrees.
    if (!subSets->isHidden() && !subSets->rows().CommitEdit()) return false;
    const bool isMeant = finish();
    const std::vector<CardEntry>& entries = load->record.entries();
    const auto left = std::ranges::find_if(entries, &CardEntry::isTyped);
    if (left == entries.end()) return true;
    const int entry = int(left - entries.begin());
    if (!isMeant) return load->editor.goTo(entry), false;
    const QString typed = left->wrong ? *left->wrong : load->texts.text(left->field, left->value);
    if (desktop::mayGiveUp(&card, QString("“%1”的内容“%2”").arg(left->field.caption, typed))) {
        load->editor.giveUp();
        return true;
    }
    load->editor.goTo(entry);
    return false;
}

QString Cardpad::Private::nameOf(const PersonKey& who) const {
    if (isForUnits()) return load->codes.description("UN", who.unit);
    return cn()
        .value("select A0101 from " + load->settings.mainSet().name() + " where B0110=? and A0100=?",
               {who.unit, who.person})
        .toString();
}

// Needs at least one change, and takes the person from the first, as write() passes the changes of
// a single row.
QString Cardpad::Private::textOf(const QVector<common::Change>& changes) const {
    QStringList out;
    for (const common::Change& change : changes)
        out << stepText(load->texts, change.field, change.before, change.after);
    return nameOf(changes[0].row.person) + "：" + out.join("，");
}

// Each row by itself: one that fails holds up none of the others.
bool Cardpad::Private::write() {
    if (isAsking) return true;
    CardRecord& record = load->record;
    bool isTried = false, isMain = false, isMeant = true;
    QString outdated, lost;
    for (int row = 0; row < record.rowCount(); ++row) {
        // Rows without changes are passed over. If that goes for them all, write() ends without
        // reading the card again, which is also what stops the round of write() and refresh().
        const QVector<common::Change> changes = record.changes(row);
        if (changes.isEmpty()) continue;
        isTried = true;
        isMain |= changes[0].field.set == "A001";
        // Who typed it thought of another row, or of other rights.
        const auto lose = [&](const std::exception& error) {
            lost = QString::fromUtf8(error.what());
            for (int i = 0; i < record.count(); ++i) {
                if (record[i].row != row || !record[i].isTyped()) continue;
                lost += "“" + record[i].wrong.value_or(load->texts.text(record[i].field, record[i].value)) +
                        "”没有保存。";
                record.setStored(i, QVariant(record[i].stored));
            }
        };
        const QScopedValueRollback<bool> asking(isAsking, true);
        attempt([&] {
            try {
                // If the user declines, each changed entry of the row is marked as refused but
                // keeps its text, and the result false makes mayGo() lead back to it.
                if (!grid::mayIdentify(&card, load->settings, changes)) {
                    for (int i = 0; i < record.count(); ++i)
                        if (record[i].row == row && record[i].value != record[i].stored)
                            record.refuse(i, load->texts.text(record[i].field, record[i].value));
                    isMeant = false;
                    return;
                }
                const CardAct act = load->store.saveRow(record, row);
                if (card.UndoMode) history.add({textOf(changes), act});
                for (int i = 0; i < record.count(); ++i)
                    if (record[i].row == row && !record[i].wrong)
                        record.setStored(i, QVariant(record[i].value));
                if (!act.added) record.setRow(row, act.changes[0].row);
            } catch (const common::Replaced& error) {
                lose(error);
            } catch (const common::PlaceGone& error) {
                lose(error);
                // A host may answer this signal by calling the card, and write() would do nothing
                // while the flag is set.
                isAsking = false;
                emit card.PlaceGone();
            } catch (const common::Outdated& error) {
                // The typed value stays in the record here. Later refresh() shows this message or
                // asks about the field.
                outdated = QString::fromUtf8(error.what());
            }
        });
    }
    if (!isTried) return true;
    announceUndo();
    if (isMain) tree->UpdatePersonNode(person.unit, person.person);
    fillSubSets();
    refresh(outdated);
    if (!lost.isEmpty()) MsgBox(&card, lost, {}, Icon::Warning);
    return isMeant;
}

void Cardpad::Private::undo(int count) {
    // With UndoMode on, typed text that can be saved becomes the last step here, and so the first
    // to be taken back.
    finish();
    PersonKey changed;
    while (count-- > 0 && !history.done().isEmpty()) {
        // A copy, as history.undo() takes the step away. That is called only after takeBack()
        // succeeded, so a failed step stays in the list and ends the loop.
        const CardAct act = *history.done().last().act;
        if (!attempt([&] { load->store.takeBack(act); })) break;
        history.undo();
        changed = act.added ? act.added->person : act.changes[0].row.person;
    }
    announceUndo();
    if (changed.isEmpty()) return;
    card.OpenTemplate(changed.unit, changed.person);
    if (!isForUnits()) tree->UpdatePersonNode(changed.unit, changed.person);
    fillSubSets();
    // OpenTemplate() doesn't read again for the person already shown, so the card is read here.
    refresh();
}

void Cardpad::UndoEdit(int count) {
    if (p_->didInSubSets([](grid::Rowpad& rows) { rows.ShowUndoList(false); })) return;
    if (p_->load) p_->undo(count);
}

void Cardpad::ForgetEdits() {
    p_->history.clear();
    p_->announceUndo();
}

void Cardpad::ShowUndoList() {
    if (p_->didInSubSets([](grid::Rowpad& rows) { rows.ShowUndoList(true); }) || !p_->load) return;
    p_->finish();
    QStringList steps;
    for (const CardHistory::Step& step : p_->history.done()) steps << step.text;
    p_->undo(chooseSteps(this, steps, Way::Undo));
}

// --- records ---

// A new person goes where the chosen node of the tree is.
void Cardpad::Private::prepareRecords() {
    main.setViewer(load->settings);
    main.SetID = load->settings.mainSet().set();
    main.AllowRecordEdit = !load->isLocked;
    main.AddRecordValues = tree->NodePath();
}

void Cardpad::Private::dropEmpty() {
    subSets->rows().DropEmpty();  // an empty row of his would keep a newcomer
    if (!load || person.isEmpty() || records.newcomer() != person) return;
    finish();
    if (std::ranges::any_of(load->record.entries(), &CardEntry::isTyped)) return;  // he's being filled
    attempt([&] {
        for (const PersonKey& gone : records.removeEmpty()) removed(gone);
    });
}

// Only who stands on the card can have lost his name, by undo.
bool Cardpad::Private::settleNewcomer() {
    if (!load || person.isEmpty() || records.newcomer() != person) return true;
    dropEmpty();
    bool isSettled = true;
    attempt([&] {
        const std::optional<QStringList> held = records.heldWithoutName();
        if (!held) return;
        isSettled = grid::mayDeleteNameless(&card, *held);
        if (!isSettled) return load->editor.goTo(std::max(load->record.find("A0101"), 0));
        // A copy is needed: removed() takes a reference and empties person before it is done with
        // the key.
        const PersonKey gone = person;
        records.remove({gone, 0});
        removed(gone);
    });
    return isSettled;
}

// The group in which he stood is chosen in his place, and nobody stands on the card.
void Cardpad::Private::removed(const PersonKey& gone) {
    history.clear();
    announceUndo();
    if (gone == person) {
        load->record.setEntries({});  // nothing of him is left to save
        person = {};
        read();
        fillSubSets();
    }
    if (tree->CurrentA0100() == gone.person) tree->Locate(tree->SelectedNode()->parent->code);
    tree->RemoveNode(gone);
    emit card.RecordChanged();
}

bool Cardpad::SettleNewcomer() {
    return p_->settleNewcomer();
}

void Cardpad::DropEmpty() {
    p_->dropEmpty();
}

void Cardpad::Private::add(bool isBefore) {
    if (!load || !mayLeave()) return;
    prepareRecords();
    if (const QString refusal = records.addRefusal(); !refusal.isEmpty())
        return void(MsgBox(&card, refusal, {}, Icon::Warning));
    attempt([&] {
        std::optional<common::RowKey> before;
        // An insert without a person on the card has no row to go before, so it becomes an add.
        if (isBefore && !person.isEmpty())
            before = {person, common::Records(cn(), main.table()).currentId(person)};
        const PersonKey made = records.add({}, before).person;
        history.clear();  // as in the grid: what is taken back next isn't somebody else's
        // The tree needs the new node before OpenTemplate() tries to select it.
        tree->UpdatePersonNode(made.unit, made.person);
        card.OpenTemplate(made.unit, made.person);
        const std::vector<CardEntry>& entries = load->record.entries();
        const auto first =
            std::ranges::find_if(entries, [](const CardEntry& entry) { return entry.field.editable; });
        if (first != entries.end()) load->editor.goTo(int(first - entries.begin()));
    });
}

void Cardpad::AddRecord() {
    if (!p_->didInSubSets(&grid::Rowpad::AddRecord)) p_->add(false);
}

void Cardpad::InsertRecord() {
    if (!p_->didInSubSets(&grid::Rowpad::InsertRecord)) p_->add(true);
}

void Cardpad::DeleteRecord() {
    if (p_->didInSubSets(&grid::Rowpad::DeleteRecord)) return;
    if (!p_->load || p_->person.isEmpty()) return;
    p_->prepareRecords();
    if (const QString refusal = p_->records.removeRefusal(); !refusal.isEmpty())
        return void(MsgBox(this, refusal, {}, Icon::Warning));
    const PersonKey gone = p_->person;
    if (MsgBox(this, {.text = "将删除" + grid::quotedPerson(p_->nameOf(gone)) +
                              "的全部信息，包括所有子集和照片。删除后不能撤消，确定要删除吗？" +
                              p_->records.ordersOf(gone),
                      .title = {},
                      .icon = Icon::Question,
                      .buttons = Buttons::OkCancel,
                      .loses = true}) != Answer::Ok)
        return;
    p_->attempt([&] {
        p_->records.remove({gone, 0});
        p_->load->record.setEntries({});  // nothing of him is left to save
        p_->history.clear();
        p_->announceUndo();
        // The selection moves on before his node goes: to the next person, or to the first if
        // there is no next.
        if (!p_->tree->NextPeop()) p_->tree->FirstPeop();
        p_->tree->RemoveNode(gone);
        if (const TreeNode* node = p_->tree->SelectedNode()) p_->choose(*node);
    });
}

void Cardpad::FindRecord() {
    if (p_->load) p_->tree->FindNode();
}

// --- the present cell ---

bool Cardpad::Private::didInSubSets(const std::function<void(grid::Rowpad&)>& act) {
    // True means that the sub-sets took the command and the caller must do nothing more. The card
    // is read again whatever the command did.
    if (!worksInSubSets()) return false;
    act(subSets->rows());
    refresh();
    return true;
}

void Cardpad::Private::enter(const QString& text) {
    const int entry = load ? load->editor.current() : -1;
    // Nothing is entered without a current cell or in one that isn't editable. An empty text
    // clears the cell, which is how ClearField() works.
    if (entry < 0 || !load->record[entry].field.editable) return;
    if (const auto refusal = load->editor.enter(entry, text)) load->editor.tell(*refusal);
    load->editor.settle();
}

void Cardpad::ClearField() {
    if (!p_->didInSubSets(&grid::Rowpad::ClearCell)) p_->enter({});
}

void Cardpad::CopyCells() {
    if (p_->didInSubSets(&grid::Rowpad::CopyCells)) return;
    if (p_->load && p_->load->editor.current() >= 0) p_->load->editor.copy();
}

void Cardpad::CutCells() {
    if (p_->didInSubSets(&grid::Rowpad::CutCells)) return;
    CopyCells();
    ClearField();
}

void Cardpad::PasteCells() {
    if (p_->didInSubSets(&grid::Rowpad::PasteCells)) return;
    const int entry = p_->load ? p_->load->editor.current() : -1;
    const QString text = QApplication::clipboard()->text().trimmed();
    if (entry < 0) return;
    // A copied code that suits the cell's code class is entered as such; otherwise the text of the
    // clipboard is taken as if typed.
    const QString& codeClass = p_->load->record[entry].field.codeClass;
    p_->enter(grid::copiedCode(text, p_->load->codes, codeClass).value_or(text));
}

void Cardpad::CheckFields() {
    if (!p_->load) return;
    p_->finish();
    if (const auto refusal = CardStore::Check(p_->load->record, p_->load->texts))
        p_->load->editor.tell(*refusal);
    else
        MsgBox(this, "没有发现问题。", {});
}

// --- paper and files ---

void Cardpad::DoPrint(bool dialog) {
    // Edits are saved first, so that the paper shows the card as it was read after them.
    p_->finish();
    p_->pages->PrintReport(dialog);
}

void Cardpad::PrintView() {
    p_->finish();
    p_->pages->PrintPreview();
}

bool Cardpad::ExportData(const QString& file) {
    p_->finish();
    return p_->load && p_->pages->exportTo(file);
}

// --- media ---

QString Cardpad::GetMediaFields(QMap<int, QString>& titles) const {
    titles.clear();
    if (p_->load) p_->attempt([&] { titles = p_->media().titles(); });
    // Slots are strung together in rising order, as the map is sorted by key: 1, 3 and 5 give
    // "135".
    QString out;
    for (const int slot : titles.keys()) out += QString::number(slot);
    return out;
}

void Cardpad::LoadPhoto(QString& file, int slot) const {
    if (!p_->load) return;
    p_->attempt([&] {
        if (const QString written = p_->media().read(slot, file); !written.isEmpty()) file = written;
    });
}

void Cardpad::SavePhoto(const QString& file, const QString& title, int slot) {
    if (p_->load && p_->attempt([&] { p_->media().write(slot, file, title); })) p_->refresh();
}

void Cardpad::DeletePhoto(int slot) {
    if (p_->load && p_->attempt([&] { p_->media().clear(slot); })) p_->refresh();
}

// --- what is shown ---

QString Cardpad::CurrentB0110() const {
    return p_->person.unit;
}

QString Cardpad::CurrentA0100() const {
    return p_->person.person;
}

QString Cardpad::CurrentNodeKey() const {
    // Empty for no selection, the top node or a person: only groups have a key here.
    const TreeNode* node = p_->tree->SelectedNode();
    const bool isGroup = node && node->kind != TreeNode::Root && node->kind != TreeNode::Person;
    return isGroup ? node->key() : QString();
}

}  // namespace cards
