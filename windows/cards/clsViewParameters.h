#pragma once

#include <QStringList>
#include <QVector>

#include "ado/Connection.h"

namespace cards {

// A view: how a card shows and takes the fields of a set. Views are kept by name in the database; a private
// one serves its owner alone, a public one everybody. Each card has an object of its own.
class clsViewParameters {
  public:
    clsViewParameters(ado::Connection& cn, const QString& user) : cn_(&cn), user_(user.toUpper()) {}

    QString ViewName;     // empty: no view, everything below has its default
    QString CollectName;  // set table whose fields ItemID lists, "A001A001"
    QString ItemID;       // "A001A001.A0101,1.1;A001A001.A0107,0.2;": field, shown or not, place
    QString Memo;

    QString Font = "宋体,9,0,0,0";  // name, size, bold, italic, underlined
    QString ForColor = "0";  // hexadecimal 0xBBGGRR or the number of a system colour; "0", empty = default
    QString BakColor;
    int Border = 1;          // of the boxes: 0 none, 1 line
    int Shape = 1;           // 0 flat, 1 sunken
    int AlignLeORRi = 0;     // captions: 0 left, 1 right
    int Rows = 0, Cols = 0;  // 0 = as it fits
    int Grid = 0, GridX = 0,
        GridY = 0;  // space between rows is GridX times Grid, between columns GridY times

    // What the keys do: Enter and the arrows go on to other fields; the right button opens the settings.
    int MayEnter = 1, MayLeftRight = 1, MayUpDown = 1, MayPopup = 1;

    QString LimitChar;   // characters that can't be typed
    QString DateFormat;  // of dates that are only shown, "yyyy年mm月"
    int LimitLength = 0, DecimalDigits = 0, MaxValue = 0, MinValue = 0;  // 0 = no limit

    // The user's own and all public ones can be loaded. Any other name gives the defaults.
    void LoadParameters(const QString& view, const QString& setTable);

    void requireOwn(const QString& view) const;  // others may use a public one, but not change it
    // What a settings window saves of the view that is loaded.
    enum Part { Colours, Display, Fields, RowsAndColumns, Operation, Validity, Alignment };
    void SaveParameters(Part part) const;

    struct Listed {
        QString name, owner, setTable;
    };
    QVector<Listed> views() const;  // that the user can load
    bool ExistsViewName(const QString& view) const;
    enum Owner { Private, Public };
    void AddNewViewItem(const QString& view, Owner owner, const QString& memo) const;
    bool isOwn(const QString& owner) const;
    void DeleteViewItem(const QString& view) const;
    void ClearAllViewName() const;  // the user's own ones

    QStringList shownFields() const;  // of ItemID, in their order
    void setShownFields(const QString& setTable, const QStringList& fields);
    static bool isDateFormat(const QString& format);

  private:
    void readView(const ado::Row& row);
    void readEntry(const ado::Row& row);
    QString ownerName(Owner owner) const { return owner == Public ? "PUBLIC_" + user_ : user_; }
    void removeViews(const QString& condition, const QVariantList& values) const;

    ado::Connection* cn_;
    QString user_;
};

}  // namespace cards
