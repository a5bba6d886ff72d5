/*
 * Turns the row of a wage business item in GZ_BusinessItem into a BusinessSettings, and answers
 * questions about items and categories from the same table. read() finds the row by business,
 * item, unit type and category, and brings its lists into the forms that callers compare and
 * search. entryCondition() builds text for a WHERE, while rule() and LoadBusinessSettings() follow
 * the numbers in SF_List to the descriptions and names behind them. A BusinessSettings is a
 * snapshot: storeInitLoad() changes the table, not the object.
 */
#include "business/BusinessSettings.h"

#include "common/Categories.h"

namespace business {

namespace {

// Names of the entries "S12" or "F7" of a list, in their order.
QStringList names(ado::Connection& cn, const QString& list, QChar kind) {
    // The letter picks the table and the rest of the entry is the key: with kind 'S', "S12,F7"
    // looks up stmID 12 and skips F7. Pass the letter in upper case, since only the entries are
    // compared without case.
    const QString query = kind == 'S' ? "select stmName from ST_Main where stmID=?"
                                      : "select FormulaName from ST_Formula where FormulaID=?";
    QStringList out;
    for (const QString& entry : common::listEntries(list))
        if (entry.startsWith(kind, Qt::CaseInsensitive))
            out << cn.value(query, {entry.mid(1).toInt()}).toString();
    return out;
}

}  // namespace

BusinessSettings BusinessSettings::read(ado::Connection& cn, int businessId, const QString& item,
                                        const QString& unitType, const QString& category) {
    const ado::Recordset rows = cn.Execute(
        "select * from GZ_BusinessItem where BusinessID=? and BIName=? and UnitType=? and Typeid=?",
        {businessId, item, unitType, category});
    if (rows.RecordCount() == 0) throw std::runtime_error("没有找到业务“" + item.toStdString() + "”的设置。");
    const ado::Row row = rows.row();
    BusinessSettings out;
    out.BusinessId = businessId;
    out.BusinessItemName = item;
    out.UnitType = unitType;
    out.PersonType = category;
    out.AccountId = int(row.integer("AccountID"));
    out.UserNameList = row.text("UserNameList");
    out.LimitExpr = row.text("LimitExpr").trimmed();
    // Joined again from its entries, because CBusiness::Calculate() takes an empty text for an
    // item without standard tables and formulas.
    out.SF_List = common::listEntries(row.text("SF_List")).join(',');
    out.sets = common::setIds(row.text("SetidList"));
    out.HMCList = common::listEntries(row.text("HMCList"));
    out.DJb_List = common::listEntries(row.text("DJb_List"));
    out.TJBList = common::listEntries(row.text("TJBList"));
    out.CardpadList = common::listEntries(row.text("CardpadList"));
    // isSingle() compares with "CARDPAD" exactly, so blanks and lower case have to go here.
    out.InitLoad = row.text("InitLoad").trimmed().toUpper();
    out.datamode = row.integer("datamode") != 0;
    out.overstate = row.integer("overstate") != 0;
    // Only 1 allows editing, whereas any value but 0 sets the two flags above.
    out.Editstatus = row.integer("Editstatus") == 1;
    return out;
}

QString BusinessSettings::GetBusinessInitLoad(ado::Connection& cn) const {
    // Read again, as InitLoad of this object may be older than the last storeInitLoad().
    return read(cn, BusinessId, BusinessItemName, UnitType, PersonType).InitLoad;
}

void BusinessSettings::storeInitLoad(ado::Connection& cn, const QString& mode) const {
    cn.Execute(
        "update GZ_BusinessItem set InitLoad=? where BusinessID=? and BIName=? and UnitType=? and Typeid=?",
        {mode, BusinessId, BusinessItemName, UnitType, PersonType});
}

QString BusinessSettings::GetBusinessAccount() const {
    // The widths are minimums: 1 and 100 give "GZ" + "01" + "0100", but an account of five digits
    // keeps all five.
    return QString("GZ%1%2").arg(BusinessId, 2, 10, QChar('0')).arg(AccountId, 4, 10, QChar('0'));
}

bool doesWages(ado::Connection& cn, const QString& user, const QString& category) {
    for (const ado::Row row :
         cn.Execute("select UserNameList from GZ_BusinessItem where Typeid=?", {category}))
        if (common::listHas(row.text(0), user)) return true;
    return false;
}

QString entryCondition(const BusinessSettings& settings, const common::Rights& rights) {
    const QString main = settings.mainTable().name();
    QStringList parts{rights.clause(settings.mainTable())};
    if (!settings.LimitExpr.isEmpty())
        parts << main + ".B0110+" + main + ".A0100 in (" + settings.LimitExpr + ")";
    // A user without a restriction may bring an empty clause, which would leave a bare "and" in
    // the condition.
    parts.removeAll("");
    return parts.join(" and ");
}

QStringList SelectSet(ado::Connection& cn, const QString& category) {
    QString lists;
    // The comma keeps the last set of one row apart from the first of the next one.
    for (const ado::Row row :
         cn.Execute("select distinct SetidList from GZ_BusinessItem where Typeid=?", {category}))
        lists += row.text(0) + ",";
    return common::setIds(lists);
}

QString rule(ado::Connection& cn, const BusinessSettings& settings) {
    // The first formula decides, even when its description is empty. A list without formulas gives
    // an empty text.
    for (const QString& entry : common::listEntries(settings.SF_List))
        if (entry.startsWith('F', Qt::CaseInsensitive))
            return cn.value("select Description from ST_Formula where FormulaID=?", {entry.mid(1).toInt()})
                .toString();
    return {};
}

QString LoadBusinessSettings(ado::Connection& cn, const BusinessSettings& settings) {
    const auto category = [&](const QString& id) { return common::categoryName(cn, id); };
    const auto line = [](const QString& caption, const QStringList& entries) {
        return "【" + caption + "】" + entries.join("、") + "\n";
    };
    return "---------------------------------设置信息浏览---------------------------------\n" +
           line("单位类别", {category(settings.UnitType)}) +
           line("人员类别", {category(settings.PersonType)}) +
           line("操 作 员", common::listEntries(settings.UserNameList)) +
           line("标 准 表", names(cn, settings.SF_List, 'S')) +
           line("公    式", names(cn, settings.SF_List, 'F')) + "\n" +
           ado::serverTime().toString("yyyy-MM-dd HH:mm:ss");
}

}  // namespace business
