#include "linkage/frmLdDisp.h"

#include "desktop/Messages.h"
#include "ui_frmLdDisp.h"

namespace linkage {

void showPeriods(ado::Connection& cn, const PeriodSet& set, QComboBox& years, QComboBox& months) {
    const QString field = set.field, from = " from " + set.table.name();
    years.clear();
    for (const ado::Row row : cn.Execute("select distinct left(" + field + ",4) y" + from + " where " +
                                         field + " is not null order by y desc"))
        years.addItem(row.text(0));
    months.clear();
    for (int month = 1; month <= 12 && years.count() > 0 && !set.isYearly; ++month)
        months.addItem(QString::number(month));
    const QString latest = cn.value("select max(" + field + ")" + from).toString();
    months.setCurrentText(QString::number(latest.mid(4).toInt()));
}

frmLdDisp::frmLdDisp(const grid::RowpadSettings& list, const PeriodSet& set, QWidget* parent)
    : QDialog(parent), set_(set), ui_(std::make_unique<Ui::frmLdDisp>()) {
    ui_->setupUi(this);
    setWindowTitle(set.description);
    for (QWidget* each : {static_cast<QWidget*>(ui_->Combo2), static_cast<QWidget*>(ui_->monthCaption)})
        each->setVisible(!set.isYearly);
    grid::Rowpad& grid = *ui_->Rowpad1;
    grid.setViewer(list);
    grid.DataCn = list.DataCn;
    grid.TypeID = set.table.category();
    grid.SetID = set.table.set();
    grid.ModuleCode = list.ModuleCode;
    grid.ColumnScheme = list.ColumnScheme;
    grid.AppPath = list.AppPath;
    grid.AllowRecordEdit = false;
}

frmLdDisp::~frmLdDisp() = default;

void frmLdDisp::load(const QString& year, const QString& month) {
    showPeriods(ui_->Rowpad1->dataCn(), set_, *ui_->Combo1, *ui_->Combo2);
    if (!year.isEmpty()) ui_->Combo1->setCurrentText(year);
    if (!month.isEmpty()) ui_->Combo2->setCurrentText(month);
    showPeriod();
    for (QComboBox* box : {ui_->Combo1, ui_->Combo2})
        connect(box, &QComboBox::currentIndexChanged, this,
                [this] { desktop::attempt(this, windowTitle(), [this] { showPeriod(); }); });
}

void frmLdDisp::showPeriod() {
    const QString period = ui_->Combo1->currentText() +
                           (set_.isYearly ? QString() : ui_->Combo2->currentText().rightJustified(2, '0'));
    ui_->Rowpad1->PeriodFilter = set_.field + "=" + common::quoted(period);
    ui_->Rowpad1->OpenData();
    ui_->Rowpad1->ShowData();
    ui_->Rowpad1->RefreshGrid();
}

}  // namespace linkage
