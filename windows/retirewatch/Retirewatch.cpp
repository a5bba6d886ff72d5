#include "retirewatch/Retirewatch.h"

#include <QCryptographicHash>

#include "common/Categories.h"
#include "common/CodeBook.h"
#include "desktop/Messages.h"
#include "retirewatch/Retirements.h"
#include "start/SuiteConfig.h"
#include "start/dlgProgress.h"
#include "ui_Retirewatch.h"

namespace retirewatch {

namespace {

constexpr int sexColumn = 2, stateColumn = 5;
constexpr const char* ofAge = "已到龄";

QString years(int months) {
    return QString("%1岁").arg(months / 12) + (months % 12 ? QString("%1个月").arg(months % 12) : "");
}

bool mayRead(const common::Rights& rights) {
    return rights.T_Priv.has("A001") && rights.seesField("A001", "A0101") &&
           rights.seesField("A001", "A0111");
}

QString joined(QStringList conditions) {
    conditions.removeAll("");
    return conditions.join(" and ");
}

}  // namespace

Retirewatch::Retirewatch(QWidget* parent) : QDialog(parent), ui_(std::make_unique<Ui::Retirewatch>()) {
    ui_->setupUi(this);
    ui_->persons->sortByColumn(-1, Qt::AscendingOrder);
    connect(ui_->cmdClose, &QPushButton::clicked, this, &QDialog::reject);
}

Retirewatch::~Retirewatch() = default;

// Who is coming up stands first.
QList<QTreeWidgetItem*> Retirewatch::linesFor(const QDate& today, int& late) const {
    const common::CodeBook codes(*Cn, DepartmentTable);
    QList<QTreeWidgetItem*> lines;
    for (const common::Category& category : common::personCategories(*Cn, rights)) {
        if (!isForUnits() && category.id != TypeID) continue;
        const QString condition = joined({UnitCondition, rights.clause({"A001", category.id})});
        for (const Retirement& each :
             retirements(*Cn, category.id, condition, today.addMonths(MonthsAhead))) {
            const bool isLate = each.day <= today;
            late += isLate;
            lines << new QTreeWidgetItem(
                {each.day.toString("yyyy-MM-dd"), each.name, codes.description("AX", each.sex),
                 each.born.toString("yyyy-MM-dd"), years(each.age), isLate ? ofAge : "即将到龄",
                 codes.description("UN", each.person.unit), codes.description("UM", each.department)});
        }
    }
    std::ranges::stable_sort(lines, {}, [](const QTreeWidgetItem* line) {
        return std::pair(line->text(stateColumn) == ofAge, line->text(0));
    });
    return lines;
}

void Retirewatch::ShowReminder() {
    desktop::attempt(parentWidget(), windowTitle(), [this] {
        const QDate today = ado::serverTime().date();
        if (!mayRead(rights)) return;
        int late = 0;
        const QList<QTreeWidgetItem*> lines = start::withProgress(
            "正在查找达到退休年龄的人员...", parentWidget(), [&] { return linesFor(today, late); });
        if (lines.isEmpty() || !isNews(lines, today)) return qDeleteAll(lines);
        ui_->persons->setColumnHidden(sexColumn, !rights.seesField("A001", "A0107"));
        QStringList told;
        const auto soon = lines.size() - late;
        if (soon) told << QString("%1人将在%2个月内达到法定退休年龄").arg(soon).arg(MonthsAhead);
        if (late) told << QString("%1人已经达到").arg(late) + (soon ? "" : "法定退休年龄");
        ui_->summary->setText(told.join("，") + "。");
        ui_->persons->clear();
        ui_->persons->setSortingEnabled(false);  // their own order, until the user wants another
        ui_->persons->addTopLevelItems(lines);
        ui_->persons->setSortingEnabled(true);
        for (int column = 0; column < ui_->persons->columnCount(); ++column) {
            ui_->persons->resizeColumnToContents(column);
            ui_->persons->setColumnWidth(column, ui_->persons->columnWidth(column) + 12);
        }
        show();
        activateWindow();
    });
}

// The next reminder reads them anew.
void Retirewatch::done(int result) {
    QDialog::done(result);
    ui_->persons->clear();
}

// The same persons are told once a month.
bool Retirewatch::isNews(const QList<QTreeWidgetItem*>& lines, const QDate& today) const {
    QStringList persons;
    for (const QTreeWidgetItem* line : lines)
        persons << line->text(0) + line->text(1) + line->text(5) + line->text(6);
    persons.sort();
    const QByteArray mark = QCryptographicHash::hash(persons.join('\n').toUtf8(), QCryptographicHash::Md5);
    const QString now = today.toString("yyyyMM ") + mark.toHex(), key = UserName.toUpper() + " " + TypeID;
    const start::SuiteConfig config;
    if (config.ReadIni("Retirewatch", key) == now) return false;
    config.WriteIni("Retirewatch", key, now);
    return true;
}

}  // namespace retirewatch
