/*
 * Runs a grid of records for a host: it loads rows, follows the current one, and carries out
 * typing, clipboard, undo, adding, moving, deleting and output. ShowData copies the host's
 * settings into Private::shown, and the commands work with that copy until the next ShowData. The
 * editing commands finish an open edit first, then go through Private::run, which admits one act
 * at a time and turns exceptions into messages. After a change the rows are read again, for single
 * persons where that is enough, and signals tell the host the current row, the state and the
 * edited persons.
 */
#include "grid/Rowpad.h"

#include <QApplication>
#include <QDir>
#include <QKeyEvent>
#include <QMetaMethod>
#include <QScopeGuard>
#include <QScopedValueRollback>
#include <QStandardPaths>
#include <QTimer>
#include <QVBoxLayout>

#include "common/Categories.h"
#include "common/MediaStore.h"
#include "common/Records.h"
#include "desktop/Messages.h"
#include "desktop/Programs.h"
#include "files/Log.h"
#include "grid/RowpadClipboard.h"
#include "grid/RowpadColumns.h"
#include "grid/RowpadDialogs.h"
#include "grid/RowpadOutput.h"
#include "grid/RowpadRecords.h"
#include "grid/RowpadView.h"
#include "start/Background.h"
#include "start/dlgProgress.h"

namespace grid {

using desktop::Icon;
using desktop::MsgBox;

// What the public methods work with. Members are made in the order of their declaration, so shown
// has to stand before model and records, and model before view, which are made from them.
struct Rowpad::Private {
    explicit Private(Rowpad& grid)
        : grid(grid), model(shown, grid, grid), records(shown, grid), view(model, grid, &grid) {
        rest.setSingleShot(true);
        rest.setInterval(1000);
        connect(&rest, &QTimer::timeout, &grid, [this] { readRest(); });
        again.setSingleShot(true);
        again.setInterval(moment);
        connect(&again, &QTimer::timeout, &grid, [this] { model.showAgain(); });
        // Queued, so the model has finished what it was doing when the timer starts. Each further
        // signal starts the 200 ms anew, and many waiting rows lead to one repainting.
        connect(&model, &RowpadModel::waiting, &again, qOverload<>(&QTimer::start), Qt::QueuedConnection);
        toRead.setSingleShot(true);
        connect(&toRead, &QTimer::timeout, &grid, [this] { readGone(); });
        // Keys stay in this list after the rows were read again, until show() or a changed unit
        // empties it. A row that is still not there is therefore asked for once and not with each
        // painting.
        connect(&model, &RowpadModel::gone, &grid, [this](int row) {
            const RowKey key = model.rows().key(row);
            if (gone.contains(key)) return;  // to read it again was of no use
            gone << key;
            toRead.start(moment);
        });
    }

    Rowpad& grid;
    RowpadSource shown;  // since the host loaded
    RowpadModel model;
    RowpadRecords records;
    RowpadView view;
    RowpadColumns columns;
    QHash<QString, int> widths;         // as shown now, by field
    QString columnsOf;                  // set, category and module that "columns" was read for
    QTimer rest;                        // the rows below the screen are read when the user stays at a list
    QTimer again;                       // rows that couldn't be read while others worked
    static constexpr int moment = 200;  // milliseconds
    QTimer toRead;                      // persons whose rows somebody else deleted or moved
    QVector<RowKey> gone;               // what stood there
    static constexpr int rowsOnScreen = 40;
    start::Background reader;
    std::optional<RowKey> moved;
    common::PersonKey front;           // whom the host knows as the current one
    int contested = 0;                 // the edit whose value somebody else changed meanwhile
    std::pair<int, QString> declined;  // the edit and the text that the user didn't insist on
    bool busy = false;

    // A grid that shows no set may lack a connection, too.
    bool isReady() { return !model.columns().empty() && view.finishEdit(); }
    // One newcomer after the other; where an empty one goes, the next one takes his place.
    bool mayAdd() {
        // isReady decides both cases: a grid that isn't ready says no, a sub-set that is ready
        // says yes, since only a main set has newcomers.
        if (!isReady() || !shown.table().isMain()) return isReady();
        const Place place = grid.Position();
        if (!grid.SettleNewcomer()) return false;
        // Settling may have removed the current row. InsertRecord needs one to insert before, so
        // the former place is taken again.
        if (row() < 0 && place.row > 0) grid.RestorePosition(place);
        return true;
    }

    // Runs an act of the user; its failure is told and changes nothing. A second one waits until the first is
    // done.
    bool run(const std::function<void()>& act) {
        // An act that comes while another runs isn't kept for later: it gets false and does
        // nothing. Steps inside an act therefore call tried and not run.
        if (busy) return false;
        busy = true;
        const auto done = qScopeGuard([this] { busy = false; });
        return tried(act);
    }
    bool tried(const std::function<void()>& act) {
        try {
            act();
            return true;
        } catch (const start::Stopped& stop) {
            tell(QString::fromUtf8(stop.what()));
            return false;
        } catch (const common::Replaced& change) {
            // Within a tried of its own, so that a failure to read the rows is told by itself and
            // the user still hears what was changed.
            tried([&] { readAgain({change.row.person}, change.row); });
            tell(QString::fromUtf8(change.what()));
            return false;
        } catch (const common::PlaceGone& refusal) {
            tell(QString::fromUtf8(refusal.what()));
            emit grid.PlaceGone();
            return false;
        } catch (const std::exception& error) {
            tell(desktop::wordsOf(error), Icon::Critical);
            return false;
        }
    }
    void tell(const QString& text, Icon icon = Icon::Warning) { MsgBox(&grid, text, {}, icon); }

    // Goes through all rows as the list shows them, and so in the window's thread. The user can stop it.
    void goThrough(const char* message, const std::function<void(const TellDone&)>& work) {
        start::dlgProgress window(message, &grid);
        window.setPatience(150);
        // Also when the work throws or is stopped, or the host's progress display would stay where
        // it was.
        const auto end = qScopeGuard([this] { emit grid.Progress(100); });
        QElapsedTimer told;
        told.start();
        work([&](int done, int all) {
            constexpr int moment = 20;  // milliseconds
            // At most one report in 20 ms, so that telling doesn't take longer than the work on
            // many small rows.
            if (!told.hasExpired(moment)) return;
            told.start();
            // In 64 bits: 100 times the row would pass the range of an int from about 21.5 million
            // rows on.
            emit grid.Progress(int(100LL * done / all));
            window.advance(done, all);
        });
    }

    int row() const {
        // Lines of the view include headings and rows don't, so the number has to be converted; -1
        // means that no row is current.
        const QModelIndex here = view.current();
        return here.isValid() ? model.rowAt(here.row()) : -1;
    }
    RowKey key() const { return row() < 0 ? RowKey{} : model.rows().key(row()); }
    QString columnsKey() const { return shown.UserName + shown.ModuleCode + shown.SetID + shown.TypeID; }
    bool hasItsColumns() const { return columnsOf == columnsKey(); }

    // Whom a place names, which may be older than the code of his unit.
    RowKey present(RowKey named, int row) const {
        // The database is asked only when another person stands in that row now; otherwise the
        // named key is still good.
        if (named.person != model.rows().key(row).person)
            named.person = common::Records(*shown.Cn, shown.table()).present(named.person);
        return named;
    }

    void announceRow() {
        const common::PersonKey here = key().person, former = std::exchange(front, here);
        // The user has just left the person he added. Settling may ask a question and read rows,
        // so it waits until the change of the current row is over.
        if (here != former && former == records.newcomer() && !former.isEmpty())
            QMetaObject::invokeMethod(
                &grid, [this] { leftNewcomer(); }, Qt::QueuedConnection);
        emit grid.RowChanged(row() + 1, here.unit, here.person);
        announceState();
    }
    void announceState() { emit grid.StateChanged(grid.MayDelete() ? 0 : 1, model.rows().count()); }
    void leftNewcomer() {
        // Checked again, as the user may have gone back to the newcomer or begun to type before
        // this call came.
        if (front != records.newcomer() && !view.isEditing()) grid.SettleNewcomer();
    }
    // Rows beside a moved one may get new numbers, and former changes name the old ones.
    void forgetActs() {
        model.editor().forgetActs();
        announceUndo();
    }
    void announceUndo() { emit grid.UndoStateChanged(!model.editor().acts().isEmpty()); }

    void readRest();
    void endEdit();
    void giveUp(const QString& why);
    void load();
    void loadPersons(const QVector<common::PersonKey>& persons);
    void readAgain(const QVector<common::PersonKey>& persons, const RowKey& meant = {});
    void readGone();
    void show();
    void goTo(int row, int column = -1);
    void goTo(const RowKey& key, int column = -1);
    QString write(int row, int column, Change& change, const QString& text, bool isByEnter);
    void change(const char* message, const std::function<void()>& work);
    void tellEdited(const QVector<common::PersonKey>& persons);
    void makeRoom(const QStringList& fields, int row, int count);
    void writeAll(const QVector<Change>& changes, const QString& title);
    void copy();
    void paste();
    void empty(const QString& title);
    void addRecord(bool before);
    void goToAdded(const RowKey& added, int column);
    void showWithout(const QVector<common::PersonKey>& persons);
    RowpadOutput output() const;
    QString setName() const;
    QString whose(int row) const;
    QString telling(int row) const;
    common::MediaStore media() const;
};

// --- loading ---

Rowpad::Rowpad(QWidget* parent) : QWidget(parent), p_(std::make_unique<Private>(*this)) {
    auto* layout = new QVBoxLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->addWidget(&p_->view);
    setFocusProxy(&p_->view);
    connect(&p_->view, &RowpadView::currentChanged, this,
            [this](const QModelIndex& now, const QModelIndex& before) {
                // A move to another column of the same row is no news for the host.
                if (now.row() == before.row()) return;
                try {
                    p_->announceRow();
                } catch (const std::exception& error) {  // a row far below that was never read
                    emit p_->model.unreadable(desktop::wordsOf(error));
                }
            });
    connect(&p_->view, &RowpadView::clicked, this, [this](int button, const QPoint& position) {
        emit PointerClick(button, position);
        p_->announceState();
    });
    connect(&p_->view, &RowpadView::keyPressed, this, &Rowpad::handleKey);
    connect(&p_->view, &RowpadView::entered, this, &Rowpad::GotFocus);
    // change and refusal are references, and the view reads them when the signal returns. The
    // connection has to stay a direct one; a queued one would answer too late.
    connect(&p_->view, &RowpadView::typed, this,
            [this](int row, int column, Change& change, const QString& text, bool isByEnter,
                   QString& refusal) { refusal = p_->write(row, column, change, text, isByEnter); });
    // These are the widths that the user has set. They're kept apart from the ones shown, and
    // makeRoom leaves such columns alone.
    connect(&p_->view, &RowpadView::widthChanged, this, [this](int column, int width) {
        p_->columns.widths[p_->model.columns()[size_t(column)].field.name] = width;
        p_->columns.write(p_->shown);
    });
    connect(
        &p_->model, &RowpadModel::unread, this, [this] { p_->readRest(); }, Qt::QueuedConnection);
    connect(
        &p_->model, &RowpadModel::unreadable, this, [this](const QString& why) { p_->giveUp(why); },
        Qt::QueuedConnection);
}

Rowpad::~Rowpad() {
    // Removing them may fail, and an exception that leaves a destructor ends the program.
    files::tolerate("Empty records", [this] { p_->records.removeEmpty(); });
}

void Rowpad::handleKey(QKeyEvent* event, bool& handled) {
    // The host hears of the key first, whether or not the grid has a command for it.
    emit KeyDown(event->key(), event->modifiers());
    const std::pair<QKeySequence::StandardKey, void (Rowpad::*)()> commands[] = {
        {QKeySequence::Copy, &Rowpad::CopyCells},
        {QKeySequence::Cut, &Rowpad::CutCells},
        {QKeySequence::Paste, &Rowpad::PasteCells},
        {QKeySequence::Find, &Rowpad::FindRecord}};
    // Shift+Delete, another key for cutting, deletes a row in some windows.
    for (const auto& [key, command] : commands)
        if (event->matches(key) && event->key() != Qt::Key_Delete) return handled = true, (this->*command)();
    if (event->matches(QKeySequence::Undo)) handled = true, ShowUndoList(false);
}

void Rowpad::Private::readRest() {
    if (model.rows().isRead() || reader.isRunning()) return;
    // Those of some million rows take too long to go in the window's thread.
    const std::shared_ptr<RowKeys> keys(
        new RowKeys, [](RowKeys* gone) { start::discard(std::shared_ptr<RowKeys>(gone)); });
    // The query and the count are taken here, in the window's thread; the reader only fills keys,
    // and the second function hands them to the model. When that one hears that the reading wasn't
    // done, the timer starts again and a new try follows after a second of rest.
    reader.run([keys, cn = &shown.dataCn(), query = model.query(),
                count = model.rows().count()] { *keys = RowpadRows::allKeys(*cn, query, count); },
               [this, keys](bool isDone) { isDone ? model.setKeys(std::move(*keys)) : rest.start(); });
}

void Rowpad::Private::load() {
    reader.stop();
    // The columns are read again only for another user, module, set or category. A row marked for
    // moving belongs to the former list and is forgotten with it.
    if (!hasItsColumns()) {
        moved.reset();
        columns.read(shown);
        widths.clear();
        columnsOf = columnsKey();
    }
    if (model.rows().count() == 0) widths.clear();  // they fitted nothing but the headings
    model.show(columns.chosen);
    widths = view.fitColumns(widths.isEmpty() ? columns.widths : widths);
}

// After a change of their rows: those of the others in a large office stay as they are.
void Rowpad::Private::loadPersons(const QVector<common::PersonKey>& persons) {
    reader.stop();
    // The first person whose rows can't be exchanged singly ends this, and the whole list is
    // loaded instead.
    if (!std::ranges::all_of(persons, [this](const auto& person) { return model.readPerson(person); }))
        load();
    // The reader was stopped above, so the rows below the screen need a new start.
    rest.start();
}

// After somebody else's changes. The row that the user means stays the current one, wherever it stands now,
// and a host hears only of another person.
void Rowpad::Private::readAgain(const QVector<common::PersonKey>& persons, const RowKey& meant) {
    const common::PersonKey former = key().person;
    Place place = grid.Position();
    // A key without a mark isn't looked up. When the row isn't found, the 0 leaves the key of the
    // former place.
    if (const int id = meant.mark == 0 ? 0 : common::findShown(shown.dataCn(), shown.table(), meant))
        place.key = {meant.person, id};
    {
        // Loading and restoring move the current cell more than once. With the view silent, the
        // host gets a single message at the end: the state for the same person, the row for
        // another one.
        const QSignalBlocker quiet(view);
        loadPersons(persons);
        grid.RestorePosition(place);
    }
    key().person == former ? announceState() : announceRow();
}

void Rowpad::Private::readGone() {
    // Tried again 200 ms later: new rows under an open edit or a running act would take away what
    // it works on.
    if (busy || view.isEditing()) return toRead.start(moment);
    QVector<common::PersonKey> persons;
    for (const RowKey& key : gone)
        if (!persons.contains(key.person)) persons << key.person;
    // All persons of a unit seem to have gone when it got another code. The host asks by the new one.
    bool isOld = false;
    // Without a host that listens nobody would follow the unit to its new code, so the rows are
    // simply read again then.
    const bool isFollowed = grid.isSignalConnected(QMetaMethod::fromSignal(&Rowpad::PlaceGone));
    const auto hasUnit = [this](const common::PersonKey& person) {
        return common::Records::hasPlace(*shown.Cn, person.unit);
    };
    // If the question fails, isOld stays false and the persons are read again like others that
    // have gone.
    tried([&] { isOld = isFollowed && !std::ranges::all_of(persons, hasUnit); });
    if (isOld) {
        gone.clear();
        return emit grid.PlaceGone();
    }
    const common::PersonKey former = key().person;
    run([&] { readAgain(persons); });
    // What is typed next was meant for him, and not for who stands in his place.
    if (row() < 0 || !persons.contains(former) || key().person == former) return;
    view.leaveCurrent();
    announceRow();
    tell("当前的人员或机构刚被其他用户删除、调动，或者改了编码。请重新选择。");
}

// Before the cells go: a refused value can't stay in one.
void Rowpad::Private::endEdit() {
    if (view.finishEdit()) return;
    tell("修改没有保存：" + view.reason());
    view.dropEdit();
}

// Each cell on the screen tells that it can't be read; the first one empties the list.
void Rowpad::Private::giveUp(const QString& why) {
    if (model.rows().count() == 0) return;
    view.dropEdit();
    model.clear(true);
    announceRow();
    announceUndo();
    tell(why, Icon::Critical);
}

void Rowpad::OpenData() {
    p_->endEdit();
    p_->run([this] {
        if (Cn) p_->model.open();
        p_->view.applyLook();
    });
}

void Rowpad::ShowData() {
    // The open edit and the empty records belong to the rows shown so far. Both have to be settled
    // before shown takes the new settings, or they would be written to the wrong set.
    p_->endEdit();
    p_->run([this] { p_->records.removeEmpty(); });
    p_->records.forgetRows();
    p_->shown = *this;
    p_->show();
}

// Former acts end here: other rows may stand on the screen now, or somebody else has written these.
void Rowpad::Private::show() {
    model.editor().forgetActs();
    gone.clear();
    // Who fills one field for one person after the other finds it again in the rows of the next.
    const bool isSubSet = !shown.SetID.isEmpty() && !shown.table().isMain();
    // Taken before load, which may bring other columns, where the same number would mean another
    // field. -1 leads to the first column.
    const int column = isSubSet && hasItsColumns() ? view.current().column() : -1;
    run([this] {
        const desktop::BusyPointer pointer;
        load();
    });
    // An empty list has no current cell whose change would tell the host, so it's told directly.
    if (model.rows().count() > 0)
        goTo(0, column);
    else
        announceRow();
    announceUndo();
    rest.start();
}

void Rowpad::RefreshGrid() {
    p_->view.applyLook();
    p_->widths = p_->view.fitColumns(p_->columns.widths);
}

void Rowpad::ResetLayout() {
    // This shows with the next load, which takes the chosen columns from here and, as widths is
    // empty, the stored widths too.
    p_->columns.read(p_->shown);
    p_->widths.clear();
}

void Rowpad::UnloadData() {
    p_->endEdit();
    p_->reader.stop();
    p_->model.clear();
    // Makes the next load read the columns again, even for the same set.
    p_->columnsOf.clear();
}

// --- place ---

void Rowpad::Private::goTo(int row, int column) {
    // This also takes the -1 of a key that wasn't found; the current cell stays then.
    if (row < 0 || row >= model.rows().count()) return;
    view.setCurrent(model.lineOf(row), column < 0 ? view.firstColumn() : column);
}

void Rowpad::Private::goTo(const RowKey& key, int column) {
    goTo(model.rows().find(key), column);
}

void Rowpad::setEmptyText(const QString& text) {
    p_->view.setEmptyText(text);
}
int Rowpad::RecordCount() const {
    return p_->model.rows().count();
}
common::SetTable Rowpad::ShownTable() const {
    return p_->shown.table();
}
QString Rowpad::ShownRows() const {
    return p_->shown.rowCondition();
}
int Rowpad::GroupCount() const {
    return int(p_->model.rows().headings().size());
}
bool Rowpad::MayDelete() const {
    return p_->row() >= 0 && p_->records.removeRefusal().isEmpty();
}
int Rowpad::CurrentRow() const {
    return p_->row() + 1;
}
QString Rowpad::CurrentB0110() const {
    return p_->key().person.unit;
}
QString Rowpad::CurrentA0100() const {
    return p_->key().person.person;
}
int Rowpad::CurrentRecordId() const {
    return p_->key().id;
}
QString Rowpad::CurrentID() const {
    return p_->row() < 0 ? QString() : p_->model.text(p_->row(), p_->view.current().column());
}
int Rowpad::CurrentCol() const {
    return p_->view.current().column() + 1;
}
QString Rowpad::CurrSqlExpress() const {
    return p_->model.query().full();
}
int Rowpad::FixedCols() const {
    return p_->view.frozen();
}
void Rowpad::setFixedCols(int count) {
    p_->view.freeze(count);
}
bool Rowpad::CommitEdit() {
    return p_->view.finishEdit();
}

bool Rowpad::CloseEdit() {
    if (!p_->view.isTyped()) return CommitEdit();
    const desktop::Answer answer =
        desktop::MsgBox(this, {.text = "正在录入的内容还没有保存，是否保存？",
                               .title = {},
                               .icon = desktop::Icon::Question,
                               .buttons = desktop::Buttons::YesNoCancel,
                               .names = {p_->model.columns()[size_t(CurrentCol() - 1)].field.caption},
                               .counter = "项"});
    // Yes answers whether the saving succeeded, and a refused value keeps the edit open. No drops
    // it and lets the host go on. Any other answer leaves the edit as it is and gives false.
    if (answer == desktop::Answer::Yes) return CommitEdit();
    if (answer == desktop::Answer::No) p_->view.dropEdit();
    return answer == desktop::Answer::No;
}

QString Rowpad::ColFieldName() const {
    return CurrentCol() == 0 ? QString() : p_->model.columns()[size_t(CurrentCol() - 1)].field.name;
}

int Rowpad::TopRow() const {
    const int line = p_->view.topLine();
    if (line < 0) return 0;
    // A heading at the top counts by its row, so the answer is a row in either case;
    // RestorePosition finds the heading again by headOf.
    const RowpadRows::Heading* heading = p_->model.headingAt(line);
    return (heading ? heading->row : p_->model.rowAt(line)) + 1;
}

Rowpad::Place Rowpad::Position() const {
    return {CurrentRow(), TopRow(), CurrentCol(), p_->key()};
}

// Whoever stops the reading that it takes stays at the top, and the host goes on.
void Rowpad::RestorePosition(const Place& place) {
    if (RecordCount() == 0) return;
    if (place.row == 0 && place.top > 0) return p_->view.leaveCurrent();  // none of them was chosen
    p_->tried([&] {
        // The row keeps its distance from the top. Row 10 with top 6 has former = 9; if its key is
        // now found at 7, top becomes 6 - 1 + 7 - 9 = 3. Before and after, four rows stand above
        // it.
        const int former = std::clamp(place.row, 1, RecordCount()) - 1,
                  row = p_->model.rows().nearest(p_->present(place.key, former), former);
        const int top = std::clamp(place.top - 1 + row - former, 0, RecordCount() - 1);
        p_->view.setTopLine(p_->model.headOf(p_->model.lineOf(top)));
        // A column of 0 in the place becomes -1, which goTo takes for the first one; AdjustFields
        // counts on that.
        p_->goTo(row, place.column - 1);
    });
}

void Rowpad::ReadAgain() {
    p_->model.changed();
}

std::vector<RowKey> Rowpad::ShownKeys() const {
    const RowpadRows& rows = p_->model.rows();
    // Rows below the screen may only have been counted so far, and their keys are read first.
    rows.readRest();
    std::vector<RowKey> out;
    for (int row = 0; row < rows.count(); ++row) out.push_back(rows.key(row));
    return out;
}

QVector<common::PersonKey> Rowpad::GetSelectedKeys() const {
    QVector<common::PersonKey> keys;
    std::vector<int> lines;
    for (const QItemSelectionRange& range : p_->view.selected())
        for (int line = range.top(); line <= range.bottom(); ++line) lines.push_back(line);
    // Ranges come in the order in which they were selected and may overlap. Sorted and without
    // doubles, the lines give the persons in the order of the list. Only neighbours are compared,
    // so a person whose rows stand apart comes more than once.
    std::ranges::sort(lines);
    lines.erase(std::unique(lines.begin(), lines.end()), lines.end());
    for (const int line : lines)
        if (const int row = p_->model.rowAt(line); row >= 0)
            if (const common::PersonKey key = p_->model.rows().key(row).person;
                keys.isEmpty() || keys.last() != key)
                keys << key;
    return keys;
}

// --- cells ---

static QVector<common::PersonKey> personsOf(const QVector<Change>& changes) {
    // Only neighbours are compared here too: changes of A, A, B, A give A, B, A.
    QVector<common::PersonKey> out;
    for (const Change& change : changes)
        if (out.isEmpty() || out.last() != change.row.person) out << change.row.person;
    return out;
}

// "change" tells what stood in the cell when it was opened; the list may have been read anew since.
QString Rowpad::Private::write(int row, int column, Change& change, const QString& text, bool isByEnter) {
    const common::Field field = change.field;
    const QString before = model.texts().text(field, change.before, false);
    if (text == before) return {};  // as it was
    const QString refusal = model.check(text, change);
    if (!refusal.isEmpty()) return refusal;
    // Another text can mean the same value; then there's nothing to write and nothing to undo.
    if (before == model.texts().text(field, change.after, false)) return {};
    const QString insist = QString("“%1”刚被其他人改为“%2”。再按一次回车键，仍保存您的内容。");
    // Leaving the cell isn't enough once somebody else has changed the value: only Enter writes
    // over it. The number of the edit limits this to the cell that was contested.
    if (contested == view.editCount() && !isByEnter)
        return insist.arg(field.caption, model.text(row, column));
    const int name = model.columnOf("A0101");
    const QString who = name < 0 ? QString() : model.text(row, name) + " ";
    try {
        const std::pair typed(view.editCount(), text);
        const auto isMeant = [&] {
            const QScopedValueRollback<bool> asking(view.isAsking, true);
            return mayIdentify(&grid, shown, {change});
        };
        // Who said no is not asked again for the same text in the same edit when the focus leaves.
        // Enter or another text brings the question back.
        if ((typed == declined && !isByEnter) || !isMeant()) {
            declined = typed;
            return "“" + field.caption + "”没有保存。请改正，或者按 Esc 键恢复原来的内容。";
        }
        model.editor().write({change}, QString("%1%2：%3 → %4")
                                           .arg(who, field.caption, model.shownText(field, change.before),
                                                model.shownText(field, change.after)));
    } catch (const common::Replaced& refusal) {
        const QString typed = model.shownText(field, change.after);
        view.dropEdit();
        // Reading again may fail too. tried tells that, and the answer below still reaches the
        // user.
        tried([&] { readAgain({refusal.row.person}, refusal.row); });
        return QString("%1“%2”没有保存。").arg(QString::fromUtf8(refusal.what()), typed);
    } catch (const common::PlaceGone& refusal) {
        view.dropEdit();  // the host reads the list anew
        emit grid.PlaceGone();
        return QString("%1“%2”没有保存。").arg(QString::fromUtf8(refusal.what()), text);
    } catch (const common::Outdated& refusal) {
        model.changed();
        // Without values there's nothing to show as the other one's text, so a second Enter isn't
        // offered.
        if (model.rows().values(row).isEmpty()) return QString::fromUtf8(refusal.what());
        // From here the edit starts from the other user's value. The next Enter is then compared
        // with that one and gets through, unless the value has changed once more.
        change = model.changeOf(row, column);
        contested = view.editCount();
        return insist.arg(field.caption, model.text(row, column));
    } catch (const std::exception& error) {
        return desktop::wordsOf(error);
    }
    model.changed();
    makeRoom({field.name}, row, 1);
    announceUndo();
    tellEdited({change.row.person});
    return {};
}

// A list that paints asks for nothing while others work, so it paints before: now, since going through all
// rows leaves only the last ones read, and again before a host computes from the cells.
void Rowpad::Private::change(const char* message, const std::function<void()>& work) {
    view.paintNow();
    // Runs after a failure too, so the cells show what the database holds and not what was meant
    // to be written.
    const auto shown = qScopeGuard([this] { model.changed(); });
    start::withProgress(message, &grid, work);
}

void Rowpad::Private::tellEdited(const QVector<common::PersonKey>& persons) {
    view.paintNow();
    emit grid.Edited(persons);
}

void Rowpad::Private::writeAll(const QVector<Change>& changes, const QString& title) {
    change("正在保存...", [&] { model.editor().write(changes, title); });
    announceUndo();
    QStringList fields;
    for (const Change& each : changes)
        if (!fields.contains(each.field.name)) fields << each.field.name;
    // Measured for at most 40 rows from the top one: a paste into a long list needn't go through
    // all of its texts.
    makeRoom(fields, std::max(grid.TopRow() - 1, 0), rowsOnScreen);
    tellEdited(personsOf(changes));
}

// For what was written into these columns, unless the user has set their widths.
void Rowpad::Private::makeRoom(const QStringList& fields, int row, int count) {
    for (const QString& field : fields)
        if (const int column = model.columnOf(field); column >= 0 && !columns.widths.contains(field))
            widths[field] = view.makeRoom(column, row, std::min(row + count, model.rows().count()));
}

void Rowpad::Private::copy() {
    goThrough("正在复制...", [&](const TellDone& progress) {
        RowpadClipboard(model, view.selected(), progress).copied().toClipboard();
    });
}

void Rowpad::CopyCells() {
    if (p_->isReady()) p_->run([this] { p_->copy(); });
}

void Rowpad::Private::paste() {
    RowpadClipboard::Result result;
    // This only works out the changes. They're written after the last cell was checked, so one
    // refused cell leaves all others as they were.
    goThrough("正在粘贴...", [&](const TellDone& progress) {
        result = RowpadClipboard(model, view.selected(), progress).pasted(PastedCells::fromClipboard());
    });
    if (result.refusal.isEmpty()) {
        if (mayIdentify(&grid, shown, result.changes))
            writeAll(result.changes, QString("粘贴 %1 个单元格").arg(result.changes.size()));
        return;
    }
    tell(QString("没有粘贴任何内容。第 %1 行：%2").arg(result.row + 1).arg(result.refusal));
}

void Rowpad::PasteCells() {
    if (p_->isReady()) p_->run([this] { p_->paste(); });
}

void Rowpad::Private::empty(const QString& title) {
    RowpadClipboard::Result result;
    goThrough("正在清空...", [&](const TellDone& progress) {
        result = RowpadClipboard(model, view.selected(), progress).emptied();
    });
    if (!mayEmpty(&grid, result.changes)) return;
    if (!result.changes.isEmpty()) writeAll(result.changes, title.arg(result.changes.size()));
    // Unlike a paste, a refused cell doesn't hold back the others: they're emptied first, and the
    // refusal is told afterwards.
    view.tell(result.refusal);
}

void Rowpad::CutCells() {
    // If copying fails or is stopped, its exception skips the emptying, and no cell is lost that
    // isn't on the clipboard.
    if (p_->isReady()) p_->run([this] { p_->copy(), p_->empty("剪切 %1 个单元格"); });
}

void Rowpad::ClearCell() {
    if (p_->isReady()) p_->run([this] { p_->empty("清空 %1 个单元格"); });
}

void Rowpad::ShowUndoList(bool history) {
    if (!CommitEdit()) return;
    const QVector<RowpadEditor::Act>& acts = p_->model.editor().acts();
    const int count = history ? chooseUndo(this, acts) : std::min<int>(1, int(acts.size()));
    if (count == 0) return;
    // Taken before the undoing, since acts refers to the editor's own list, which changes with it.
    // The newest act comes first: with a count of 3, acts 0 to 2 are undone and the list goes to
    // the first row of act 2, the oldest of them.
    const RowKey changed = acts[count - 1].changes.first().row;
    QVector<common::PersonKey> persons;
    for (int i = 0; i < count; ++i) persons += personsOf(acts[i].changes);
    p_->run([&] {
        p_->change("正在撤消...", [&] { p_->model.editor().undo(count); });
        p_->records.yieldEmpty();
        p_->goTo(changed, p_->view.current().column());
        p_->tellEdited(persons);
    });
    // Outside of the act, so that the host hears the state after a failure as well.
    p_->announceUndo();
}

int Rowpad::UndoCount() const {
    return int(p_->model.editor().acts().size());
}

// --- rows ---

void Rowpad::Private::addRecord(bool before) {
    if (const QString refusal = records.addRefusal(); !refusal.isEmpty()) return tell(refusal);
    const std::optional<RowKey> here =
        before && row() >= 0 ? std::optional(model.rows().shown(row())) : std::nullopt;
    // The new row belongs to the person that the host has set. Without one, or when inserting
    // before a row, it goes to the person of the current row.
    common::PersonKey person{shown.MasterB0110, shown.MasterA0100};
    if (person.unit.isEmpty() || here) person = key().person;
    // Where no number is left between two persons, all behind them get new ones.
    const RowKey made =
        start::withProgress("正在增加记录...", &grid, [&] { return records.add(person, here); });
    forgetActs();
    loadPersons({made.person});
    if (model.rows().count() == 1) widths = view.fitColumns(columns.widths);  // they fitted the headings only
    const auto mayBeFilled = [&](int column) { return model.columns()[size_t(column)].field.editable; };
    const QVector<int> shown = model.shownColumns();
    // The user can type at once: the first shown column that may be edited becomes the current
    // one. With none, -1 leads to the first column.
    const auto first = std::ranges::find_if(shown, mayBeFilled);
    goToAdded(made, first == shown.end() ? -1 : *first);
}

void Rowpad::AddRecord() {
    if (p_->mayAdd()) p_->run([this] { p_->addRecord(false); });
}

void Rowpad::InsertRecord() {
    if (p_->mayAdd()) p_->run([this] { p_->addRecord(true); });
}

void Rowpad::DropEmpty() {
    if (p_->view.isTyped() || !CommitEdit()) return;  // it's being filled
    p_->run([this] {
        if (const QVector<common::PersonKey> persons = p_->records.removeEmpty(); !persons.isEmpty())
            p_->showWithout(persons);
    });
}

bool Rowpad::SettleNewcomer() {
    if (!CommitEdit()) return false;
    // Has an act of its own, which would be refused inside the one below; so it comes before.
    DropEmpty();
    bool isSettled = true;
    p_->run([&] {
        // Nothing is held when there's no newcomer to ask about, and the answer stays true.
        // Otherwise the user decides: he keeps the person and goes to the name, or the person is
        // removed with what was entered.
        const std::optional<QStringList> held = p_->records.heldWithoutName();
        if (!held) return;
        const common::PersonKey newcomer = p_->records.newcomer();
        isSettled = mayDeleteNameless(this, *held);
        if (!isSettled) {
            p_->goToAdded({newcomer, 0}, p_->model.columnOf("A0101"));
            return setFocus();  // the name comes next
        }
        p_->records.remove({newcomer, 0});
        p_->showWithout({newcomer});
    });
    return isSettled;
}

// What is typed next was meant for a row that has gone, and not for the one in its place.
void Rowpad::Private::showWithout(const QVector<common::PersonKey>& persons) {
    const RowKey former = key();
    readAgain(persons);
    if (model.rows().find(former) < 0) view.leaveCurrent();
    forgetActs();
}

// It may miss the conditions of the list until it's filled.
void Rowpad::Private::goToAdded(const RowKey& added, int column) {
    if (model.rows().find(added) < 0) model.addRow(added);
    goTo(added, column);
}

// "“何俊”", or the unit.
QString Rowpad::Private::whose(int row) const {
    const int name = model.columnOf("A0101");
    // In a list without the column A0101 the first column names the row.
    return quotedPerson(model.text(row, name < 0 ? 0 : name));
}

// What tells a row from its person's others: "（起薪时间：2026-01-01）". Without a date its first value does.
QString Rowpad::Private::telling(int row) const {
    QString out;
    for (const int column : model.shownColumns()) {
        const common::Field& field = model.columns()[size_t(column)].field;
        const QString text = field.set.isEmpty() ? QString() : model.text(row, column);
        // With a grade 5, a pay of 3000 and then a date, the grade is taken, the pay is passed
        // over since something is there already, and the date replaces the grade and ends the
        // loop.
        if (text.isEmpty() || (!out.isEmpty() && !field.isDate())) continue;
        out = "（" + field.caption + "：" + text + "）";
        if (field.isDate()) break;
    }
    return out;
}

void Rowpad::DeleteRecord() {
    if (!p_->isReady() || p_->row() < 0) return;
    if (const QString refusal = p_->records.removeRefusal(); !refusal.isEmpty()) return p_->tell(refusal);
    RowKey removed;
    // Noted before the question. While that is open timers go on and may read the list anew, but
    // the row that was asked about is still the one that is removed.
    if (!p_->run([&] { removed = p_->model.rows().shown(p_->row()); })) return;
    const bool isMain = p_->shown.table().isMain();
    const QString what = isMain ? "的全部信息，包括所有子集和照片" : "的这条记录" + p_->telling(p_->row());
    QString orders;
    if (isMain && !p_->run([&] { orders = p_->records.ordersOf(removed.person); })) return;
    if (MsgBox(this,
               {.text = "将删除" + p_->whose(p_->row()) + what + "。删除后不能撤消，确定要删除吗？" + orders,
                .title = {},
                .icon = Icon::Question,
                .buttons = desktop::Buttons::OkCancel,
                .loses = true}) != desktop::Answer::Ok)
        return;
    const Place place = Position();
    if (!p_->run([&] {
            p_->records.remove(removed);
            p_->forgetActs();
            p_->loadPersons({removed.person});
        }))
        return;
    RestorePosition(place);
    // RestorePosition does nothing in an empty list, so the host wouldn't hear that no row is
    // current.
    if (RecordCount() == 0) p_->announceRow();
}

int Rowpad::BatchDelete() {
    if (!p_->isReady()) return 1;
    if (const QString refusal = p_->records.removeRefusal(); !refusal.isEmpty()) return p_->tell(refusal), 1;
    const bool done = p_->run([this] {
        p_->goThrough("正在删除...", [this](const TellDone& progress) {
            p_->records.removeAll(p_->model.rows(), progress);
        });
    });
    // After the act and not within it, since show runs one of its own. It's needed after a failure
    // or a stop, too, when some rows may have gone already.
    p_->show();
    return done ? 0 : 1;
}

void Rowpad::DeleteHistory(Direction direction, int kind, int n, const QString& condition) {
    if (!p_->isReady()) return;
    if (const QString refusal = p_->records.removeRefusal(); !refusal.isEmpty()) return p_->tell(refusal);
    p_->run([&] {
        start::withProgress("正在删除历史记录...", this, [&] {
            p_->records.removeHistory(condition, {direction == FromLast, kind == 1, n});
        });
    });
    p_->show();
}

std::pair<int, int> Rowpad::CountHistory(Direction direction, int kind, int n,
                                         const QString& condition) const {
    // Passes the same values as DeleteHistory, so a host can tell the number before it deletes.
    // There's no run around it: a failure goes on to the caller.
    return p_->records.countHistory(condition, {direction == FromLast, kind == 1, n});
}

void Rowpad::MarkMoveRow() {
    if (p_->row() >= 0) p_->run([this] { p_->moved = p_->model.rows().shown(p_->row()); });
}

void Rowpad::InsertMovedRow() {
    if (!p_->isReady() || !p_->moved || p_->row() < 0 || *p_->moved == p_->key()) return;
    if (const QString refusal = p_->records.addRefusal(); !refusal.isEmpty()) return p_->tell(refusal);
    p_->run([this] {
        // A copy, since moved is reset below while the row is still needed. Its ID becomes the one
        // that moveBefore answers, or goTo would look for the old one. If the moving fails, the
        // mark stays for another try.
        RowKey row = *p_->moved;
        const RowKey before = p_->model.rows().shown(p_->row());
        row.id =
            start::withProgress("正在移动记录...", this, [&] { return p_->records.moveBefore(row, before); });
        p_->forgetActs();
        p_->moved.reset();
        p_->loadPersons({row.person});
        p_->goTo(row);
    });
}

// --- commands with dialogs ---

void Rowpad::FindRecord() {
    if (!p_->isReady()) return;
    RowpadSearch search(p_->model);
    findInGrid(this, p_->model, [&](const QString& text, int column) {
        bool found = false;
        p_->run([&] {
            // Each search starts from the current cell, and the one found becomes current, so the
            // next call goes on from there. Without a current row it starts at the first.
            const auto cell =
                search.next(text, column, {std::max(p_->row(), 0), p_->view.current().column()});
            if (cell) p_->goTo(cell->row, cell->column);
            found = cell.has_value();
        });
        return found;
    });
}

void Rowpad::AdjustFields() {
    if (!p_->isReady()) return;
    QStringList shown;
    for (const RowpadModel::Column& column : p_->model.columns())
        if (!column.field.set.isEmpty()) shown << column.field.name;
    const std::optional<QStringList> chosen = chooseFields(this, p_->model.fields(), shown);
    if (!chosen) return;
    const Place place = Position();
    p_->run([&] {
        p_->columns.chosen = *chosen;
        p_->columns.write(p_->shown);
        // The widths shown fit the former choice of fields. Emptied, they make load start from the
        // stored ones.
        p_->widths.clear();
        p_->load();
    });
    // Column 0, since the former number may stand for another field now.
    RestorePosition({place.row, place.top, 0});
}

void Rowpad::CheckFields() {
    if (!p_->isReady()) return;
    p_->run([this] {
        const RowpadReview review(p_->model, p_->shown);
        // The suspects are picked first, and only these rows are then checked one by one, with
        // progress.
        const std::vector<int> rows = review.suspects();
        QVector<RowpadReview::Finding> found;
        p_->goThrough("正在审核...", [&](const TellDone& progress) { found = review.check(rows, progress); });
        if (found.isEmpty()) return p_->tell("指标审核完毕!\n没有发现问题。", Icon::Information);
        const int chosen = showFindings(this, p_->model, found);
        if (chosen >= 0) p_->goTo(found[chosen].row, found[chosen].column);
    });
}

void Rowpad::CalculateFields() {
    if (!p_->isReady()) return;
    p_->run([this] {
        QVector<RowpadReview::Finding> failed;
        p_->goThrough("正在计算...", [&](const TellDone& progress) {
            failed = RowpadReview(p_->model, p_->shown).calculate(progress);
        });
        // The computed values are shown before the findings open, which point into these cells.
        p_->model.changed();
        p_->announceUndo();
        if (!failed.isEmpty()) showFindings(this, p_->model, failed);
    });
}

// --- output ---

QString Rowpad::Private::setName() const {
    return common::setName(*shown.Cn, shown.SetID);
}

RowpadOutput Rowpad::Private::output() const {
    return {model, model.shownColumns(), setName()};
}

bool Rowpad::ExportData(Format format, const QString& file) {
    // True only when the writing came to its end: an open edit that is refused, another running
    // act, a failure or a stop by the user gives false.
    return p_->isReady() && p_->run([&] {
        p_->goThrough("正在导出...", [&](const TellDone& progress) {
            format == Workbook ? p_->output().writeWorkbook(file, progress)
                               : p_->output().writeText(file, progress);
        });
    });
}

void Rowpad::ExportToExcel() {
    if (!p_->isReady()) return;
    const QString folder = QStandardPaths::writableLocation(QStandardPaths::DocumentsLocation);
    QDir().mkpath(folder);
    // A slash in the name of the set would be read as a folder. The time, down to the second,
    // keeps one export from writing over another.
    const QString file =
        folder + "/" + p_->setName().remove('/') + ado::serverTime().toString(" yyyyMMdd-HHmmss") + ".xlsx";
    // Where no program opens the file, the user is told at least where it is.
    if (ExportData(Workbook, file) && !desktop::openDocument(file))
        p_->tell("已导出到：" + file, Icon::Information);
}

void Rowpad::PrintGrid() {
    if (!p_->isReady()) return;
    start::PrintJob job(p_->setName());
    job.printer().setPageOrientation(QPageLayout::Landscape);
    if (!job.ask(this)) return;
    // A copy of the view's font, so the 9 points hold for the paper and the screen stays as it is.
    QFont font = p_->view.font();
    font.setPointSize(9);
    p_->run([&] {
        p_->goThrough("正在打印...", [&](const TellDone& progress) {
            job.print([&] { p_->output().print(job, font, progress); });
        });
    });
}

// --- media ---

common::MediaStore Rowpad::Private::media() const {
    return {shown.dataCn(), shown.TypeID, key().person};
}

QString Rowpad::GetMediaFields(QMap<int, QString>& titles) const {
    titles.clear();
    // Reading uses tried and not run, so a host may ask for it in answer to a signal while an act
    // is still going on. Writing and deleting below use run and are refused then.
    if (p_->row() >= 0) p_->tried([&] { titles = p_->media().titles(); });
    QString out;
    // The slots in ascending order, written one after the other: 1, 2 and 5 give "125".
    for (const int slot : titles.keys()) out += QString::number(slot);
    return out;
}

void Rowpad::LoadPhoto(QString& file, int slot) const {
    if (p_->row() < 0) return;
    p_->tried([&] {
        // file brings the wanted name and takes back the one that was written; when nothing was,
        // it stays as it came.
        if (const QString written = p_->media().read(slot, file); !written.isEmpty()) file = written;
    });
}

void Rowpad::SavePhoto(const QString& file, const QString& title, int slot) {
    if (p_->row() >= 0) p_->run([&] { p_->media().write(slot, file, title); });
}

void Rowpad::DeletePhoto(int slot) {
    if (p_->row() >= 0) p_->run([&] { p_->media().clear(slot); });
}

}  // namespace grid
