/*
 * Lets the user pick fields from a tree and turns each into a table row with joiner, brackets,
 * operator and value. The tree items carry an index into fields_, and each row of the table has
 * its field at the same index in lines_. Nothing is stored while the user edits: read() gathers
 * the whole condition from the cell widgets whenever it is needed. On OK the condition is checked,
 * then run once against the database, and the dialog closes when both succeed. The QueryCenter is
 * held by reference and must outlive the dialog.
 */
#include "queries/dlgCompoundQuery.h"

#include <QComboBox>
#include <QCompleter>
#include <QHeaderView>
#include <QKeyEvent>
#include <QLineEdit>

#include "platform/desktop/Messages.h"
#include "queries/QueryCenter.h"
#include "ui_dlgCompoundQuery.h"

namespace queries {

namespace {

// Column numbers of the lines table. The form's columns must stand in this order, as cells are set
// and read by these numbers.
enum Column { Relation, Opens, Name, How, Value, Closes };

QComboBox* choice(const QStringList& texts) {
    auto* box = new QComboBox;
    box->addItems(texts);
    return box;
}

// The code of a picked description; else the text as typed.
QString valueOf(const QWidget* editor) {
    if (const auto* line = qobject_cast<const QLineEdit*>(editor)) return line->text();
    const auto* box = qobject_cast<const QComboBox*>(editor);
    // Typing over a picked entry can leave currentIndex where it was, so the texts are compared
    // too. An untouched pick gives its code; the same pick with a letter added gives the typed
    // text.
    const bool picked = box->currentIndex() >= 0 && box->itemText(box->currentIndex()) == box->currentText();
    return picked ? box->currentData().toString() : box->currentText();
}

}  // namespace

// Cn is dereferenced while the members are initialised, so the caller must have set it before the
// dialog is made.
dlgCompoundQuery::dlgCompoundQuery(const QueryCenter& center, QWidget* parent)
    : QDialog(parent),
      center_(center),
      codes_(*center.Cn, center.rights.DEP_TREE),
      ui_(std::make_unique<Ui::dlgCompoundQuery>()) {
    ui_->setupUi(this);
    QHeaderView& header = *ui_->lines->horizontalHeader();
    header.setSectionResizeMode(QHeaderView::ResizeToContents);
    header.setSectionResizeMode(Value, QHeaderView::Stretch);
    ui_->panes->setSizes({280, 640});
    ui_->history->setVisible(center.HistorySet.isEmpty());  // else every row counts

    connect(ui_->find, &QLineEdit::textChanged, this, &dlgCompoundQuery::filterFields);
    connect(ui_->fields, &QTreeWidget::itemActivated, this, &dlgCompoundQuery::addCurrent);
    connect(ui_->cmdAdd, &QPushButton::clicked, this, &dlgCompoundQuery::addCurrent);
    connect(ui_->cmdRemove, &QPushButton::clicked, this, &dlgCompoundQuery::removeLine);
    connect(ui_->cmdOK, &QPushButton::clicked, this, &dlgCompoundQuery::accept);
    connect(ui_->cmdCancel, &QPushButton::clicked, this, &QDialog::reject);
    listFields();
}

dlgCompoundQuery::~dlgCompoundQuery() = default;

// Each field item stores its position in fields_; the set items above them store none. With a
// HistorySet, the other sets are left out.
void dlgCompoundQuery::listFields() {
    for (const QueriedSet& set : queriedSets(*center_.Cn, center_.TypeId, center_.CodeId, center_.rights)) {
        if (!center_.HistorySet.isEmpty() && set.id.compare(center_.HistorySet, Qt::CaseInsensitive) != 0)
            continue;
        auto* parent = new QTreeWidgetItem(ui_->fields, {set.caption});
        for (const common::Field& field : set.fields) {
            auto* item = new QTreeWidgetItem(parent, {field.caption});
            item->setData(0, Qt::UserRole, int(fields_.size()));
            fields_ << field;
        }
    }
    // There is no top item when no set was listed. A set without fields gives a null child, which
    // merely leaves no current item.
    if (QTreeWidgetItem* main = ui_->fields->topLevelItem(0)) {
        main->setExpanded(true);
        ui_->fields->setCurrentItem(main->child(0));
    }
}

// Enter behind a sought field takes it.
void dlgCompoundQuery::keyPressEvent(QKeyEvent* event) {
    const bool isEnter = event->key() == Qt::Key_Return || event->key() == Qt::Key_Enter;
    // Without this, Enter in the search box would reach QDialog, which presses the default button.
    isEnter && ui_->find->hasFocus() ? addCurrent() : QDialog::keyPressEvent(event);
}

// The first field that fits becomes the current one.
void dlgCompoundQuery::filterFields(const QString& text) {
    QTreeWidgetItem* first = nullptr;
    for (int i = 0; i < ui_->fields->topLevelItemCount(); ++i) {
        QTreeWidgetItem* set = ui_->fields->topLevelItem(i);
        int shown = 0;
        for (int j = 0; j < set->childCount(); ++j) {
            // An empty search text is contained in every caption, so clearing the box shows all
            // fields again.
            const bool fits = set->child(j)->text(0).contains(text.trimmed(), Qt::CaseInsensitive);
            set->child(j)->setHidden(!fits);
            shown += fits;
            if (fits && !first) first = set->child(j);
        }
        set->setHidden(shown == 0);
        // With no search only the first set is open, as after listFields; during a search the sets
        // with hits are.
        set->setExpanded(text.trimmed().isEmpty() ? i == 0 : shown > 0);
    }
    // When nothing fits, first is null and clears the current item, so that addCurrent can't add a
    // field that is hidden.
    ui_->fields->setCurrentItem(first);
}

// Coded fields get an editable list that shows descriptions and keeps the codes as item data,
// which valueOf reads back. The others get a plain line.
QWidget* dlgCompoundQuery::valueEditor(const common::Field& field) {
    if (!field.isCoded()) {
        auto* line = new QLineEdit;
        if (field.isDate())
            line->setPlaceholderText(field.type == common::Field::Month ? "2006-07" : "2006-07-01");
        return line;
    }
    auto* box = new QComboBox;
    box->setEditable(true);
    // Otherwise Enter would add the typed text to the list as an entry without a code.
    box->setInsertPolicy(QComboBox::NoInsert);
    for (const common::CodeItem& item : codes_.items(field.codeClass))
        box->addItem(item.description, item.code);
    box->completer()->setFilterMode(Qt::MatchContains);
    // The default inline completion continues what was typed from its start; a match in the middle
    // of a description needs the popup.
    box->completer()->setCompletionMode(QCompleter::PopupCompletion);
    // Filling the box makes its first entry current. Without this reset an untouched line would
    // compare with that code.
    box->setCurrentIndex(-1);
    return box;
}

void dlgCompoundQuery::addCurrent() {
    const QTreeWidgetItem* item = ui_->fields->currentItem();
    // A set heading has no parent and no index into fields_, so it is passed over.
    if (item && item->parent()) addLine(fields_[item->data(0, Qt::UserRole).toInt()]);
}

// Appends the field to lines_ and a row to the table in one go, since read() pairs them by row
// number.
void dlgCompoundQuery::addLine(const common::Field& field) {
    const int row = ui_->lines->rowCount();
    ui_->lines->insertRow(row);
    lines_ << field;
    // The first row has nothing before it to be joined to, so its cell stays without a box.
    if (row > 0) ui_->lines->setCellWidget(row, Relation, choice({"并且", "或者"}));
    ui_->lines->setCellWidget(row, Opens, choice({"", "(", "(("}));
    auto* name = new QTableWidgetItem(field.caption);
    name->setFlags(Qt::ItemIsEnabled | Qt::ItemIsSelectable);
    ui_->lines->setItem(row, Name, name);
    auto* how = new QComboBox;
    for (const Operator& known : operatorsFor(field)) how->addItem(known.caption, known.kind);
    ui_->lines->setCellWidget(row, How, how);
    QWidget* value = valueEditor(field);
    ui_->lines->setCellWidget(row, Value, value);
    // With value as the context object, the connection ends when the row's editor is destroyed,
    // and the lambda can't touch a deleted widget.
    connect(how, &QComboBox::currentIndexChanged, value, [how, value] {
        const auto kind = Operator::Kind(how->currentData().toInt());
        value->setEnabled(kind != Operator::Empty && kind != Operator::NotEmpty);
    });
    ui_->lines->setCellWidget(row, Closes, choice({"", ")", "))"}));
    ui_->lines->setCurrentCell(row, Name);
    value->setFocus();
}

void dlgCompoundQuery::removeLine() {
    const int row = ui_->lines->currentRow();
    if (row < 0) return;
    ui_->lines->removeRow(row);
    // Must remove the same index as the table did, or the later rows would be read with their
    // neighbours' fields.
    lines_.removeAt(row);
    // If row 0 was removed, the former second row is now first and still has its joiner. In other
    // cases, this cell is already empty.
    ui_->lines->removeCellWidget(0, Relation);  // the first line is joined to none
}

// The box indexes are the values themselves: "((" is index 2 and means two opening brackets, and
// joiner index 1 means "或者". The test row > 0 comes first because row 0 has no joiner box to ask.
QueryCondition dlgCompoundQuery::read() const {
    const auto box = [&](int row, int column) {
        return qobject_cast<QComboBox*>(ui_->lines->cellWidget(row, column));
    };
    QueryCondition out{center_.TypeId, ui_->history->isChecked(), {}, center_.HistorySet};
    for (int row = 0; row < lines_.size(); ++row)
        out.lines << Comparison{row > 0 && box(row, Relation)->currentIndex() == 1,
                                box(row, Opens)->currentIndex(),
                                lines_[row],
                                Operator::Kind(box(row, How)->currentData().toInt()),
                                valueOf(ui_->lines->cellWidget(row, Value)),
                                box(row, Closes)->currentIndex()};
    return out;
}

QString dlgCompoundQuery::Condition() const {
    return read().keyQuery(codes_);
}

// refusal() is asked first, so a condition that it rejects isn't sent to the database. The trial
// run then brings out errors that only the server finds. Either text is shown and leaves the
// dialog open with its lines intact.
void dlgCompoundQuery::accept() {
    QString refusal;
    try {
        refusal = read().refusal(codes_);
        if (refusal.isEmpty()) center_.Cn->Execute(Condition());
    } catch (const std::exception& error) {
        refusal = QString::fromUtf8(error.what());
    }
    if (refusal.isEmpty()) return QDialog::accept();
    desktop::MsgBox(this, refusal, windowTitle());
}

}  // namespace queries
