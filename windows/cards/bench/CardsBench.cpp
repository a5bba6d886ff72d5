// The next person on each of the two cards, beside as many plain input boxes that are filled and painted. A
// template is a page as on paper, whose rows move with what a person has: around its boxes everything is
// painted anew.
#include <QApplication>
#include <QGridLayout>
#include <QLineEdit>

#include "cards/Cardpad.h"
#include "cards/Keyform.h"
#include "common/Procedures.h"
#include "reports/VqxReport.h"
#include "testing/Bench.h"
#include "testing/Installation.h"

namespace {

// What is painted behind the boxes: nothing, or what a template prints around them.
struct Plain : QWidget {
    // Without a page the background stays plain. Rows and columns of the sheet count from 1.
    void paintEvent(QPaintEvent*) override {
        if (!page) return;
        QPainter painter(this);
        painter.fillRect(rect(), Qt::white);
        const reports::Sheet& sheet = page->sheet();
        for (int row = 1; row <= sheet.rowCount(); ++row)
            for (int column = 1; column <= sheet.columnCount(); ++column) {
                const reports::Sheet::Place place{row, column};
                const QRectF cell = page->rectOf(place);
                // Cells outside the widget's area are skipped, so the baseline spends no drawing
                // on parts of the page that can't be seen.
                if (!sheet.cell(place).isFirst() || !cell.intersects(rect())) continue;
                painter.drawRect(cell);
                if (sheet.cell(place).content == reports::Sheet::Printed)
                    painter.drawText(cell.bottomLeft(), sheet.text(row, column));
                // The photo is decoded anew at each painting, so that work is part of the measured
                // time.
                if (sheet.cell(place).content == reports::Sheet::Photo)
                    painter.drawImage(cell, QImage::fromData(sheet.photos.value(place)));
            }
    }
    // Not owned; the page has to live as long as this widget can be painted.
    const reports::VqxReport* page = nullptr;
};

// Goes on to the next twenty persons: on a card, and in plain boxes.
void compare(const char* name, const ado::Recordset& persons, int boxes,
             const std::function<void(const QString& unit, const QString& person)>& show,
             const reports::VqxReport* page = nullptr) {
    Plain plain;
    plain.page = page;
    auto* layout = new QGridLayout(&plain);
    std::vector<QLineEdit*> edits;
    // Twenty boxes go below each other before the next column starts: box 45 stands in row 5 of
    // column 2, both counted from 0. The layout hands the boxes to the widget, which deletes them.
    for (int i = 0; i < boxes; ++i) layout->addWidget(edits.emplace_back(new QLineEdit), i % 20, i / 20);
    plain.resize(1400, 900);
    plain.show();
    // The first showing is handled here, before anything is compared.
    QApplication::processEvents();

    // Both sides share this position, so each goes on where the last step stopped. It wraps at the
    // end: with three persons the rows are 1, 2, 0, 1. The remainder needs at least one person.
    int place = 0;
    const auto forNext = [&](const std::function<void(const ado::Row&)>& step) {
        for (int i = 0; i < 20; ++i) {
            step(persons.at(place = (place + 1) % persons.RecordCount()));
            // Pending paint events are handled after each person, so painting counts and isn't
            // merged over several steps.
            QApplication::processEvents();
        }
    };
    const int columns = int(persons.columns().size());
    testing::compare(
        name, {[&] { forNext([&](const ado::Row& row) { show(row.text("B0110"), row.text("A0100")); }); }},
        {[&] {
            forNext([&](const ado::Row& row) {
                // With more boxes than columns the values repeat: with 40 columns, box 45 shows
                // column 5.
                for (int i = 0; i < boxes; ++i) edits[size_t(i)]->setText(row.text(i % columns));
                // Setting the texts repaints only the boxes; the printed page around them has to
                // be asked for.
                if (page) plain.update();
            });
        }});
}

}  // namespace

int main(int argc, char** argv) {
    QApplication application(argc, argv);
    common::registerProcedures();
    const testing::Installation installation;
    ado::Connection cn;
    installation.open(cn);
    const ado::Recordset persons = cn.Execute("select * from A001A001 order by ID");

    cards::Keyform byView;
    byView.Cn = &cn;
    byView.rights = common::Rights::everything();
    byView.TypeID = byView.SetID = "A001";
    byView.InputType = cards::Editing;
    QStringList fields;
    for (const ado::Row row : cn.Execute("select top 59 fieldname from sr_builtitem where setid='A001' and "
                                         "typeid='A001' order by ordersame"))
        fields << row.text(0);
    // The rights are narrowed to the chosen fields before RefreshData, which builds the card from
    // its settings.
    byView.rights.F_Priv = common::Granted(fields);
    byView.resize(1400, 900);
    byView.RefreshData();
    byView.show();
    compare("next person on a card of 60 fields", persons, 60,
            [&](const QString& unit, const QString& person) {
                byView.B0110 = unit;
                byView.A0100 = person;
                // Moves to another record on the card already built, so building isn't part of the
                // comparison.
                byView.ShowRecord();
            });

    cards::Cardpad byTemplate;
    byTemplate.Cn = &cn;
    byTemplate.rights = common::Rights::everything();
    byTemplate.TypeID = "A001";
    byTemplate.TemplateID = 1;
    byTemplate.LockEdit = false;
    byTemplate.resize(1400, 900);
    byTemplate.RefreshTemplate();
    byTemplate.show();
    // Counted on the loaded template, so the plain side gets as many input boxes as the card has.
    const auto boxes = byTemplate.findChildren<QLineEdit*>().size();
    compare(
        "next person on a card by template", persons, int(boxes),
        [&](const QString& unit, const QString& person) { byTemplate.OpenTemplate(unit, person); },
        byTemplate.findChild<reports::VqxReport*>());
    return 0;
}
