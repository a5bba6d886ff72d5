/*
 * Runs an entry card for one record at a time and swaps the whole inner state, a Load, whenever
 * set, person or input type changes. The host's members are only wishes: RefreshData and
 * ShowRecord compare them with the settings the Load was built with, then rebuild it or just read
 * other rows. Whatever would take typed values off the card passes mayGo first. Saving runs from
 * the editor through mayBeSaved and write to saved, which turns a new record into a stored one and
 * notes the step for Undo. History, colours and scroll area outlive a Load; record, boxes and
 * store go with it.
 */
#include "cards/Keyform.h"

#include <QApplication>
#include <QContextMenuEvent>
#include <QPointer>
#include <QScrollArea>
#include <QVBoxLayout>

#include "cards/CardColumns.h"
#include "cards/CardDialogs.h"
#include "cards/CardHistory.h"
#include "cards/CardRows.h"
#include "cards/ViewDialogs.h"
#include "cards/frmViewName.h"
#include "files/Log.h"
#include "grid/RowpadDialogs.h"
#include "grid/RowpadRecords.h"
#include "start/dlgProgress.h"

namespace cards {

using desktop::Answer;
using desktop::Buttons;
using desktop::Icon;
using desktop::MsgBox;

// One load of the card. The settings are those of the load, whatever the host has set since: a save goes to
// the record that stands on the card.
struct Keyform::Load : QObject {
    // Cn is dereferenced at once, so open() must have turned a null connection away before. Codes,
    // texts, view, record and editor build on each other, which ties the order of the members
    // below to this list.
    Load(const CardSettings& host, const QString& viewName)
        : settings(host),
          codes(*host.Cn, host.rights.DEP_TREE),
          texts(codes),
          view(host.NumberCn ? *host.NumberCn : *host.Cn, host.UserName),
          record(texts, view),
          editor(record, texts, view),
          store(settings) {
        // Made in the body because it needs the editor, which is declared after it; that order of
        // declaration is what lets the boxes outlive the editor on destruction.
        page = std::make_unique<CardColumns>(editor, record, view);
        if (common::isSetTable(settings.SetID + settings.TypeID))
            view.LoadParameters(viewName, settings.table().name());
        // The date format of the view counts only while viewing; the other input types pass none.
        editor.textOf = [this](const CardEntry& entry) {
            return cardText(texts, entry.field, entry.value,
                            settings.InputType == Viewing ? view.DateFormat : "");
        };
    }

    void fill();
    void fillNew();
    // One editable field is enough; a card without fields is not editable, so mayGo lets it go
    // without a question.
    bool isEditable() const {
        return std::ranges::any_of(record.entries(),
                                   [](const CardEntry& entry) { return entry.field.editable; });
    }
    // Same record, whatever the input type: going from Viewing to Editing keeps the row and the
    // field the user was at. Set and type compare without regard to case, the keys exactly.
    bool isOf(const CardSettings& host) const {
        return host.Cn == settings.Cn && host.SetID.compare(settings.SetID, Qt::CaseInsensitive) == 0 &&
               host.TypeID.compare(settings.TypeID, Qt::CaseInsensitive) == 0 &&
               host.B0110 == settings.B0110 && host.A0100 == settings.A0100 &&
               host.ChildSetID == settings.ChildSetID;
    }
    // With the input type equal too, a reload may carry over what is typed, so RefreshData asks
    // nothing.
    bool isSame(const CardSettings& host) const { return isOf(host) && host.InputType == settings.InputType; }

    CardSettings settings;
    common::CodeBook codes;
    common::FieldValues texts;
    clsViewParameters view;
    std::unique_ptr<CardColumns> page;  // has the boxes, so it goes after the editor
    CardRecord record;
    CardEditor editor;
    CardRows rows;
    CardStore store;
};

// A new record begins with its place.
void Keyform::Load::fillNew() {
    // Fields that this card doesn't show, and places that aren't known, are passed over.
    const auto put = [&](const char* field, const QString& value) {
        if (const int entry = record.find(field); entry >= 0 && !value.isEmpty())
            record.setStored(entry, value);
    };
    for (int i = 0; i < record.count(); ++i) record.setStored(i, {});
    // Id 0 marks a row that isn't stored yet; saved() replaces it after an insert.
    record.setRows({{settings.person(), 0}});
    // A new person takes his place from the node chosen in the tree. Without a node, and in
    // sub-sets, it comes from the host's B0110 and E0122, and the post stays empty.
    const bool isPerson = settings.isMainSet() && !settings.NodePath.isEmpty();
    put("B0110", isPerson ? settings.NodePath.unit : settings.B0110);
    put("E0122", isPerson ? settings.NodePath.department : settings.E0122);
    put("M9021", isPerson ? settings.NodePath.post : QString());
    // A new row of a person's sub-set shows whose it is; the name is read from the main set.
    if (!settings.isMainSet() && !settings.isForUnits())
        put("A0101",
            settings.Cn
                ->value("select A0101 from " + settings.table().main().name() + " where B0110=? and A0100=?",
                        {settings.B0110, settings.A0100})
                .toString());
}

void Keyform::Load::fill() {
    if (settings.InputType == Adding || settings.InputType == Batch)
        fillNew();
    else
        rows.fill(record), store.see(record);
    // Editing with no row leaves nothing to change, so the boxes are disabled. New records have no
    // row either and must stay open to typing.
    page->setEnabled(settings.InputType != Editing || rows.count() > 0);
}

struct Keyform::Private {
    explicit Private(Keyform& card) : card(card), scroll(new QScrollArea(&card)) {}

    Keyform& card;
    QScrollArea* scroll;
    // Owns nothing: a Load is freed by release() or by the destructor of the card. It's null
    // before the first open and after UnloadData, which the public methods check.
    QPointer<Load> load;
    CardHistory history;
    // Kept outside the Load, so that open() can give each new page the colours the host chose
    // earlier.
    QColor back, text;

    bool attempt(const std::function<void()>& step) {
        return desktop::attempt(&card, {}, step, Icon::Critical);
    }
    bool mayGo();
    // Puts the host's members back to what the card really shows, so a refused move leaves no
    // mismatch behind. If the host asked for another person and the user cancels, A0100 names the
    // former person again. Answers false for the caller to pass on.
    bool stay() {
        if (load) static_cast<CardSettings&>(card) = load->settings;
        return false;
    }
    std::optional<Refusal> refused(const CardSettings& settings) const;

    void open(const CardSettings& settings);
    void release();
    void readRows();
    void show();
    void focusFirst(int entry);
    void arrange() {
        if (load) load->page->arrange(scroll->viewport()->width());
    }

    bool mayBeSaved(bool isDraft = false);
    bool write();
    void tellConflicts(const common::Outdated& error);
    void saved(const CardAct& act);
    void showTotals();
    bool undoLast(bool& isWritten);
    bool mayTakeBack(const CardAct& act);
    void undoAct(const CardAct& act);
    void announceUndo() { emit card.UndoStateChanged(!history.done().isEmpty()); }
    void noteTyped(int entry, const QVariant& before);

    void addSettings(QMenu& menu);
    QString joined(const std::function<QString(const common::Field&)>& part) const;
};

Keyform::Keyform(QWidget* parent) : QWidget(parent), p_(std::make_unique<Private>(*this)) {
    auto* layout = new QVBoxLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->addWidget(p_->scroll);
    // The viewport is watched and not the card, because its width also changes when a scroll bar
    // comes or goes.
    p_->scroll->viewport()->installEventFilter(this);
    connect(qApp, &QApplication::focusChanged, this, [this](QWidget* before, QWidget* now) {
        // Only when the focus comes from outside; moving from box to box within the card is not
        // reported.
        if (now && isAncestorOf(now) && !(before && isAncestorOf(before))) emit GotFocus();
    });
}

Keyform::~Keyform() {
    // The page belongs to the Load, so the scroll area gives it up first. The QPointer frees
    // nothing, hence the explicit delete.
    p_->scroll->takeWidget();
    delete p_->load.data();
}

bool Keyform::eventFilter(QObject*, QEvent* event) {
    if (event->type() == QEvent::Resize) p_->arrange();
    return false;
}

// --- loading ---

// What the user has typed and not saved is his decision.
bool Keyform::Private::mayGo() {
    // Answers whether the present values may leave the card. The text still in the box is taken
    // over first, otherwise the last field typed would be missed by isChanged.
    if (!load || !load->isEditable()) return true;
    load->editor.takeOver();
    if (!load->record.isChanged()) return true;
    QStringList typed;
    // Text that couldn't become a value is listed as it was typed, so the user sees that it would
    // be lost too.
    for (const CardEntry& entry : load->record.entries())
        if (entry.isTyped())
            typed << entry.field.caption + "：" +
                         entry.wrong.value_or(load->texts.text(entry.field, entry.value));
    const Answer answer = MsgBox(&card, {.text = "是否存盘",
                                         .title = "存盘提示",
                                         .icon = Icon::Question,
                                         .buttons = Buttons::YesNoCancel,
                                         .names = typed,
                                         .counter = "项"});
    // Cancel stays. Yes goes on only if the save succeeded, so a refused value keeps the user at
    // the card.
    if (answer != Answer::No) return answer == Answer::Yes && card.SaveInformation();
    load->editor.giveUp();
    // The typing steps go with the values; undoing one later would put a discarded value back.
    history.forgetTyped();
    announceUndo();
    return true;
}

std::optional<Refusal> Keyform::Private::refused(const CardSettings& settings) const {
    // Concerns only new records of the main set. An empty department or post isn't checked; one
    // that is given must be among the units granted to the user.
    if (settings.InputType != Adding || !settings.isMainSet()) return std::nullopt;
    if (settings.isForUnits()) return Refusal{"在单位管理中，不能增加单位！", "信息提示"};
    const common::Granted units = settings.rights.units();
    for (const QString& code : {settings.NodePath.department, settings.NodePath.post})
        if (!code.isEmpty() && !units.has(code)) return Refusal{"没有部门或岗位的权限！", "信息提示"};
    return std::nullopt;
}

bool Keyform::RefreshData() {
    // No question when record and input type are the same, as open() then carries the typed values
    // into the new Load.
    if (!(p_->load && p_->load->isSame(*this)) && !p_->mayGo()) return p_->stay();
    if (const auto refusal = p_->refused(*this)) {
        MsgBox(this, refusal->text, refusal->title, refusal->icon);
        return p_->stay();
    }
    // Without the right to change this set the card still opens, but for viewing. The host is told
    // after open(), when the card already stands in its final state.
    const bool isLocked = InputType == Editing && !rights.T_Priv2.has(SetID);
    if (isLocked) {
        MsgBox(this, "您没有修改本指标集的权限", "权限不足", Icon::Warning);
        InputType = Viewing;
    }
    const bool isOpen = p_->attempt([this] { p_->open(*this); });
    if (isLocked) emit InputTypeChanged();
    return isOpen;
}

// Reads everything into a fresh Load before the old one is released, so an error while reading
// leaves the shown card in place. The settings passed in may be those of the present Load, as from
// SetupView; the fresh one takes a copy.
void Keyform::Private::open(const CardSettings& settings) {
    if (!settings.Cn) return release();
    const bool isSame = load && load->isSame(settings);
    // A view once chosen is kept over reloads, also for another record; the default of the
    // function serves only the first one.
    auto fresh =
        std::make_unique<Load>(settings, load ? load->view.ViewName : defaultView(settings.FunctionCode));
    fresh->record.setEntries(cardEntries(fresh->settings, fresh->view));
    fresh->rows.open(fresh->settings, fresh->record.entries());
    // For the same record the saved steps stay undoable and the row is found again by its id.
    // Typed steps go, since they hold entry numbers, and the fresh record may have other fields at
    // those numbers. Another record starts with an empty history.
    if (load && load->isOf(settings)) {
        fresh->rows.goToId(load->record.row().id);
        history.forgetTyped();
    } else {
        history.clear();
    }
    fresh->fill();
    if (isSame) fresh->record.keepTyped(load->record);

    const QWidget* focused = card.window()->focusWidget();  // also while a menu is open
    const bool hasFocus = focused && card.isAncestorOf(focused);
    // An untouched or just saved card that opens for a new record starts at its first field, not
    // at the one the user left.
    const bool isEmptied =
        (settings.InputType == Adding || settings.InputType == Batch) && load && !load->record.isChanged();
    int entry = -1;
    // Looked up by name, because the view may have changed the order or choice of fields since.
    if (load && load->isOf(settings) && !isEmptied && load->editor.current() >= 0)
        entry = fresh->record.find(load->record[load->editor.current()].field.name);
    // Who looks at a field and begins to edit means this one, if he may.
    if (!isSame && entry >= 0 && settings.InputType == Editing && !fresh->record[entry].field.editable)
        entry = -1;
    release();
    load = fresh.release();
    CardEditor& editor = load->editor;
    editor.makeBoxes(load->page.get());
    editor.showAll();
    // The focus proxy follows the user, so setFocus() on the card returns to the box he was in
    // last. The margins keep 60 pixels beside it and 40 above or below it in view.
    QObject::connect(&editor, &CardEditor::focused, load, [this](int at) {
        QLineEdit* box = load->editor.boxes()[size_t(at)];
        card.setFocusProxy(box);
        scroll->ensureWidgetVisible(box, 60, 40);
    });
    QObject::connect(&editor, &CardEditor::changed, load,
                     [this](int at, const QVariant& before) { noteTyped(at, before); });
    QObject::connect(&editor, &CardEditor::saveWanted, load, [this] { card.Save(); });
    QObject::connect(&editor, &CardEditor::passedLast, load, [this] {
        if (!load->settings.AutoSave || !load->isEditable()) return;
        if (MsgBox(&card, "是否存盘", "存盘提示", Icon::Question, Buttons::YesNo) == Answer::Yes) card.Save();
    });
    QObject::connect(&editor, &CardEditor::menuOpened, load, [this](QMenu* menu) { addSettings(*menu); });
    load->page->setColours(back, text);
    // From here the scroll area is the parent of a page that the Load also holds, which is why
    // release() and the destructor take it out again.
    scroll->setWidget(load->page.get());
    arrange();
    focusFirst(entry);
    // Only a card that had the focus gets it back, so a reload doesn't pull the keys away from the
    // host's tree. With the Tab reason a line edit selects its text, ready to be typed over.
    if (hasFocus && card.focusProxy()) card.focusProxy()->setFocus(Qt::TabFocusReason);
    announceUndo();
}

// A load may end while one of its boxes still handles the key that ended it.
void Keyform::Private::release() {
    if (!load) return;
    // The proxy is a box of the page that goes now.
    card.setFocusProxy(nullptr);
    scroll->takeWidget();
    load->page->setParent(nullptr);
    load->page->hide();
    load->disconnect();
    load->deleteLater();
    // The object lives on until the event loop deletes it, but the checks for a load have to fail
    // from here on.
    load = nullptr;
}

// The unit of a new person comes first when the tree hasn't given it; else what stands behind the place.
void Keyform::Private::focusFirst(int entry) {
    // An entry of 0 or more is kept. Otherwise the first editable field is taken, passing over the
    // three place fields unless one stands first and is empty. With a filled B0110, then E0122,
    // M9021 and A0101, that's entry 3; with B0110 empty it's 0. If nothing fits, the first box
    // serves. This sets only the proxy; open() moves the focus itself.
    const CardRecord& record = load->record;
    const auto isNext = [&](int i) {
        const bool isPlace = QStringList{"B0110", "E0122", "M9021"}.contains(record[i].field.name);
        return record[i].field.editable && (!isPlace || (i == 0 && !record[i].value.isValid()));
    };
    for (int i = 0; i < record.count() && entry < 0; ++i)
        if (isNext(i)) entry = i;
    if (record.count() > 0) card.setFocusProxy(load->editor.boxes()[size_t(std::max(entry, 0))]);
}

// As they are in the database now; the one on the card stays the present one, also where somebody moved it.
void Keyform::Private::readRows() {
    common::RowKey row = load->record.row();
    load->rows.open(load->settings, load->record.entries());
    // The id of a row can have changed while its mark stays, so the present id is sought by the
    // mark. The inner assignment also renews the local copy, which goToId needs below. After
    // ShowRecord the row on the card may be another person's, and then it isn't looked up.
    if (row.mark != 0 && row.person == load->settings.person())
        if (const int id = common::findShown(*load->settings.Cn, load->settings.table(), row))
            load->record.setRow(0, {row.person, row.id = id, row.mark});
    load->rows.goToId(row.id);
}

void Keyform::Private::show() {
    load->fill();
    load->editor.showAll();
}

// The quick way to another record: with the same set, type and input type the Load and its boxes
// stay and only the rows are read anew. Other cases, and new records, go through RefreshData.
bool Keyform::ShowRecord() {
    if (!p_->load || InputType != p_->load->settings.InputType || InputType == Adding || InputType == Batch ||
        SetID.compare(p_->load->settings.SetID, Qt::CaseInsensitive) != 0 ||
        TypeID.compare(p_->load->settings.TypeID, Qt::CaseInsensitive) != 0)
        return RefreshData();
    if (p_->load->isOf(*this)) return true;
    if (!p_->mayGo()) return p_->stay();
    // These go into the settings of the Load too, as readRows and a later save work from those and
    // not from the host's members.
    p_->load->settings.B0110 = B0110;
    p_->load->settings.A0100 = A0100;
    p_->load->settings.ChildSetID = ChildSetID;
    p_->history.clear();
    p_->announceUndo();
    return p_->attempt([this] {
        p_->readRows();
        p_->show();
    });
}

// What is typed stays on the card and can still be saved; only the way back is dropped.
void Keyform::ForgetEdits() {
    p_->history.clear();
    p_->announceUndo();
}

// A batch stays a batch. mayGo comes before the input type changes; when RefreshData asks again,
// the record has no changes left, so the user sees one question at most.
void Keyform::NewRecord() {
    if (!p_->load || !p_->mayGo()) return;
    if (InputType != Batch) InputType = Adding;
    RefreshData();
}

// Asks before it writes, and also answers true when the user throws his changes away.
bool Keyform::CommitEdit() {
    return p_->mayGo();
}

bool Keyform::UnloadData() {
    if (!p_->mayGo()) return false;
    p_->release();
    p_->history.clear();
    return true;
}

bool Keyform::GetTop() const {
    return p_->load && p_->load->rows.place() > 0;
}

// Places count from 0: at place 2 of 3 rows, 2 + 1 < 3 fails and there is no next one.
bool Keyform::GetNext() const {
    return p_->load && p_->load->rows.place() + 1 < p_->load->rows.count();
}

// The direction also serves as an index into the places below, so its values must run first,
// previous, next, last.
bool Keyform::RsMove(Direction direction) {
    if (!(direction <= Previous ? GetTop() : GetNext()) || !p_->mayGo()) return false;
    return p_->attempt([&] {
        p_->readRows();
        CardRows& rows = p_->load->rows;
        const int last = rows.count() - 1;
        const int places[]{0, rows.place() - 1, rows.place() + 1, last};
        // The rows were read again, and others may have deleted some meanwhile. From place 1 of 3,
        // with the last row gone, the next would be 2 and is held at 1.
        rows.goTo(std::clamp(places[direction], 0, last));
        // Saved steps stay, since undoAct goes back to their row by its id.
        p_->history.forgetTyped();
        p_->announceUndo();
        p_->show();
    });
}

// --- saving ---

bool Keyform::SaveInformation() {
    // Saves without a word on success; Save() adds the check of the fields and the messages. An
    // unchanged record counts as saved when editing, while a new one with nothing filled in is
    // refused.
    if (!p_->load || !p_->load->isEditable() || !p_->load->editor.finish()) return false;
    if (!p_->mayBeSaved()) return false;
    if (p_->load->record.isChanged()) return p_->write();
    if (p_->load->settings.InputType == Editing) return true;
    MsgBox(this, "还没有填写任何内容。", {});
    return false;
}

bool Keyform::SaveDraft() {
    if (!p_->load || !p_->load->isEditable()) return true;
    if (!p_->load->editor.finish()) return false;
    if (!p_->load->record.isChanged()) return true;
    // Without a name, or on a card that doesn't show one, the user decides through mayGo. With a
    // name the draft is written without a question, under what the store asks of a draft.
    if (GetFieldValue("A0101").isEmpty()) return p_->mayGo();
    return p_->mayBeSaved(true) && p_->write();
}

bool Keyform::Private::mayBeSaved(bool isDraft) {
    const auto refusal = load->store.refusal(load->record, isDraft);
    // Handed back to the host whether the record is refused or not.
    card.EnteredAfter2005 = load->settings.EnteredAfter2005;
    card.EnteredAfter2006 = load->settings.EnteredAfter2006;
    if (refusal) load->editor.tell(*refusal);
    // Where the numbers come from another database this is a copy, which its host looks through.
    if (refusal || load->settings.NumberCn ||
        grid::mayIdentify(&card, load->settings, load->record.changes()))
        return !refusal;
    // A card without C0139 goes to its first field instead, as find answers -1 there.
    load->editor.goTo(std::max(load->record.find("C0139"), 0));
    return false;
}

// Each failure is told here and answered with false, so callers add no message of their own. The
// handlers are tried in order, so the general std::exception has to come last.
bool Keyform::Private::write() {
    try {
        const auto save = [this] { return load->store.save(load->record); };
        const bool isForAll = load->settings.InputType == Batch;
        saved(isForAll ? start::withProgress("正在增加记录...", &card, save) : save());
        return true;
    } catch (const common::Outdated& error) {
        attempt([&] { tellConflicts(error); });
    } catch (const common::PlaceGone& error) {
        // The codes held by the Load are out of date, so they are dropped before the boxes are
        // written again.
        load->codes.forget();
        load->editor.showAll();
        MsgBox(&card, QString::fromUtf8(error.what()), {}, Icon::Warning);
        emit card.PlaceGone();
        // After the signal, because the host renews its rights while handling it; the Load would
        // otherwise keep its own older copy.
        load->settings.rights = card.rights;  // they name the new codes
    } catch (const ado::Error& error) {
        const QString text = desktop::wordsOf(error);
        files::log("Card: " + text);
        if (error.number() == tsql::DuplicateKey)
            MsgBox(&card, "此关键字的数据已经存在", "存盘", Icon::Critical);
        else
            MsgBox(&card, "存盘错误\n错误描述：" + text, "存盘错误", Icon::Critical);
    } catch (const std::exception& error) {
        MsgBox(&card, QString::fromUtf8(error.what()), {}, Icon::Warning);
    }
    return false;
}

// Who has seen what others wrote meanwhile decides by saving once more.
void Keyform::Private::tellConflicts(const common::Outdated& error) {
    readRows();
    const bool isReplaced = dynamic_cast<const common::Replaced*>(&error);
    QStringList found;
    // Fields can be compared only if the very row of the card was found again; else just the text
    // of the error is shown.
    if (load->rows.id() == load->record.row().id && load->rows.id() != 0) {
        for (int i = 0; i < load->record.count(); ++i) {
            const common::Field& field = load->record[i].field;
            // Compared before rebase, which replaces the stored value. When the whole record was
            // replaced, each field that differs is named, not only those that rebase reports.
            const bool isOther = load->record[i].stored != load->rows.value(i);
            if (!load->record.rebase(i, load->rows.value(i)) && !(isReplaced && isOther)) continue;
            found << QString("“%1”已被其他人改为“%2”。")
                         .arg(field.caption, load->texts.text(field, load->rows.value(i)));
        }
        load->store.see(load->record);
    }
    load->editor.showAll();
    MsgBox(&card,
           found.isEmpty() ? QString::fromUtf8(error.what())
                           : found.join('\n') + "\n再次保存，将保存您填写的内容。",
           {}, Icon::Warning);
}

// Those that followed the amounts on the card.
void Keyform::Private::showTotals() {
    attempt([this] {
        readRows();
        // Runs after a save. If the row isn't there any more, the card keeps what it shows.
        if (load->rows.id() != load->record.row().id) return;
        for (int i = 0; i < load->record.count(); ++i) {
            if (load->record[i].value == load->rows.value(i)) continue;
            // Set as stored, so an amount worked out by the database doesn't count as typed and
            // mayGo won't ask about it.
            load->record.setStored(i, load->rows.value(i));
            load->editor.show(i);
        }
        load->store.see(load->record);
    });
}

void Keyform::Private::saved(const CardAct& act) {
    CardRecord& record = load->record;
    const bool isBatch = load->settings.InputType == Batch;
    // What was typed is now what is stored, so isChanged answers false. The value is copied first
    // because setStored writes to the entry it comes from.
    for (int i = 0; i < record.count(); ++i) record.setStored(i, QVariant(record[i].value));
    if (act.added) {
        // It's no new record any more: a second save changes it.
        record.setRows({{act.added->person, act.added->id}});
        load->settings.InputType = Editing;
        card.B0110 = load->settings.B0110 = act.added->person.unit;
        if (!load->settings.isForUnits()) card.A0100 = act.added->person.person;
    } else if (!act.changes.isEmpty()) {  // his unit may have got another code
        record.setRow(0, act.changes[0].row);
        card.B0110 = load->settings.B0110 = act.changes[0].row.person.unit;
    }
    if (!isBatch) showTotals();
    // Records added as a batch are not noted, so Undo can't take them back.
    if (!isBatch && load->settings.UndoMode) {
        const QString unit = load->codes.description("UN", card.B0110);
        history.add(
            {act.added ? unit + "增加人员,人员编号为： " + card.A0100 : "将视图界面的值修改保存到数据库",
             act});
        announceUndo();
    }
    if (isBatch || act.added) emit card.InputTypeChanged();
}

bool Keyform::Save() {
    if (!p_->load || p_->load->settings.InputType == Viewing) return false;
    // Read before the save, which may change the input type of the Load.
    const bool isBatch = p_->load->settings.InputType == Batch;
    // Check reads the record, so the text in the box has to be there first.
    if (!p_->load->editor.finish()) return false;
    if (p_->load->settings.AutoFieldCheck)
        if (const auto refusal = CardStore::Check(p_->load->record, p_->load->texts))
            return p_->load->editor.tell(*refusal), false;
    if (!SaveInformation()) return false;
    isBatch ? MsgBox(this, "增加完毕！", "批量增加") : MsgBox(this, p_->load->settings.SavedText, "存盘");
    emit DataSaved();
    return true;
}

// --- undo ---

void Keyform::Private::noteTyped(int entry, const QVariant& before) {
    const common::Field& field = load->record[entry].field;
    const QVariant& after = load->record[entry].value;
    // The empty second member marks a typed step; undoLast tells it by that from a saved one.
    if (load->settings.UndoMode)
        history.add({stepText(load->texts, field, before, after), {}, entry, before, after});
    announceUndo();
    if (field.isNumber() || field.isDate())
        emit card.FieldCalculate(field.name, load->texts.text(field, after));
}

bool Keyform::Undo(bool pick) {
    if (!p_->load) return false;
    // Otherwise text still in the box would be missing from the steps offered.
    p_->load->editor.takeOver();
    QStringList steps;
    for (const CardHistory::Step& step : p_->history.done()) steps << step.text;
    // Without the list it's one step, or none if nothing was done; then the loop doesn't run and
    // the answer is false.
    const int count = pick ? chooseSteps(this, steps, Way::Undo) : int(std::min<qsizetype>(steps.size(), 1));
    int done = 0;
    bool isWritten = false;
    while (done < count && p_->undoLast(isWritten)) ++done;
    p_->announceUndo();
    if (isWritten) emit DataSaved();
    // False also when only some steps went back: with three chosen and the second refused, one is
    // undone and the answer is still false.
    return done > 0 && done == count;
}

bool Keyform::Private::undoLast(bool& isWritten) {
    // A copy, since history.undo() changes the list it comes from.
    const CardHistory::Step step = history.done().last();
    if (step.act) {
        // The database goes first. If the user declines or the store fails, history and card stay
        // as they were and the step can be tried again.
        if (!mayTakeBack(*step.act) || !attempt([&] { load->store.takeBack(*step.act); })) return false;
        history.undo();
        undoAct(*step.act);
        isWritten = true;
    } else {
        load->record.setValue(step.entry, step.before);
        load->editor.show(step.entry);
        history.undo();
    }
    return true;
}

// A saved record may have left the card for the next new one, so nobody sees what would go.
bool Keyform::Private::mayTakeBack(const CardAct& act) {
    if (!act.added) return true;
    const common::SetTable set(act.set, load->settings.TypeID);
    const bool isPerson = set.isMain() && !set.isOfUnits();
    // A row that still stands on the card is seen by the user, so it goes without a question. For
    // an added person he is always asked, by name; for other rows their values are listed.
    if (!isPerson && load->record.row() == *act.added) return true;
    const QStringList held = isPerson ? QStringList() : grid::valuesOf(load->settings, set, *act.added);
    QString added = "记录";
    if (isPerson)
        added = "“" +
                load->settings.Cn
                    ->value("select A0101 from " + set.name() + " where B0110=? and A0100=?",
                            {act.added->person.unit, act.added->person.person})
                    .toString()
                    .trimmed() +
                "”";
    return MsgBox(&card, {.text = "将删除刚才增加的" + added + "。是否继续？",
                          .title = {},
                          .icon = Icon::Question,
                          .buttons = Buttons::OkCancel,
                          .loses = true,
                          .names = held,
                          .counter = "项"}) == Answer::Ok;
}

// A new record that still stands on the card is to be saved again; nothing that was typed goes. A changed one
// comes onto the card, so that everybody sees what he takes back.
void Keyform::Private::undoAct(const CardAct& act) {
    const bool isPerson = load->settings.isMainSet();
    // The number belonged to the person just deleted, so neither the host nor the Load may go on
    // naming him.
    if (act.added && isPerson) card.A0100 = load->settings.A0100 = QString();
    if (act.added && load->record.row() == *act.added) {
        load->record.becomeNew();
        // Host and Load change together, otherwise ShowRecord would take them for different and
        // open anew.
        load->settings.InputType = card.InputType = cards::Adding;
    } else if (load->settings.InputType != cards::Adding) {
        attempt([&] {
            readRows();
            // Before show(), which fills the card from the present row.
            if (!act.changes.isEmpty()) load->rows.goToId(act.changes[0].row.id);
            show();
        });
    }
}

// Puts values back into the cells only; nothing reaches the database until the next save.
bool Keyform::Redo(bool pick) {
    if (!p_->load) return false;
    QStringList steps;
    for (const CardHistory::Step& step : p_->history.undone()) steps << step.text;
    const int count = pick ? chooseSteps(this, steps, Way::Redo) : int(std::min<qsizetype>(steps.size(), 1));
    for (int i = 0; i < count; ++i) {
        const CardHistory::Step step = p_->history.undone().last();
        p_->load->record.setValue(step.entry, step.after);
        p_->load->editor.show(step.entry);
        p_->history.redo();
    }
    p_->announceUndo();
    return count > 0;
}

// --- view ---

void Keyform::SetupView() {
    // The dialog works on the view of the Load, and open() takes the name of the view from there.
    if (p_->load && p_->mayGo() && frmViewName(p_->load->view, p_->load->settings, this).choose())
        p_->attempt([this] { p_->open(p_->load->settings); });
}

void Keyform::Private::addSettings(QMenu& menu) {
    clsViewParameters& view = load->view;
    // The settings need a named view that allows the menu, and the host's consent as well.
    if (view.ViewName.isEmpty() || view.MayPopup != 1 || !load->settings.MayPopupMnu) return;
    const auto add = [&](QMenu* where, const char* caption,
                         std::function<bool(QWidget*, clsViewParameters&)> window) {
        where->addAction(caption, &card, [this, window = std::move(window)] {
            // The window changes the view first; only if it answers true is the card opened anew.
            // The settings are the same then, so typed values are carried over.
            if (load && window(&card, load->view)) attempt([this] { open(load->settings); });
        });
    };
    if (!menu.isEmpty()) menu.addSeparator();
    add(&menu, "字体设置", editFont);
    add(&menu, "颜色设置", editColours);
    menu.addAction("视图设置", &card, &Keyform::SetupView);
    QMenu* sides = menu.addMenu("对齐方式");
    add(sides, "左对齐",
        [](QWidget* parent, clsViewParameters& view) { return editAlignment(parent, view, false); });
    add(sides, "右对齐",
        [](QWidget* parent, clsViewParameters& view) { return editAlignment(parent, view, true); });
    add(&menu, "行列设置", editRowsAndColumns);
    add(&menu, "操作设置", editOperation);
    add(&menu, "有效性设置", editValidity);
    add(&menu, "显示设置", editDisplay);
    add(&menu, "指标设置", [this](QWidget* parent, clsViewParameters& view) {
        // Here the user is asked first, because a field that leaves the card would take its typed
        // value along.
        return mayGo() && editFields(parent, view, load->settings);
    });
}

void Keyform::contextMenuEvent(QContextMenuEvent* event) {
    QMenu menu;
    // Menus of the boxes get the same items through menuOpened; this one serves the rest of the
    // card.
    if (p_->load) p_->addSettings(menu);
    if (!menu.isEmpty()) menu.exec(event->globalPos());
}

void Keyform::SetBackColor(int colour) {
    p_->back = grid::colourOf(colour);
    if (p_->load) p_->load->page->setColours(p_->back, p_->text);
}

void Keyform::SetForeColor(int colour) {
    p_->text = grid::colourOf(colour);
    if (p_->load) p_->load->page->setColours(p_->back, p_->text);
}

// --- for hosts ---

QString Keyform::SelectField() const {
    return p_->load ? p_->load->rows.SelectField() : QString();
}

// The four lists made here have one part for each field in the order of the card, empty parts
// included, so a host can match them by position.
QString Keyform::Private::joined(const std::function<QString(const common::Field&)>& part) const {
    QStringList out;
    if (load)
        for (const CardEntry& entry : load->record.entries()) out << part(entry.field);
    return out.join("&&%%");
}

QString Keyform::SelectFieldDes() const {
    return p_->joined([](const common::Field& field) { return field.caption; });
}
QString Keyform::SelectFieldCode() const {
    return p_->joined([](const common::Field& field) { return field.codeClass; });
}
QString Keyform::SelectFieldDec() const {
    return p_->joined([](const common::Field& field) { return QString::number(field.decimals); });
}
QString Keyform::SelectFieldType() const {
    return p_->joined([](const common::Field& field) { return common::dictionaryType(field.type); });
}

QString Keyform::GetFieldValue(const QString& field) const {
    const int entry = p_->load ? p_->load->record.find(field) : -1;
    if (entry < 0) return {};
    const CardEntry& at = p_->load->record[entry];
    const QString text = p_->load->editor.textOf(at);
    // A coded value comes as class, code and text: class "AX", code "1" and text "X" give "AX1:X".
    // A coded field without a value therefore still gives "AX:" and not an empty string.
    return at.field.isCoded() ? at.field.codeClass + at.value.toString() + ":" + text : text;
}

void Keyform::LetFieldValue(const QString& field, const QString& value) {
    const int entry = p_->load ? p_->load->record.find(field) : -1;
    // Coded fields are left alone, since a computed text is no code.
    if (entry < 0 || p_->load->record[entry].field.isCoded()) return;
    const QVariant before = p_->load->record[entry].value;
    // enter() answers true when it did not accept the value; then the former one is put back and
    // the user is told.
    if (!p_->load->editor.enter(entry, value)) return;
    p_->load->record.setValue(entry, before);
    p_->load->editor.show(entry);
    MsgBox(this, "生成" + p_->load->record[entry].field.caption + "的值" + value + "不合法！", "提示信息");
}

void Keyform::clearFieldToEmpty() {
    const int entry = p_->load ? p_->load->editor.current() : -1;
    // Goes the way of typed input, so the emptied field is checked and noted like any other entry.
    if (entry >= 0 && p_->load->record[entry].field.editable) p_->load->editor.enter(entry, {});
}

}  // namespace cards
