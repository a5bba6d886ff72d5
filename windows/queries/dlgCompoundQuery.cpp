/*
 * Builds a condition from table lines that hold a relation, brackets, a field, an operator and a
 * value. A field chosen in the tree adds a line; read() turns the cells into a QueryCondition,
 * from which Condition() makes the key query, while text() puts the visible words together.
 * accept() checks the condition, tries it on the server, stores it if it has a name and, when
 * asking, runs the search; the dialog closes once these steps have succeeded. lines_ holds the
 * fields of the table's rows, so both must change together.
 */
#include "queries/dlgCompoundQuery.h"

#include <QHeaderView>
#include <QLineEdit>

#include "desktop/Messages.h"
#include "queries/CodeBox.h"
#include "queries/QueryCenter.h"
#include "start/CellBox.h"
#include "start/EmptyHint.h"
#include "ui_dlgCompoundQuery.h"

namespace queries {

namespace {

// In reading order: going from Relation to Closes gives the tab order in addLine() and the word
// order in text().
enum Column { Relation, Opens, Name, How, Value, Closes };

// read() uses the index of these boxes as the value, so the order of the texts matters: for
// brackets the index is their number.
QComboBox* choice(const QStringList& texts) {
    auto* box = new start::CellBox;
    box->addItems(texts);
    return box;
}

}  // namespace

dlgCompoundQuery::dlgCompoundQuery(const QueryCenter& center, QWidget* parent, Purpose purpose)
    : QDialog(parent),
      center_(center),
      purpose_(purpose),
      codes_(*center.Cn, center.rights.DEP_TREE),
      ui_(std::make_unique<Ui::dlgCompoundQuery>()) {
    ui_->setupUi(this);
    QHeaderView& header = *ui_->lines->horizontalHeader();
    // This sets the mode of all columns, so the exception for Value has to come after it.
    header.setSectionResizeMode(QHeaderView::ResizeToContents);
    header.setSectionResizeMode(Value, QHeaderView::Stretch);
    ui_->panes->setSizes({280, 640});
    ui_->history->setVisible(center.HistorySet.isEmpty());  // else every row counts
    // Stored queries belong to a user name, so without one, or when filtering a sub-set, there is
    // no name to fill in.
    for (QWidget* box : std::initializer_list<QWidget*>{ui_->lblName, ui_->txtName})
        box->setVisible(center.HistorySet.isEmpty() && !center.UserName.isEmpty());
    if (purpose == Store) {
        setWindowTitle("新建条件");
        ui_->lblName->setText("条件名称(&N)");
        ui_->txtName->setPlaceholderText("例如：35岁以下");
    }

    new start::EmptyHint(ui_->lines, "双击左边的指标，增加一个条件。");
    connect(ui_->fields, &FieldTree::chosen, this, &dlgCompoundQuery::addCurrent);
    connect(ui_->cmdAdd, &QPushButton::clicked, this, &dlgCompoundQuery::addCurrent);
    connect(ui_->cmdRemove, &QPushButton::clicked, this, &dlgCompoundQuery::removeLine);
    connect(ui_->cmdOK, &QPushButton::clicked, this, &dlgCompoundQuery::accept);
    connect(ui_->cmdCancel, &QPushButton::clicked, this, &QDialog::reject);
    QVector<QueriedSet> sets = queriedSets(center, center.CodeId);
    if (!center.HistorySet.isEmpty()) {
        setWindowTitle("子集过滤");
        // A sub-set filter works on the rows of one set, so the other sets aren't offered. The
        // case of the id doesn't matter.
        sets.removeIf([&](const QueriedSet& set) {
            return set.id.compare(center.HistorySet, Qt::CaseInsensitive) != 0;
        });
    }
    ui_->fields->setSets(sets);
}

// Stands here because the unique_ptr needs the complete Ui class to delete it, and the header just
// declares that class.
dlgCompoundQuery::~dlgCompoundQuery() = default;

void dlgCompoundQuery::addCurrent() {
    if (const auto field = ui_->fields->current()) addLine(*field);
}

void dlgCompoundQuery::addLine(const common::Field& field) {
    const int row = ui_->lines->rowCount();
    ui_->lines->insertRow(row);
    lines_ << field;
    // The first line has nothing to be joined to. Its cell stays without a box, which read() and
    // text() allow for.
    if (row > 0) ui_->lines->setCellWidget(row, Relation, choice({"并且", "或者"}));
    ui_->lines->setCellWidget(row, Opens, choice({"", "(", "(("}));
    auto* name = new QTableWidgetItem(field.caption);
    name->setFlags(Qt::ItemIsEnabled | Qt::ItemIsSelectable);
    ui_->lines->setItem(row, Name, name);
    auto* how = new start::CellBox;
    // The operators differ from field to field, so an index wouldn't tell which one is meant; the
    // kind goes along as item data.
    for (const Operator& known : operatorsFor(field)) how->addItem(known.caption, known.kind);
    ui_->lines->setCellWidget(row, How, how);
    QLineEdit* value = valueBox(codes_, field);
    ui_->lines->setCellWidget(row, Value, value);
    // Empty and NotEmpty compare with no value. A disabled box is left out of text() and passed
    // over when accept() looks for a missing value.
    connect(how, &QComboBox::currentIndexChanged, value, [how, value] {
        const auto kind = Operator::Kind(how->currentData().toInt());
        value->setEnabled(kind != Operator::Empty && kind != Operator::NotEmpty);
    });
    ui_->lines->setCellWidget(row, Closes, choice({"", ")", "))"}));
    // Tab goes on from the last box of the line above, or from the table itself for the first
    // line. std::exchange gives the previous widget and keeps this cell for the next step; Name
    // has no widget and is skipped.
    QWidget* before = row > 0 ? ui_->lines->cellWidget(row - 1, Closes) : ui_->lines;
    for (int column = Relation; column <= Closes; ++column)
        if (QWidget* cell = ui_->lines->cellWidget(row, column))
            setTabOrder(std::exchange(before, cell), cell);
    ui_->lines->setCurrentCell(row, Name);
    value->setFocus();
}

void dlgCompoundQuery::removeLine() {
    const int row = ui_->lines->currentRow();
    if (row < 0) return;
    ui_->lines->removeRow(row);
    lines_.removeAt(row);
    // Matters when row 0 was removed: the line below it moves up and brings its relation box
    // along. In other cases this cell has none anyway.
    ui_->lines->removeCellWidget(0, Relation);  // the first line is joined to none
}

QueryCondition dlgCompoundQuery::read() const {
    const auto box = [&](int row, int column) {
        return qobject_cast<QComboBox*>(ui_->lines->cellWidget(row, column));
    };
    QueryCondition out{center_.TypeID, ui_->history->isChecked(), {}, center_.HistorySet};
    // Row 0 has no relation box, so the row is tested before the box is used. Index 1 is "或者"
    // (or), and bracket indexes are numbers of brackets: a second line with "或者", "((" and no
    // closing bracket gives true, 2 and 0.
    for (int row = 0; row < lines_.size(); ++row)
        out.lines << Comparison{row > 0 && box(row, Relation)->currentIndex() == 1,
                                box(row, Opens)->currentIndex(),
                                lines_[row],
                                Operator::Kind(box(row, How)->currentData().toInt()),
                                valueOf(*qobject_cast<QLineEdit*>(ui_->lines->cellWidget(row, Value))),
                                box(row, Closes)->currentIndex()};
    return out;
}

QString dlgCompoundQuery::Condition() const {
    return read().keyQuery(codes_);
}

QString dlgCompoundQuery::text() const {
    QStringList words;
    for (int row = 0; row < lines_.size(); ++row)
        for (int column = Relation; column <= Closes; ++column) {
            const QWidget* cell = ui_->lines->cellWidget(row, column);
            if (column == Name)
                words << lines_[row].caption;
            else if (const auto* box = qobject_cast<const QComboBox*>(cell))
                words << box->currentText();
            else if (const auto* value = qobject_cast<const QLineEdit*>(cell); value && value->isEnabled())
                words << value->text();
        }
    // Boxes without a bracket and empty values would leave double spaces in the sentence.
    words.removeAll("");
    return words.join(' ');
}

void dlgCompoundQuery::accept() {
    const QString name = ui_->txtName->text().trimmed();
    QString refusal;
    // A step runs as long as there is no refusal. A false from save() or finds() isn't a refusal:
    // the dialog then stays open without a message from here.
    try {
        refusal = read().refusal(codes_);
        if (refusal.isEmpty() && purpose_ == Store && name.isEmpty()) refusal = "请填写条件名称。";
        // With 1=0 the server has to compile the query but returns no rows. A query that it
        // rejects throws here and becomes the refusal, before anything is stored.
        if (refusal.isEmpty()) center_.Cn->Execute("select 1 from (" + Condition() + ") found where 1=0");
        // When asking, the name is optional; if there is one, the query is stored before the
        // search.
        if (refusal.isEmpty() && !name.isEmpty() && !save(name)) return;
        if (refusal.isEmpty() && purpose_ == Ask && !center_.finds({Condition(), text()}, this)) return;
    } catch (const std::exception& error) {
        refusal = desktop::wordsOf(error);
    }
    if (refusal.isEmpty()) return QDialog::accept();
    desktop::MsgBox(this, refusal, windowTitle());
    // After the message the cursor goes to the first value that is needed but still blank, if
    // there is one.
    for (int row = 0; row < lines_.size(); ++row)
        if (auto* value = qobject_cast<QLineEdit*>(ui_->lines->cellWidget(row, Value));
            value->isEnabled() && value->text().trimmed().isEmpty())
            return value->setFocus();
}

bool dlgCompoundQuery::save(const QString& name) {
    StoredQueries stored = center_.stored();
    // When the search keeps the dialog open after saving, a further OK under the same name
    // replaces the dialog's own entry without a question.
    if (name != saved_ && stored.has(name) &&
        desktop::MsgBox(this, {.text = "已有名为“" + name + "”的查询，要替换它吗？",
                               .title = windowTitle(),
                               .icon = desktop::Icon::Question,
                               .buttons = desktop::Buttons::YesNo,
                               .loses = true}) != desktop::Answer::Yes)
        return false;
    stored.save(name, Condition());
    saved_ = name;
    return true;
}

}  // namespace queries
