/*
 * Shows what is stored of one person or unit in a modal dialog: a list of sets, the rows of the
 * chosen set, and a photo. ShowDetails first keeps the viewer, the key and a new code book, since
 * selecting the first set already runs showSet, which needs all three. From then on each change of
 * the list's current row reads that set from the database again. Nothing is written back.
 */
#include "cards/PersonInfoViewer.h"

#include <QHeaderView>
#include <QPixmap>

#include "common/Categories.h"
#include "common/MediaStore.h"
#include "common/Tables.h"
#include "desktop/Messages.h"
#include "reports/Picture.h"
#include "ui_PersonInfoViewer.h"

namespace cards {

PersonInfoViewer::PersonInfoViewer(QWidget* parent)
    : QDialog(parent), ui_(std::make_unique<Ui::PersonInfoViewer>()) {
    ui_->setupUi(this);
    ui_->panes->setSizes({200, 700});
    connect(ui_->cmdClose, &QPushButton::clicked, this, &QDialog::reject);
    connect(ui_->sets, &QListWidget::currentRowChanged, this, &PersonInfoViewer::showSet);
}

PersonInfoViewer::~PersonInfoViewer() = default;

void PersonInfoViewer::ShowDetails(const common::Viewer& viewer, const common::PersonKey& key) {
    viewer_ = viewer;
    // For a unit the person part of the key is emptied, so that the key names the unit alone
    // wherever it is passed on.
    key_ = {key.unit, viewer.isForUnits() ? QString() : key.person};
    codes_ = std::make_unique<common::CodeBook>(*viewer.Cn);
    if (viewer.isForUnits()) setWindowTitle("机构信息");
    // If a load throws, the dialog has not been shown yet, so the message stands over the parent
    // and exec is not reached.
    try {
        listSets();
        showPhoto();
    } catch (const std::exception& error) {
        desktop::MsgBox(parentWidget(), desktop::wordsOf(error), windowTitle());
        return;
    }
    exec();
}

ado::Recordset PersonInfoViewer::rowsOf(const QString& table) const {
    // Sorting is asked for only where the column exists, because the query would fail on an
    // unknown one.
    const QString order = common::hasColumn(*viewer_.Cn, table, "ID") ? " order by ID" : "";
    if (viewer_.isForUnits())
        return viewer_.Cn->Execute("select * from " + table + " where B0110=?" + order, {key_.unit});
    return viewer_.Cn->Execute("select * from " + table + " where B0110=? and A0100=?" + order,
                               {key_.unit, key_.person});
}

void PersonInfoViewer::listSets() {
    for (const common::NamedSet& set : common::shownSets(viewer_)) {
        auto* item = new QListWidgetItem(set.name, ui_->sets);
        item->setData(Qt::UserRole, set.id);
    }
    // This emits currentRowChanged and so fills the table with the first set. With an empty list
    // nothing is selected and showSet isn't run.
    ui_->sets->setCurrentRow(0);
}

void PersonInfoViewer::showPhoto() {
    const QString table = (viewer_.isForUnits() ? "Bmedia" : "Amedia") + viewer_.TypeID;
    const QSize room(180, 240);
    QImage photo;
    if (common::hasTable(*viewer_.Cn, table))
        photo = reports::pictureOf(common::MediaStore(*viewer_.Cn, viewer_.TypeID, key_).content(1), room);
    ui_->photo->setVisible(!photo.isNull());
    // The picture is fitted into the room without distortion: one of 360 by 240 comes out as 180
    // by 120.
    if (!photo.isNull())
        ui_->photo->setPixmap(
            QPixmap::fromImage(photo.scaled(room, Qt::KeepAspectRatio, Qt::SmoothTransformation)));
}

// A main set has one row and many fields: one line for each field. A sub-set shows its rows as they follow.
void PersonInfoViewer::showSet() {
    const QListWidgetItem* item = ui_->sets->currentItem();
    if (!item) return;
    const common::SetTable set(item->data(Qt::UserRole).toString(), viewer_.TypeID);
    const QVector<common::Field> fields = common::readFields(*viewer_.Cn, set, viewer_.rights);
    // Only the table of the rows is replaced; the fields still come from the set itself, so a
    // substitute needs columns of the same names.
    const ado::Recordset rows = rowsOf(Instead.value(set.name(), set.name()));
    const common::FieldValues values(*codes_);
    QTableWidget& table = *ui_->rows;
    const bool across = set.isMain();
    QStringList captions;
    for (const common::Field& field : fields) captions << field.caption;

    // Clearing drops cells and captions but keeps the old size, so both counts are set anew.
    // Twelve fields of a main set give 12 lines and one column; three rows of a sub-set with 12
    // fields give 3 by 12.
    table.clear();
    table.setRowCount(across ? int(fields.size()) : rows.RecordCount());
    table.setColumnCount(across ? 1 : int(fields.size()));
    if (across)
        table.setVerticalHeaderLabels(captions);
    else
        table.setHorizontalHeaderLabels(captions);
    table.horizontalHeader()->setVisible(!across);
    table.horizontalHeader()->setStretchLastSection(across);
    for (int row = 0; row < rows.RecordCount(); ++row)
        for (int i = 0; i < fields.size(); ++i) {
            auto* cell = new QTableWidgetItem(values.text(fields[i], rows.at(row).value(fields[i].name)));
            if (across)
                table.setItem(i, 0, cell);
            else
                table.setItem(row, i, cell);
        }
    if (!across) table.resizeColumnsToContents();
}

}  // namespace cards
