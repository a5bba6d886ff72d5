#pragma once

#include <QAbstractTableModel>
#include <QFont>

#include "grid/RowpadEditor.h"

namespace grid {

// Rows, group headings and cells of a grid for its view. A line is what the view shows: a row, or the heading
// of a group.
class RowpadModel : public QAbstractTableModel {
    Q_OBJECT

  public:
    RowpadModel(const RowpadSource& shown, const RowpadSettings& settings, const RowpadLook& look,
                QObject* parent = nullptr);

    // Columns as hosts number them: unit, person code, name, ID and then the fields; without persons: unit,
    // ID, fields. Which fields, and in which order, the user may have chosen; empty = all.
    void open();  // reads the codes anew
    void show(const QStringList& chosen);
    void clear(bool isUnread = false);  // True: there may be rows, but they can't be read

    struct Column {
        common::Field field;
        int value = -1;  // place in RowpadRows::values; -1: part of the key
        bool hidden = false;
    };
    const std::vector<Column>& columns() const { return columns_; }
    QVector<int> shownColumns() const;
    int columnOf(const QString& field) const;                         // -1: not shown
    const QVector<common::Field>& fields() const { return fields_; }  // all that the user may see
    const RowpadQuery& query() const { return query_; }
    RowpadRows& rows() { return *rows_; }
    const RowpadRows& rows() const { return *rows_; }
    RowpadEditor& editor() { return editor_; }
    const common::FieldValues& texts() const { return *texts_; }
    const common::CodeBook& codes() const { return *codes_; }

    // Rows that may be among the keys of a query, in the order of the list: each cell is looked at before it
    // counts. For the thread of some work, once all keys are read.
    std::vector<int> rowsWith(const QString& keys, const QVariantList& values) const;

    int rowAt(int line) const;  // -1: the heading of a group
    int lineOf(int row) const;
    const RowpadRows::Heading* headingAt(int line) const;
    int headOf(int line) const;  // where the headings right above a row begin
    QString headingText(const RowpadRows::Heading& heading) const;

    QVariant value(int row, int column) const;
    QString text(int row, int column) const;
    QString shownText(const common::Field& field,
                      const QVariant& value) const;  // codes or descriptions, as set
    Change changeOf(int row, int column) const;      // from what is shown there
    // Checks a typed text; without a reason against it, "change" holds what is to be written.
    QString check(const QString& typed, Change& change) const;
    QString check(int row, int column, const QString& typed, Change& change) const;
    void changed();  // reads and shows all rows anew
    void showAgain();
    void setKeys(RowKeys keys);                        // of all rows, read since the list was shown
    bool readPerson(const common::PersonKey& person);  // see RowpadRows
    void addRow(const RowKey& key);  // behind the last one, though no condition of the grid may fit it

    int rowCount(const QModelIndex& parent = {}) const override;
    int columnCount(const QModelIndex& parent = {}) const override;
    QVariant data(const QModelIndex& index, int role) const override;
    QVariant headerData(int section, Qt::Orientation orientation, int role) const override;
    Qt::ItemFlags flags(const QModelIndex& index) const override;
    bool canFetchMore(const QModelIndex&) const override { return isUnread_; }

  signals:
    void unreadable(const QString& why) const;  // while the view asked for a cell
    void unread() const;                        // it shows a row whose key isn't known yet
    void gone(int row) const;                   // it shows one that isn't there any more
    void waiting() const;                       // it shows a row that can't be read while others work

  private:
    QVector<common::Field> readShownFields(const common::SetTable& table, const QStringList& chosen);
    void openColumns(const QStringList& chosen);
    void readRows();
    void forgetRows();
    void addColumn(const common::Field& field, int value, bool hidden = false);
    int headingsUpTo(int line) const;
    QColor background(int row, const Column& column) const;

    const RowpadSource& shown_;
    const RowpadSettings& settings_;
    const RowpadLook& look_;
    std::unique_ptr<common::CodeBook> codes_;
    std::unique_ptr<common::FieldValues> texts_;
    QVector<common::Field> fields_;
    std::vector<Column> columns_;
    RowpadQuery query_;
    std::unique_ptr<RowpadRows> rows_ = std::make_unique<RowpadRows>();
    bool isUnread_ = false;  // the rows are still to come, or their reading was stopped
    int coming_ = 0;         // lines that the views get in a moment
    RowpadEditor editor_;
};

QColor textOn(const QColor& back);  // the usual colour, where it can be read there
QColor colourOf(int colour);        // 0x00BBGGRR, or 0x80000000 and the number of a system colour

}  // namespace grid
