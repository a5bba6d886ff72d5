/*
 * Lets the user choose and order the columns of a roster and shows it at the right, for AtDate as
 * of a given day. Changes of the date or the column list start the timer pause_, whose timeout
 * calls fill(); this collects the columns, keeps their names in the settings and has the sheet
 * made. An item of the column list carries its field's name, which fields_ turns back into the
 * field. The tree must therefore have its sets before restore() adds the columns of last time.
 */
#include "queries/dlgRoster.h"

#include <QLabel>
#include <QPushButton>
#include <QVBoxLayout>

#include "queries/DateBox.h"
#include "queries/QueryCenter.h"
#include "queries/Roster.h"
#include "start/SuiteConfig.h"

namespace queries {

namespace {

struct Look {
    const char *name, *caption, *section;
};
// Indexed by dlgRoster::Kind, so the entries must follow the order of that enum.
constexpr Look looks[] = {{"dlgRoster", "简单花名册", "Roster"}, {"dlgDateQuery", "时点查询", "DateQuery"}};

}  // namespace

dlgRoster::dlgRoster(const QueryCenter& center, Kind kind, QWidget* parent)
    : dlgResult(looks[kind].name, looks[kind].caption, parent),
      scope_(center.scope()),
      withBuffers_(center.withBuffers),
      kind_(kind),
      fields_(new FieldTree),
      columns_(new QListWidget) {
    const auto label = [&](const char* text, QWidget* buddy) {
        auto* made = new QLabel(text);
        made->setBuddy(buddy);
        choice().addWidget(made);
        choice().addWidget(buddy);
    };
    // date_ stays null for Present, and the other methods take that as having no date.
    if (kind == AtDate) {
        date_ = new DateBox;
        date_->setObjectName("date");
        // Set before the signal is connected, so this first value doesn't start the timer.
        date_->setDate(ado::serverTime().date());
        label("时点(&T)", date_);
        connect(date_, &QLineEdit::textChanged, &pause_, qOverload<>(&QTimer::start));
    }
    label("指标，双击加入(&F)", fields_);
    auto* buttons = new QHBoxLayout;
    const auto button = [&](const char* name, const char* caption, const std::function<void()>& step) {
        auto* made = new QPushButton(caption);
        made->setObjectName(name);
        made->setAutoDefault(false);
        connect(made, &QPushButton::clicked, this, step);
        buttons->addWidget(made);
    };
    choice().addLayout(buttons);
    const auto addSelected = [this] {
        for (const common::Field& field : fields_->selected()) add(field);
    };
    button("cmdAdd", "加入(&A)", addSelected);
    button("cmdRemove", "去掉(&D)", [this] {
        // Deleting an item takes it out of its list, which emits rowsRemoved and so leads to a new
        // fill.
        qDeleteAll(columns_->selectedItems());
        columns_->setCurrentRow(columns_->currentRow());  // the next one is chosen too
    });
    connect(fields_, &FieldTree::chosen, this, addSelected);
    fields_->setManySelectable();
    columns_->setObjectName("columns");
    columns_->setDragDropMode(QAbstractItemView::InternalMove);
    columns_->setSelectionMode(QAbstractItemView::ExtendedSelection);
    label("花名册的列，拖动调整顺序(&L)", columns_);
    buttons = new QHBoxLayout;
    choice().addLayout(buttons);
    button("cmdUp", "上移(&U)", [this] { move(-1); });
    button("cmdDown", "下移(&W)", [this] { move(1); });

    fields_->setSets(queriedSets(center, center.CodeId));
    // The interval stays at its default of 0, so the timeout comes once control is back in the
    // event loop: ten fields added in one go make one sheet, not ten.
    pause_.setSingleShot(true);
    connect(&pause_, &QTimer::timeout, this, &dlgRoster::fill);
    // These two signals share a signature and fit in one loop; rowsMoved has other parameters and
    // is connected by itself.
    for (const auto change : {&QAbstractItemModel::rowsInserted, &QAbstractItemModel::rowsRemoved})
        connect(columns_->model(), change, &pause_, qOverload<>(&QTimer::start));
    connect(columns_->model(), &QAbstractItemModel::rowsMoved, &pause_, qOverload<>(&QTimer::start));
    restore();
    date_ ? date_->setFocus() : fields_->setFocus();
}

void dlgRoster::restore() {
    QString names = start::SuiteConfig().ReadIni(looks[kind_].section, scope_.TypeID);
    if (names.isEmpty())
        names = scope_.isForUnits() ? "B0110,B0105"
                : kind_ == Present  ? "A0101,A0107,A0111,B0110,E0122"
                                    : "A0101,A0107,B0110,E0122,E5803,E5805,I5807,I5809,E5845";
    // A kept name that the tree doesn't know is passed over, and so the next fill() drops it from
    // the settings.
    for (const QString& name : names.split(','))
        if (const auto field = fields_->find(name)) add(*field);
    columns_->setCurrentRow(0);
    fill();
}

// A field can be a column once; adding it again just makes its column the current one.
void dlgRoster::add(const common::Field& field) {
    for (int i = 0; i < columns_->count(); ++i)
        if (columns_->item(i)->data(Qt::UserRole) == field.name) return columns_->setCurrentRow(i);
    auto* item = new QListWidgetItem(field.caption);
    item->setData(Qt::UserRole, field.name);
    columns_->addItem(item);
}

void dlgRoster::move(int by) {
    const int from = columns_->currentRow(), to = from + by;
    // Without a current row from is -1. The first column can't go up, nor the last one down.
    if (from < 0 || to < 0 || to >= columns_->count()) return;
    // The item is taken out before it is inserted, so to counts in the shortened list: with A, B,
    // C and by 1, A leaves B, C, goes in at 1 and gives B, A, C.
    columns_->insertItem(to, columns_->takeItem(from));
    columns_->setCurrentRow(to);
}

void dlgRoster::fill() {
    // restore() calls this directly after its additions have started the timer; stopping it saves
    // making the same sheet twice.
    pause_.stop();
    QVector<common::Field> columns;
    QStringList names;
    for (int i = 0; i < columns_->count(); ++i)
        if (const auto field = fields_->find(columns_->item(i)->data(Qt::UserRole).toString()))
            columns << *field, names << field->name;
    if (columns.isEmpty()) return showReason("请选择花名册的列。");
    if (date_ && !date_->date().isValid()) return showReason("请填写时点，例如 2006-07-01。");
    // Comes after both checks, so an empty list or an unfinished date doesn't replace the columns
    // kept from before.
    start::SuiteConfig().WriteIni(looks[kind_].section, scope_.TypeID, names.join(','));
    const QDate day = date_ ? date_->date() : QDate();
    showSheet([&] { return rosterOf(scope_, columns, day, withBuffers_); });
}

}  // namespace queries
