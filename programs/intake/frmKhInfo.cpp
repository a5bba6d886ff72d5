/*
 * Shows a row for each year, with the year fixed and a box for the result, and writes the rows
 * back as one list. load fills the table from the database, and commit reads it again from the
 * cells. The boxes carry the code of a result as their data, so the code is stored and not the
 * name on show.
 */
#include "intake/frmKhInfo.h"

#include <QHeaderView>
#include <QLabel>
#include <QVBoxLayout>

#include "start/CellBox.h"

namespace intake {

frmKhInfo::frmKhInfo(Session& session) : Page(session), khTable_(new QTableWidget(0, 2)) {
    setObjectName("frmKhInfo");
    setWindowTitle("考核信息");
    khTable_->setObjectName("khTable");
    khTable_->setHorizontalHeaderLabels({"年度", "考核结果"});
    khTable_->verticalHeader()->hide();
    khTable_->horizontalHeader()->setStretchLastSection(true);
    khTable_->setMaximumWidth(460);
    khTable_->setSelectionMode(QTableWidget::NoSelection);
    khTable_->setTabKeyNavigation(false);
    auto* hint = new QLabel("没有考核记录的年度按称职（合格）计算，请逐年核对。");
    auto* layout = new QVBoxLayout(this);
    layout->setContentsMargins({});
    layout->addWidget(hint);
    layout->addWidget(khTable_, 1);
    setFocusProxy(khTable_);
}

void frmKhInfo::load() {
    const auto years = assessments(session_.MainCn, person().kind(), person().person());
    const auto results = resultsOf(session_.MainCn, person().kind());
    khTable_->setRowCount(int(years.size()));
    for (int row = 0; row < years.size(); ++row) {
        auto* year = new QTableWidgetItem(QString::number(years[row].year));
        // Enabled alone means that the year can be read but neither edited nor selected.
        year->setFlags(Qt::ItemIsEnabled);
        year->setTextAlignment(Qt::AlignCenter);
        khTable_->setItem(row, 0, year);
        auto* result = new start::CellBox;
        for (const auto& [code, name] : results) result->addItem(name, code);
        // A stored code that isn't in the list gets an entry of its own. Otherwise findData would
        // give -1, the box would show nothing, and commit would store an empty result.
        if (result->findData(years[row].result) < 0) result->addItem(years[row].result, years[row].result);
        result->setCurrentIndex(result->findData(years[row].result));
        khTable_->setCellWidget(row, 1, result);
    }
    // The boxes are new after each load, so the proxy has to be set again. Without years the table
    // itself takes the focus.
    setFocusProxy(years.isEmpty() ? static_cast<QWidget*>(khTable_) : khTable_->cellWidget(0, 1));
}

bool frmKhInfo::commit() {
    QVector<newcomers::Assessment> years;
    // Relies on load, which puts an item and a box into each row.
    for (int row = 0; row < khTable_->rowCount(); ++row)
        years << newcomers::Assessment{
            khTable_->item(row, 0)->text().toInt(),
            static_cast<QComboBox*>(khTable_->cellWidget(row, 1))->currentData().toString()};
    store(session_.MainCn, person().kind(), person().person(), years);
    return true;
}

}  // namespace intake
