#include "cards/PersonInfoViewer.h"

#include <QHeaderView>
#include <QPixmap>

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

void PersonInfoViewer::ShowDetails(ado::Connection& cn, const QString& category, const QString& user,
                                   const QString& unit, const QString& person) {
    cn_ = &cn;
    category_ = category.toUpper();
    key_ = {unit, isUnit() ? QString() : person};
    codes_ = std::make_unique<common::CodeBook>(cn);
    try {
        listSets(user);
        showPhoto();
    } catch (const std::exception& error) {
        desktop::MsgBox(parentWidget(), QString::fromUtf8(error.what()), windowTitle());
        return;
    }
    exec();
}

ado::Recordset PersonInfoViewer::rowsOf(const QString& table) const {
    const QString order = common::hasColumn(*cn_, table, "ID") ? " order by ID" : "";
    if (isUnit()) return cn_->Execute("select * from " + table + " where B0110=?" + order, {key_.unit});
    return cn_->Execute("select * from " + table + " where B0110=? and A0100=?" + order,
                        {key_.unit, key_.person});
}

void PersonInfoViewer::listSets(const QString& user) {
    rights_ = common::Rights::read(*cn_, user);
    for (const ado::Row row : cn_->Execute("select setid,description from sr_builtcollect where typeid=? and "
                                           "isnull(description,'')<>'' order by ordersame,setid",
                                           {category_})) {
        if (!rights_.T_Priv.has(row.text(0))) continue;
        auto* item = new QListWidgetItem(row.text(1).trimmed(), ui_->sets);
        item->setData(Qt::UserRole, row.text(0).trimmed());
    }
    ui_->sets->setCurrentRow(0);
}

void PersonInfoViewer::showPhoto() {
    const QString table = (isUnit() ? "Bmedia" : "Amedia") + category_;
    const QSize room(180, 240);
    QImage photo;
    if (common::hasTable(*cn_, table))
        photo = reports::pictureOf(common::MediaStore(*cn_, category_, key_).content(1), room);
    ui_->photo->setVisible(!photo.isNull());
    if (!photo.isNull())
        ui_->photo->setPixmap(
            QPixmap::fromImage(photo.scaled(room, Qt::KeepAspectRatio, Qt::SmoothTransformation)));
}

// A main set has one row and many fields: one line for each field. A sub-set shows its rows as they follow.
void PersonInfoViewer::showSet() {
    const QListWidgetItem* item = ui_->sets->currentItem();
    if (!item) return;
    const common::SetTable set(item->data(Qt::UserRole).toString(), category_);
    const QVector<common::Field> fields = common::readFields(*cn_, set, rights_);
    const ado::Recordset rows = rowsOf(Instead.value(set.name(), set.name()));
    const common::FieldValues values(*codes_);
    QTableWidget& table = *ui_->rows;
    const bool across = set.isMain();
    QStringList captions;
    for (const common::Field& field : fields) captions << field.caption;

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
