#pragma once

#include <QHash>
#include <QString>
#include <array>

#include "common/FieldModel.h"
#include "common/Viewer.h"

namespace grid {

struct SortKey {
    QString field;  // of any built set of the category; empty ends the list
    bool descending = false;
};

// What a grid shows. It keeps a copy from one load of its host to the next: an open cell, a deletion and each
// reload belong to what stands on the screen, whatever the host sets meanwhile.
struct RowpadSource : common::Viewer {
    ado::Connection* DataCn = nullptr;  // where the set tables are, such as in a received package; null: Cn
    QString SetID;
    QString ModuleCode;  // "PM", "TG", "GZ…": the column choice is kept for each

    // Which rows. All conditions hold together.
    QString Condition;      // key query; empty or "UN" = everybody
    QString DeptCondition;  // condition on the main set, "A001A001.B0110 like '01%'"; empty or "1=1" = all
    QString MasterB0110, MasterA0100;  // the person whose rows a sub-list shows
    QString HistoryCondition;          // condition on the rows of the set
    QString PeriodFilter;              // one more
    bool CurrentRecordsOnly = false;
    // Work tables that are read in place of a sub-set's own table ("A058A001"): to look at, not to change.
    QHash<QString, QString> Instead;

    QString ColumnScheme;  // "A0101,A0107": fields to hide
    QString FirstField;    // stands in front of the others until the user orders them himself
    std::array<SortKey, 10> PersonSortKeys, UnitSortKeys;
    std::array<QString, 3> PersonGroupField, UnitGroupField;

    ado::Connection& dataCn() const { return DataCn ? *DataCn : *Cn; }
    common::SetTable table() const { return {SetID, TypeID}; }
    bool isUnitSet() const { return SetID.startsWith('B', Qt::CaseInsensitive); }
    // Which rows of the set they are, in its own columns; empty: all of those persons.
    QString rowCondition() const;
    const std::array<SortKey, 10>& sortKeys() const { return isUnitSet() ? UnitSortKeys : PersonSortKeys; }
    const std::array<QString, 3>& groupFields() const {
        return isUnitSet() ? UnitGroupField : PersonGroupField;
    }
};

// All that hosts set, in any order. What is shown counts from the next load, what may be done at once.
struct RowpadSettings : RowpadSource {
    QString AppPath;
    bool ShowCodeNames = true;  // descriptions in place of codes
    bool WriteMode = false;     // codes after all
    bool AllowEdit = false;
    bool AllowRecordEdit = true;   // rows may be added and deleted
    bool AutoFieldCheck = false;   // told by hosts and without effect: every value is checked
    bool BusinessMode = false;     // rows that are being approved may be changed
    bool IsContractField = false;  // changes of linked fields go to the ChangeRecorder
    bool UndoMode = true;
    common::Place AddRecordValues;  // of the next added person
};

// How a grid looks. Colours are 0x00BBGGRR, or 0x80000000 and the number of a system colour.
struct RowpadLook {
    QString FontName;     // empty: the desktop's font
    double FontSize = 0;  // 0: the same
    bool FontBold = false, FontItalic = false;
    int LockedColor = int(0x80000016), CodeColor = int(0x80000005), GeneralColor = CodeColor;
    // 0 stays, 1 up, 2 down, 3 left, 4 right, 5 next, 6 previous, 8 first column of the next row
    int EnterDirection = 4;
    int IntervalRows = 0, IntervalColor = LockedColor;  // bands of so many rows

    // "<control name>.Txt", one line: font name in double quotes, size, bold, italic, the three colours,
    // Enter code, and, where the program knows bands, rows per band and band colour. What is missing or
    // unreadable stays as it is.
    void read(const QString& appPath, const QString& controlName);
    enum Form { EightFields, TenFields };  // a writer of eight keeps the two others of the file
    void write(const QString& appPath, const QString& controlName, Form form = TenFields) const;
};

}  // namespace grid
