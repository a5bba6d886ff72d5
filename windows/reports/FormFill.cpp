/*
 * Turns a form into finished sheets by compiling its rows once and then running them against the
 * values of persons or units. Compiling registers the sets that data_ has to read, so it happens
 * in the constructor, before data_.load. Afterwards empty gives the bare form, read followed by
 * registration gives one sheet per key, and table loads and fills a roster in one call. They share
 * add, which goes through fill and write to TextBuilder. A null place on this path means a line
 * without a person; report_, set by begin, holds the date, category and place for the expressions.
 */
#include "reports/FormFill.h"

#include "ado/Steps.h"
#include "common/Categories.h"
#include "common/MediaStore.h"
#include "common/PersonKeys.h"

namespace reports {

// Notes which parts of a cell's text are data.
class FormFill::TextBuilder {
  public:
    void addFixed(const QString& text) {
        text_ += text;
        // Blanks between two values don't count as fixed text, so such a cell stays pure data and
        // isn't Mixed.
        fixed_ |= !text.trimmed().isEmpty();
    }
    void addData(const QString& text, bool isAmount = false) {
        // Has to come before isData_ is set: a cell is an amount only if its sole piece of data is
        // one, and a second piece clears the flag.
        isAmount_ = isAmount && !isData_;
        isData_ = true;
        // The range starts where the text ends now, so it is noted before appending. Empty data
        // leaves no range but still makes the cell a data cell.
        if (!text.isEmpty()) data_ << Sheet::Range{int(text_.size()), int(text.size())};
        text_ += text;
    }
    bool endsWithBlank() const { return text_.endsWith(u'　'); }
    // Moves the text and ranges out, so a builder serves one cell.
    void put(Sheet& sheet, Sheet::Place at) {
        Sheet::Cell& cell = sheet.cell(at);
        cell.text = std::move(text_);
        cell.content = !isData_    ? Sheet::Printed
                       : fixed_    ? Sheet::Mixed
                       : isAmount_ ? Sheet::Amount
                                   : Sheet::Data;
        if (cell.content == Sheet::Mixed) sheet.data[at] = std::move(data_);
    }

  private:
    QString text_;
    QVector<Sheet::Range> data_;
    bool fixed_ = false, isData_ = false, isAmount_ = false;
};

// rows_ keeps pointers into form_.rows, so that list must not change once compiling has begun.
// Wage names are added to the form first because the rows' expressions may use them.
FormFill::FormFill(ado::Connection& cn, const forms::Form& form, const QString& category,
                   const Reading& reading)
    : cn_(cn),
      photos_(reading.photos ? *reading.photos : cn),
      form_(form),
      category_(category),
      data_(cn, category, reading) {
    if (form_.kind != forms::Kind::Card) data_.takeLastAssessments();
    categoryName_ = common::categoryName(cn, category);
    readWage(reading.rights);
    for (const forms::Row& row : form_.rows) {
        if (row.kind != forms::Row::Amount) {
            rows_.push_back(compiled(row));
            continue;
        }
        // The row itself is compiled with blank values for the three names. It is what addAmounts
        // prints as a filler line, while the lines with figures come from its amounts.
        Row all = compiled(row, {"", "''", "''"});
        // An item whose field the form's text already mentions gets no line here, so it isn't
        // shown twice.
        for (const WageItem& item : wage_)
            if (item.field.isEmpty() || !form_.text.contains(item.field))
                all.amounts.push_back(compiled(row, item));
        rows_.push_back(std::move(all));
    }
}

// Which amounts there are the dictionary says, so no form can forget one.
void FormFill::readWage(const common::Rights& rights) {
    // wage_ then stays empty, and a row for amounts yields nothing but its blank lines.
    if (data_.isForUnits() || form_.kind == forms::Kind::Card) return;
    const common::WageAmounts wage(cn_, {"A058", category_});
    wage_ = wageItems(wage.all(), formerAmounts(cn_, category_, rights), wage.hasWhole());
    addWageNames(form_, wage_);
}

FormFill::Row FormFill::compiled(const forms::Row& row) {
    Row out{&row, row.set.isEmpty() ? -1 : data_.useHistory(row.set), {}};
    for (const forms::Cell& cell : row.cells) out.cells.push_back({&cell, compiled(cell.pieces)});
    return out;
}

FormFill::Row FormFill::compiled(const forms::Row& row, const WageItem& item) {
    // The names are overwritten for each item, so the row and its condition must be compiled
    // before the next item sets them.
    form_.names["项目"] = {standards::Node::Text, item.caption, 1, 1};
    form_.names["金额"] = standards::parseValue(item.now);
    form_.names["原金额"] = standards::parseValue(item.former);
    Row out = compiled(row);
    // A missing amount counts as 0. With no present amount and a former one of 300 the line is
    // shown; with both missing or 0 it is left out.
    out.isShown = Expression(standards::parseValue("空为(金额,0)<>0 或 空为(原金额,0)<>0"), form_, data_);
    return out;
}

// A piece comes out as one of three kinds: fixed text, a single value, or parts repeated for the
// records of a set. With both a set and a value, the value chooses among the records. Parts are
// compiled by the same method, so they may nest.
std::vector<FormFill::Piece> FormFill::compiled(const std::vector<forms::Piece>& pieces) {
    std::vector<Piece> out;
    for (const forms::Piece& piece : pieces) {
        Piece& made = out.emplace_back();
        made.text = piece.text;
        made.last = piece.last;
        made.isValue = piece.value || !piece.set.isEmpty();
        made.isChoice = piece.value && !piece.set.isEmpty();
        if (piece.value) made.value = Expression(*piece.value, form_, data_);
        if (!piece.set.isEmpty()) made.set = data_.useHistory(piece.set);
        made.parts = compiled(piece.parts);
    }
    return out;
}

void FormFill::begin(const QString& unit, const QString& department, const QDate& today) {
    report_ = {today.isValid() ? today : ado::serverTime().date(), categoryName_,
               data_.nameOf("UN", unit) + data_.nameOf("UM", department)};
}

Sheet FormFill::frame() const {
    Sheet sheet;
    sheet.paper = form_.paper;
    sheet.widths = form_.widths;
    sheet.styles = form_.styles;
    sheet.footer = form_.footer;
    return sheet;
}

// Appends the row first and fills it afterwards, so sheet.rowCount() is the number of the new row.
// Columns count from 1, the vectors from 0. A cell joined to another gets neither style nor text
// of its own.
void FormFill::add(Sheet& sheet, const Row& row, const FormData::Place* place) const {
    Sheet::Row& out = sheet.rows.emplace_back();
    out.height = row.form->height;
    out.heading = row.form->kind == forms::Row::Heading;
    out.newPage = row.form->newPage;
    out.cells.resize(row.cells.size());
    for (int column = 1; column <= int(row.cells.size()); ++column) {
        const Cell& cell = row.cells[size_t(column - 1)];
        if (cell.form->join != forms::Cell::Own) {
            sheet.join(column, cell.form->join);
            continue;
        }
        out.cells[size_t(column - 1)].style = quint16(cell.form->style);
        fill(sheet, {sheet.rowCount(), column}, cell.pieces, place);
    }
}

void FormFill::write(TextBuilder& text, const std::vector<Piece>& pieces,
                     const FormData::Place* place) const {
    for (const Piece& piece : pieces) {
        if (!piece.isValue) {
            text.addFixed(piece.text);
        } else if (piece.parts.empty()) {
            // Without a place an expression is still worked out if it needs no data, such as one
            // that shows a constant; otherwise the cell is left blank.
            const Expression::Shown shown =
                place || !piece.value.needsData()
                    ? piece.value.shown(data_, place ? *place : FormData::Place(), report_)
                    : Expression::Shown();
            text.addData(shown.text, shown.isAmount);
        } else {
            const int count = place ? data_.records(place->person, piece.set) : 0;
            bool isFirst = true;
            // Takes just the last records if the piece says so: of 5 records with last = 3 it
            // starts at index 2, of 2 records at 0. With last = 0 it takes them all.
            for (int i = piece.last ? std::max(0, count - piece.last) : 0; i < count; ++i) {
                const FormData::Place record{place->person, piece.set, i};
                if (piece.isChoice && !piece.value.holds(data_, record, report_)) continue;
                // Sets records apart by a line break, unless the text already ends with a
                // full-width blank. Records passed over above don't reach this, so they leave no
                // empty lines. The break is added as data, since fixed text could make the cell
                // Mixed.
                if (!std::exchange(isFirst, false) && !text.endsWithBlank()) text.addData("\n");
                write(text, piece.parts, &record);
            }
            // No record was written: the empty data keeps the cell from being taken for printed
            // text.
            if (isFirst) text.addData({});
        }
    }
}

void FormFill::fill(Sheet& sheet, Sheet::Place at, const std::vector<Piece>& pieces,
                    const FormData::Place* place) const {
    TextBuilder text;
    write(text, pieces, place);
    text.put(sheet, at);
    if (pieces.size() != 1 || !pieces[0].value.isPhoto()) return;
    // Follows put, which sets the content by the text. Without a place the cell is still marked as
    // a photo but has no picture.
    sheet.cell(at).content = Sheet::Photo;
    if (place) sheet.photos[at] = common::MediaStore(photos_, category_, data_.key(place->person)).content(1);
}

// Takes the row number from the end of the sheet, so it must be called right after add for the
// same row.
void FormFill::noteSources(const Sheet& sheet, const Row& row, const FormData::Place& place) {
    if (form_.kind != forms::Kind::Card) return;
    for (size_t i = 0; i < row.cells.size(); ++i) {
        const std::vector<Piece>& pieces = row.cells[i].pieces;
        const int number = pieces.size() == 1 ? pieces[0].value.field() : -1;
        if (number < 0) continue;
        const common::Field& field = data_.field(number);
        // In a row of records, a field of another set isn't tied to the line's record, so its
        // record is -1.
        const bool isInTable = !row.form->set.isEmpty() && field.set == row.form->set;
        sources_.push_back({{sheet.rowCount(), int(i) + 1},
                            field.set,
                            field.name,
                            isInTable ? place.record : -1,
                            data_.id(number, place),
                            data_.value(number, place)});
    }
}

// Windows look for the mark and put totals in its place.
void FormFill::addEnd(Sheet& sheet, const Row& row, const FormData::Place* place) const {
    add(sheet, row, place);
    sheet.rows.back().end = true;
    // Text that the row itself wrote is kept; cells that came out empty get the mark.
    for (Sheet::Cell& cell : sheet.rows.back().cells)
        if (cell.isFirst() && cell.text.isEmpty()) cell.text = "END";
}

void FormFill::hideEmptyColumns(Sheet& sheet, int lastPerson) const {
    for (const int column : form_.optional) {
        // Walks up from the last person's line until a text is found. With 10 persons and
        // lastPerson = 12 it looks at rows 12 to 3, and reaching 2 means the column is empty.
        // Without persons the optional columns are all hidden.
        int row = lastPerson;
        while (row > lastPerson - data_.count() && sheet.text(row, column).isEmpty()) --row;
        if (row == lastPerson - data_.count()) sheet.hideColumn(column);
    }
}

Sheet FormFill::empty(const QString& unit) {
    begin(unit);
    if (unit.isEmpty()) report_.category.clear();  // the form may serve several
    Sheet sheet = frame();
    // A row appears at least once, or as often as its least number demands; a row for amounts has
    // no such minimum of one, so with least = 0 it is absent.
    for (const Row& row : rows_)
        for (int i = 0; i < std::max(int(row.form->kind != forms::Row::Amount), row.form->least); ++i)
            add(sheet, row, nullptr);
    return sheet;
}

void FormFill::read(const std::vector<common::PersonKey>& keys) {
    const common::SetTable main = data_.mainSet();
    QVariantList values;
    for (const common::PersonKey& key : keys) values << (main.isOfUnits() ? key.unit : key.joined());
    // One mark per key, without the leading comma: three keys give "?,?,?".
    const QString marks = QString(",?").repeated(values.size()).mid(1);
    data_.load(main.key() + " in (" + marks + ")", values);
}

// Works on what read loaded before. The sources are cleared even when the key isn't found, so they
// never belong to an earlier form.
std::optional<Sheet> FormFill::registration(const common::PersonKey& key) {
    sources_.clear();
    const int person = data_.find(key);
    if (person < 0) return std::nullopt;
    begin(key.unit);
    const bool isCard = form_.kind == forms::Kind::Card;  // with a line for the next record
    Sheet sheet = frame();
    FormData::Place place{person};
    for (const Row& row : rows_) {
        if (row.form->kind == forms::Row::Amount) {
            addAmounts(sheet, row, place);
            continue;
        }
        if (row.form->kind != forms::Row::Record) {
            add(sheet, row, &place);
            noteSources(sheet, row, place);
            continue;
        }
        const int count = data_.records(person, row.set);
        // isCard counts as 1: 3 records give 4 lines on a card and 3 elsewhere, and least = 6
        // gives 6 on both.
        for (int i = 0; i < std::max(count + isCard, row.form->least); ++i) {
            const FormData::Place record{person, row.set, i};
            add(sheet, row, i < count ? &record : nullptr);
            // Includes the line just after the last record, where a new one can be entered, but
            // not the blank lines below it.
            if (i <= count) noteSources(sheet, row, record);
        }
    }
    return sheet;
}

void FormFill::addAmounts(Sheet& sheet, const Row& row, const FormData::Place& place) const {
    int count = 0;
    for (const Row& amount : row.amounts) {
        if (!amount.isShown.holds(data_, place, report_)) continue;
        add(sheet, amount, &place);
        ++count;
    }
    // Pads with blank lines: 3 amounts shown and least = 5 add two.
    for (; count < row.form->least; ++count) add(sheet, row, nullptr);
}

Sheet FormFill::table(const Scope& scope, const QDate& today) {
    begin(scope.unit, scope.department, today);
    const common::SetTable main = data_.mainSet();
    const QString key = main.key();
    QStringList conditions;
    // Matches the code and what begins with it, so 0102 also finds 010201. Escaping keeps
    // wildcards in a code literal, and an empty code sets no condition.
    const auto below = [&](const char* column, const QString& code) {
        if (!code.isEmpty())
            conditions << QString("isnull(%1,'') like ").arg(column) +
                              common::quoted(common::escapedLike(code) + "%");
    };
    below("B0110", scope.unit);
    below("E0122", scope.department);
    QString persons = scope.condition.trimmed();
    // A key query on its own is used as it stands. With a unit or department it becomes one more
    // condition on the main set, and with nothing given the query covers the whole set.
    if (!conditions.isEmpty() || persons.isEmpty()) {
        if (!persons.isEmpty()) conditions << key + " in (" + persons + ")";
        persons = "select " + key + " from " + main.name() +
                  (conditions.isEmpty() ? "" : " where " + conditions.join(" and "));
    }
    const ado::Turn::Part all(0, 1);
    const common::PersonKeys keys(cn_, persons);
    {
        const ado::Turn::Part reading(0, 0.6);
        data_.load(key + " in (" + keys.query() + ")", {});
    }
    const ado::Turn::Part filling(0.6, 1);
    // Needs the persons, so it comes after the load; begin left the place empty if no unit or
    // department gave a name.
    if (report_.place.isEmpty()) report_.place = data_.commonUnit();

    Sheet sheet = frame();
    // Given in place of null so that headings and totals can also show expressions that need data.
    const FormData::Place whole;
    for (size_t i = 0; i < rows_.size(); ++i) {
        const Row& row = rows_[i];
        if (row.form->kind != forms::Row::Person) {
            add(sheet, row, &whole);
            continue;
        }
        sheet.rows.reserve(sheet.rows.size() + size_t(data_.count()) + rows_.size());
        ado::Steps persons(data_.count());
        for (FormData::Place place; place.person < data_.count(); ++place.person, persons.next())
            add(sheet, row, &place);
        // A total row right after the persons becomes the end row and is skipped by the loop.
        // Otherwise the person row is repeated without data to carry the mark.
        const bool total = i + 1 < rows_.size() && rows_[i + 1].form->kind == forms::Row::Total;
        // Taken before the end row is added, as hideEmptyColumns counts upwards from the last
        // person and the marks would make columns look filled.
        const int last = sheet.rowCount();
        addEnd(sheet, total ? rows_[++i] : row, total ? &whole : nullptr);
        hideEmptyColumns(sheet, last);
    }
    return sheet;
}

}  // namespace reports
