/*
 * Logs in as a user with narrow rights and looks through the windows for anything he mustn't see.
 * SetUp writes the rights and gathers the forbidden names and headings in hidden before the
 * program is opened. The test then opens dialogs, the view window and the forms in turn, collects
 * the texts of each and compares them with that list.
 */
#include <QAbstractItemView>
#include <QComboBox>
#include <QLabel>

#include "reports/VqxReport.h"
#include "staff/tests/StaffWindow.h"

using namespace staff;

namespace {

// A user who may see the women of one school, but neither their dates of birth nor their families.
class Strangers : public StaffWindow {
  protected:
    void SetUp() override {
        ado::Connection cn;
        installation.open(cn, "Wage", "SA");
        QStringList fields;
        // Grants each field except A0111, the date of birth.
        for (const ado::Row row :
             cn.Execute("select distinct FieldName from sr_builtitem where FieldName<>'A0111'"))
            fields << row.text(0);
        // Has to come before open(), which logs in with these rights. The doubled quotes leave
        // single ones in the column: ('A001','A004','A055','A058').
        cn.Execute(
            "update SM_User_Privileges set CONDITION_PRIV=?,F_Priv=?,"
            "T_Priv='(''A001'',''A004'',''A055'',''A058'')' where UserName='WANG'",
            {"#$%&.A0107='2'", fields.join(',')});
        // The condition belongs to the second select alone. So everybody in A001A001 is hidden,
        // and from A001A002 those who aren't women or whose unit isn't under 0102.
        for (const ado::Row row :
             cn.Execute("select A0101 from A001A001 union select A0101 from A001A002 where A0107<>'2' or "
                        "left(B0110,4)<>'0102'"))
            hidden << row.text(0);
        hidden << "出生日期"
               << "家庭成员";
        open("Staffbook", "WANG");
    }

    // Walks the whole model and not just the rows on the screen. Children hang on column 0 in Qt's
    // tree models, so the descent is made there and no branch is read twice.
    static void read(const QAbstractItemModel& model, const QModelIndex& parent, QStringList& out) {
        for (int row = 0; row < model.rowCount(parent); ++row)
            for (int column = 0; column < model.columnCount(parent); ++column) {
                const QModelIndex at = model.index(row, column, parent);
                out << at.data().toString();
                if (column == 0) read(model, at, out);
            }
    }
    // All that somebody can read there.
    static QStringList texts(const QWidget& window) {
        QStringList out;
        for (const auto* view : window.findChildren<QAbstractItemView*>()) {
            if (!view->model()) continue;
            read(*view->model(), {}, out);
            for (int column = 0; column < view->model()->columnCount(); ++column)
                out << view->model()->headerData(column, Qt::Horizontal).toString();
        }
        for (const auto* label : window.findChildren<QLabel*>()) out << label->text();
        for (const auto* report : window.findChildren<reports::VqxReport*>())
            for (int row = 1; row <= report->sheet().rowCount(); ++row)
                for (int column = 1; column <= report->sheet().columnCount(); ++column)
                    out << report->sheet().text(row, column);
        return out;
    }
    // Looks for a part of the text, so that a name inside a longer sentence or cell is found too.
    void expectNobody(const QWidget& window, const QString& where) {
        for (const QString& text : texts(window))
            for (const QString& name : hidden)
                EXPECT_FALSE(text.contains(name)) << where.toStdString() << ": " << text.toStdString();
    }
    void run(const char* key) {
        action(key)->setEnabled(true);  // not the right to the command is asked here
        action(key)->trigger();
    }

    QStringList hidden;
};

TEST_F(Strangers, StayUnseenEverywhere) {
    EXPECT_EQ(list().shownCount(), 10);
    expectNobody(*window, "list");
    for (const char* key : {"mnuSingleStats", "mnuComplexStats", "mnuSimpleStats", "menu_TwoCount",
                            "mnuRoster", "mnudatecx", "mnuPandUInfor", "menu_JdQuery", "mnuQuery", "mnudz",
                            "mnuLT", "mnuFieldCal", "mnuBathModify", "mnuFieldAdjust"}) {
        // Counts the dialogs, because a command that opened none would otherwise pass without
        // having been looked at.
        int opened = 0;
        testing::onDialog("", [&](QWidget& dialog) {
            ++opened;
            expectNobody(dialog, key);
            // The key is a plain char pointer, so it is wrapped in a string to compare the
            // letters. Ten persons are shown, and the roster names the school once for each.
            if (key == std::string("mnuRoster")) EXPECT_EQ(texts(dialog).count("市第一中学"), 10);
            dialog.close();
        });
        run(key);
        ASSERT_EQ(opened, 1) << key;
    }
    action("menu_StView")->trigger();
    expectNobody(*window->active(), "view");
    hidden.removeAll("李梅");  // who has entered the orders
    for (const char* key : {"mnuRegister", "mnuInformationList"}) {
        run(key);
        auto& forms = *window->active()->findChild<QComboBox*>("cboRegistry");
        for (int form = 0; form < forms.count(); ++form) {
            forms.setCurrentIndex(form);
            emit forms.activated(form);
            expectNobody(*window->active(), forms.currentText());
        }
    }
}

}  // namespace
