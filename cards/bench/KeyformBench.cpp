// The next person on a card, beside plain input boxes that are filled and painted.
#include <QApplication>
#include <QGridLayout>
#include <QLineEdit>

#include "cards/Keyform.h"
#include "common/Procedures.h"
#include "testing/Bench.h"
#include "testing/Installation.h"

namespace {

// Three columns of 20 boxes, as many as the comparison's title names for the card.
constexpr int boxes = 60;

}  // namespace

// Both sides walk through the same recordset in windows of the same size, so the difference lies
// in how they fill and paint their fields.
int main(int argc, char** argv) {
    QApplication application(argc, argv);
    common::registerProcedures();
    const testing::Installation installation;
    ado::Connection cn;
    installation.open(cn);
    // Queried once before the comparison, so this query isn't part of the measured time.
    const ado::Recordset persons = cn.Execute("select * from A001A001 order by ID");

    cards::Keyform card;
    card.Cn = &cn;
    card.rights = common::Rights::everything();
    card.TypeID = card.SetID = "A001";
    card.InputType = cards::Editing;
    QStringList fields;
    for (const ado::Row row : cn.Execute("select top 59 fieldname from sr_builtitem where setid='A001' and "
                                         "typeid='A001' order by ordersame"))
        fields << row.text(0);
    // Replaces the field rights set by everything() with the list just read, at most 59 names.
    card.rights.F_Priv = common::Granted(fields);
    card.resize(1400, 900);
    card.RefreshData();
    card.show();

    QWidget plain;
    auto* layout = new QGridLayout(&plain);
    std::vector<QLineEdit*> edits;
    // Fills column by column: box 25 lands in row 5 of column 1.
    for (int i = 0; i < boxes; ++i) layout->addWidget(edits.emplace_back(new QLineEdit), i % 20, i / 20);
    plain.resize(1400, 900);
    plain.show();
    // Handles the pending events of both windows first, so that their opening isn't measured.
    QApplication::processEvents();

    int place = 0;
    // Both sides share "place", so one goes on where the other stopped. It wraps around: with
    // three persons the rows are 1, 2, 0, 1. At least one person is needed for the remainder.
    const auto next = [&] { return persons.at(place = (place + 1) % persons.RecordCount()); };
    testing::compare("next person on a card of 60 fields", {[&] {
                         for (int i = 0; i < 20; ++i) {
                             const ado::Row person = next();
                             card.B0110 = person.text("B0110");
                             card.A0100 = person.text("A0100");
                             card.ShowRecord();
                             // Without this the changes would wait in the event queue and painting
                             // wouldn't count.
                             QApplication::processEvents();
                         }
                     }},
                     {[&] {
                         for (int i = 0; i < 20; ++i) {
                             const ado::Row person = next();
                             for (int field = 0; field < boxes; ++field)
                                 edits[size_t(field)]->setText(person.text(field));
                             QApplication::processEvents();
                         }
                     }});
    return 0;
}
