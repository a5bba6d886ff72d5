/*
 * Reads and writes the views of cards, which lie in three tables joined by ViewName: one for the
 * look, one for keys and limits, and one for the fields shown of each set. LoadParameters starts
 * from defaults and fills in what it finds for the user. SaveParameters writes back a single part,
 * after checking the owner and inside a transaction. Users can load more than they can change:
 * loading admits public views of any owner, while saving and deleting are held to the user's own
 * names.
 */
#include "cards/clsViewParameters.h"

#include <utility>

#include "common/Names.h"

namespace cards {

namespace {

// Settings of the whole view stand in the row of this name.
constexpr auto wholeView = "SYS_SET";

// The brackets make the underscore a plain character, since LIKE takes a bare one for any single
// character. Each query that uses this condition must bind the user at its question mark.
constexpr auto loadable = "(UserName like 'PUBLIC[_]%' or UserName=?)";

}  // namespace

bool clsViewParameters::isDateFormat(const QString& format) {
    static const QString all =
        ",yyyy-mm-dd, yyyy-mm, yyyy.mm.dd, yyyy.mm, yyyy-m-d, yyyy-mmm-d, yy-m-d, yy-mmm-d, mm-d-yy, mmm-d-yy, "
        "mm-d-yyyy, mmm-d-yyyy, mmm-yyyy, m-yyyy, yyyy年mm月, yyyy年mm月dd日,";
    // Case doesn't matter. An empty format passes, because every string contains the empty one.
    return all.contains(format, Qt::CaseInsensitive);
}

// Each entry is "table.field,flag.position". From "T.F1,1.1;T.F2,0.2;" only F1 is returned: the
// part after the comma starts with 1 for F1 and with 0 for F2.
QStringList clsViewParameters::shownFields() const {
    QStringList out;
    for (const QString& item : ItemID.split(';', Qt::SkipEmptyParts))
        if (item.section(',', 1).startsWith('1')) out << item.section(',', 0, 0).section('.', 1).trimmed();
    return out;
}

// Writes the form that shownFields reads: F1 and F2 of table T become "T.F1,1.1;T.F2,1.2;". Fields
// not chosen are left out altogether, and an empty choice leaves an empty text.
void clsViewParameters::setShownFields(const QString& setTable, const QStringList& fields) {
    CollectName = setTable;
    ItemID.clear();
    for (qsizetype i = 0; i < fields.size(); ++i)
        ItemID += QString("%1.%2,1.%3;").arg(setTable, fields[i]).arg(i + 1);
}

// Resets everything but the connection and the user first, so nothing of an earlier view remains.
// An empty name, an unknown one or a view that the user may not load ends with these defaults.
void clsViewParameters::LoadParameters(const QString& view, const QString& setTable) {
    *this = clsViewParameters(*cn_, user_);
    const QString name = view.trimmed();
    if (name.isEmpty()) return;
    const ado::Recordset views = cn_->Execute(
        QString("select * from Com_viewParameters where ViewName=? and ") + loadable, {name, user_});
    if (views.RecordCount() == 0) return;
    readView(views.at(0));
    const ado::Recordset entry =
        cn_->Execute("select * from Com_TextParameters where ViewName=? and FieldName=?", {name, wholeView});
    if (entry.RecordCount() > 0) readEntry(entry.at(0));
    // Set even if the view has no fields stored for this set; the list is then empty.
    CollectName = setTable;
    ItemID =
        cn_->value("select ItemId from Com_ViewItems where ViewName=? and CollectName=?", {name, setTable})
            .toString();
}

void clsViewParameters::readView(const ado::Row& row) {
    ViewName = row.text("ViewName");
    Memo = row.text("Memo");
    Font = row.text("Font");
    ForColor = row.text("ForColor");
    BakColor = row.text("BakColor");
    AlignLeORRi = row.integer("AlignLeORRi") == 1;
    // Pairs each column with the member that takes it. A new number needs a pair here and a column
    // in SaveParameters, or it would be saved without being read, or the reverse.
    for (const auto& [column, value] :
         {std::pair("Border", &Border), std::pair("Shape", &Shape), std::pair("Rows", &Rows),
          std::pair("Cols", &Cols), std::pair("Grid", &Grid), std::pair("GridX", &GridX),
          std::pair("GridY", &GridY)})
        *value = int(row.integer(column));
}

void clsViewParameters::readEntry(const ado::Row& row) {
    for (const auto& [column, value] :
         {std::pair("MayEnter", &MayEnter), std::pair("MayLeftRight", &MayLeftRight),
          std::pair("MayUpDown", &MayUpDown), std::pair("MayPopup", &MayPopup),
          std::pair("LimitLength", &LimitLength), std::pair("DecimalDigits", &DecimalDigits),
          std::pair("MaxValue", &MaxValue), std::pair("MinValue", &MinValue)})
        *value = int(row.integer(column));
    LimitChar = row.text("LimitChar");
    // A stored format that isn't known is dropped, so the view then has none.
    DateFormat = isDateFormat(row.text("DateFormat")) ? row.text("DateFormat") : QString();
}

void clsViewParameters::requireOwn(const QString& view) const {
    const QString owner =
        cn_->value("select UserName from Com_viewParameters where ViewName=?", {view}).toString();
    // An empty owner, as when no such view is found, passes here. The update step of
    // SaveParameters reports a missing row with a message of its own.
    if (!owner.isEmpty() && !isOwn(owner))
        throw std::runtime_error("您没有修改用户" + QString(owner).remove("PUBLIC_").toStdString() +
                                 "的视图的权限！");
}

void clsViewParameters::SaveParameters(Part part) const {
    requireOwn(ViewName);
    using Columns = std::vector<std::pair<const char*, QVariant>>;
    // The text in "row" is a further condition, beginning with " and", and is appended to both
    // statements; it must not contain question marks, since no value is bound for it.
    const auto update = [&](const char* table, const QString& row, const Columns& columns) {
        QStringList names;
        QVariantList values;
        for (const auto& [name, value] : columns) {
            names << common::bracketed(name) + "=?";
            values << value;
        }
        // An UPDATE that meets no row is no error in SQL, so without this look a save to a deleted
        // view would seem to succeed.
        const ado::Recordset known =
            cn_->Execute(QString("select 1 from %1 where ViewName=?").arg(table) + row, {ViewName});
        if (known.RecordCount() == 0)
            throw std::runtime_error(("视图“" + ViewName + "”已被删除。").toStdString());
        // The name is bound last because its mark follows those of the columns: Shape and Border
        // take the first two values, ViewName the third.
        cn_->Execute(QString("update %1 set ").arg(table) + names.join(',') + " where ViewName=?" + row,
                     values << ViewName);
    };
    const auto view = [&](const Columns& columns) { update("Com_viewParameters", "", columns); };
    const auto entry = [&](const Columns& columns) {
        update("Com_TextParameters", " and FieldName=" + common::quoted(wholeView), columns);
    };
    // If a step throws, commit isn't reached.
    ado::Transaction transaction(*cn_);
    switch (part) {
        case Colours: view({{"Font", Font}, {"ForColor", ForColor}, {"BakColor", BakColor}}); break;
        case Display: view({{"Shape", Shape}, {"Border", Border}}); break;
        case Fields:
            // A new view has no row for its fields, since AddNewViewItem makes none. It is
            // inserted first so that the update below has something to change.
            if (cn_->value("select count(*) from Com_ViewItems where ViewName=? and CollectName=?",
                           {ViewName, CollectName})
                    .toInt() == 0)
                cn_->Execute("insert into Com_ViewItems(ViewName,CollectName) values(?,?)",
                             {ViewName, CollectName});
            cn_->Execute("update Com_ViewItems set ItemId=? where ViewName=? and CollectName=?",
                         {ItemID, ViewName, CollectName});
            break;
        case RowsAndColumns:
            view({{"Rows", Rows}, {"Cols", Cols}, {"Grid", Grid}, {"GridX", GridX}, {"GridY", GridY}});
            break;
        case Operation:
            entry({{"MayEnter", MayEnter},
                   {"MayLeftRight", MayLeftRight},
                   {"MayUpDown", MayUpDown},
                   {"MayPopup", MayPopup}});
            break;
        case Validity:
            entry({{"DateFormat", DateFormat},
                   {"DecimalDigits", DecimalDigits},
                   {"LimitChar", LimitChar},
                   {"LimitLength", LimitLength},
                   {"MaxValue", MaxValue},
                   {"MinValue", MinValue}});
            break;
        case Alignment: view({{"AlignLeORRi", AlignLeORRi}}); break;
    }
    transaction.commit();
}

// A view can hold fields of several sets; the smallest set name stands for it here, so each view
// is listed once.
QVector<clsViewParameters::Listed> clsViewParameters::views() const {
    QVector<Listed> out;
    for (const ado::Row row : cn_->Execute(
             QString("select v.ViewName,v.UserName,(select min(i.CollectName) from Com_ViewItems i where "
                     "i.ViewName=v.ViewName) CollectName from Com_viewParameters v where ") +
                 loadable + " order by v.ViewName",
             {user_}))
        out.append({row.text(0), row.text(1), row.text(2).trimmed()});
    return out;
}

// Looks at the views of all users, because the tables are joined by the name alone.
bool clsViewParameters::ExistsViewName(const QString& view) const {
    return cn_->value("select count(*) from Com_viewParameters where ViewName=?", {view}).toInt() > 0;
}

// Both rows are needed: saving keys or limits updates the second one and throws if it is missing.
// The transaction keeps a view from being left with only the first.
void clsViewParameters::AddNewViewItem(const QString& view, Owner owner, const QString& memo) const {
    ado::Transaction transaction(*cn_);
    cn_->Execute(
        "insert into Com_viewParameters(ViewName,[Border],Shape,[Rows],Cols,Grid,GridX,GridY,UserName,Memo) "
        "values(?,1,1,0,0,0,0,0,?,?)",
        {view, ownerName(owner), memo});
    cn_->Execute(
        "insert into Com_TextParameters(ViewName,FieldName,MayEnter,MayLeftRight,MayPopup,MayUpDown,[Border],"
        "Shape) values(?,?,1,1,1,1,0,0)",
        {view, wholeView});
    transaction.commit();
}

// Covers the user's private views and those published under the user's own public name, without
// regard to case. Public views of others are not included, though they can be loaded.
bool clsViewParameters::isOwn(const QString& owner) const {
    return owner.compare(user_, Qt::CaseInsensitive) == 0 ||
           owner.compare(ownerName(Public), Qt::CaseInsensitive) == 0;
}

// The condition becomes part of the SQL text and is used in all three statements, each time with
// the same values, so its marks must match them in number and order.
void clsViewParameters::removeViews(const QString& condition, const QVariantList& values) const {
    const QString own =
        " where ViewName in (select ViewName from Com_viewParameters where " + condition + ")";
    ado::Transaction transaction(*cn_);
    // These rows go first: they are found through Com_viewParameters, and once its rows were
    // deleted the inner query would find no names.
    for (const char* table : {"Com_ViewItems", "Com_TextParameters"})
        cn_->Execute("delete from " + QString(table) + own, values);
    cn_->Execute("delete from Com_viewParameters where " + condition, values);
    transaction.commit();
}

// A view of another user doesn't meet the condition, so it stays and no error is raised.
void clsViewParameters::DeleteViewItem(const QString& view) const {
    removeViews("ViewName=? and UserName in (?,?)", {view, ownerName(Private), ownerName(Public)});
}

void clsViewParameters::ClearAllViewName() const {
    removeViews("UserName in (?,?)", {ownerName(Private), ownerName(Public)});
}

}  // namespace cards
