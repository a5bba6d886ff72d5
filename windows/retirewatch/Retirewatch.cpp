/*
 * Finds the persons near or past their retirement age in the background and fills a dialog with
 * them. ShowReminder checks the rights and starts a read in which dueOn fills a shared Due; when
 * the read is done, tell puts the lines into the table model, writes the summary and emits found.
 * Nothing here shows the dialog. Each line is a row of plain texts, so dueOn, the headings and the
 * column constants must keep the same column order.
 */
#include "retirewatch/Retirewatch.h"

#include <QAbstractTableModel>
#include <QHeaderView>
#include <QTimer>

#include "common/Categories.h"
#include "common/CodeBook.h"
#include "retirewatch/Retirements.h"
#include "ui_Retirewatch.h"

namespace retirewatch {

namespace {

constexpr int sexColumn = 2, stateColumn = 5;
constexpr int later = 3000;  // milliseconds
constexpr const char* ofAge = "已到龄";

// 725 months give 60岁5个月, while 720 give just 60岁, as a remainder of zero adds no months part.
QString years(int months) {
    return QString("%1岁").arg(months / 12) + (months % 12 ? QString("%1个月").arg(months % 12) : "");
}

// The right to see the sex isn't needed here, because tell can hide that column.
bool mayRead(const common::Rights& rights) {
    return rights.T_Priv.has("A001") && rights.seesField("A001", "A0101") &&
           rights.seesField("A001", "A0111");
}

// Without the removal an empty UnitCondition would leave a dangling " and " in the SQL.
QString joined(QStringList conditions) {
    conditions.removeAll("");
    return conditions.join(" and ");
}

// Who is due, as texts below each other, however many.
class DueModel : public QAbstractTableModel {
  public:
    using QAbstractTableModel::QAbstractTableModel;
    void setLines(QVector<QStringList> lines) {
        beginResetModel();
        lines_ = std::move(lines);
        endResetModel();
    }
    int rowCount(const QModelIndex& parent = {}) const override {
        // A valid parent has no rows, which keeps the list flat in a tree view.
        return parent.isValid() ? 0 : int(lines_.size());
    }
    int columnCount(const QModelIndex& = {}) const override { return int(headings.size()); }
    QVariant data(const QModelIndex& index, int role) const override {
        const bool isText = index.isValid() && role == Qt::DisplayRole;  // not so where Ctrl+C finds nobody
        return isText ? lines_[index.row()][index.column()] : QVariant();
    }
    QVariant headerData(int section, Qt::Orientation, int role) const override {
        return role == Qt::DisplayRole ? headings[section] : QVariant();
    }
    // Compares texts, which puts dates in their right order because they are written yyyy-MM-dd.
    // It rearranges lines_ itself, so the order that dueOn gave is gone until setLines is called
    // again.
    void sort(int column, Qt::SortOrder order) override {
        if (column < 0) return;  // their own order
        beginResetModel();
        std::ranges::stable_sort(lines_, [=](const QStringList& one, const QStringList& other) {
            return order == Qt::AscendingOrder ? one[column] < other[column] : other[column] < one[column];
        });
        endResetModel();
    }

  private:
    inline static const QStringList headings{"到龄日期", "姓名", "性别", "出生日期",
                                             "退休年龄", "状态", "单位", "部门"};
    QVector<QStringList> lines_;
};

}  // namespace

Retirewatch::Retirewatch(QWidget* parent) : QDialog(parent), ui_(std::make_unique<Ui::Retirewatch>()) {
    ui_->setupUi(this);
    // The view doesn't own its model, so the dialog is made its parent.
    ui_->persons->setModel(new DueModel(this));
    ui_->persons->header()->setResizeContentsPrecision(50);  // rows; thousands would take a second
    connect(ui_->cmdClose, &QPushButton::clicked, this, &QDialog::reject);
}

// Defined here because unique_ptr needs the complete Ui::Retirewatch to delete it, and the header
// only declares that.
Retirewatch::~Retirewatch() = default;

// Who is coming up stands first.
Retirewatch::Due Retirewatch::dueOn(const QDate& today) const {
    const common::CodeBook codes(*Cn, DepartmentTable);
    Due due;
    for (const common::Category& category : common::personCategories(*Cn, rights)) {
        // Unless the viewer is for units, only the category in TypeID is searched.
        if (!isForUnits() && category.id != TypeID) continue;
        const QString condition = joined({UnitCondition, rights.clause({"A001", category.id})});
        for (const Retirement& each :
             retirements(*Cn, category.id, condition, today.addMonths(MonthsAhead))) {
            // Somebody whose day is today already counts as late.
            const bool isLate = each.day <= today;
            due.late += isLate;
            due.lines << QStringList{each.day.toString("yyyy-MM-dd"),
                                     each.name,
                                     codes.description("AX", each.sex),
                                     each.born.toString("yyyy-MM-dd"),
                                     years(each.age),
                                     isLate ? ofAge : "即将到龄",
                                     codes.description("UN", each.person.unit),
                                     codes.description("UM", each.department)};
        }
    }
    // false sorts before true, so those still to come precede the late ones; within both groups
    // the earlier date stands first, and equal dates keep the order in which they were read.
    std::ranges::stable_sort(due.lines, {}, [](const QStringList& line) {
        return std::pair(line[stateColumn] == ofAge, line[0]);
    });
    return due;
}

void Retirewatch::ShowReminder() {
    if (!mayRead(rights)) return;
    // Shared by both functions below, which run after this method has returned.
    const auto due = std::make_shared<Due>();
    // The date is taken while this function object is made, before the reading begins.
    reader_.run([this, due, today = ado::serverTime().date()] { *due = dueOn(today); },
                [this, due](bool isDone) {
                    if (isDone) return tell(*due);
                    // With this as its context the timer doesn't fire once the dialog is gone. The
                    // new try starts from the top, with the rights checked again and an empty Due.
                    QTimer::singleShot(later, this, &Retirewatch::ShowReminder);
                });
}

void Retirewatch::tell(const Due& due) {
    ui_->persons->setColumnHidden(sexColumn, !rights.seesField("A001", "A0107"));
    QStringList told;
    const auto soon = due.lines.size() - due.late;
    if (soon) told << QString("%1人将在%2个月内达到法定退休年龄").arg(soon).arg(MonthsAhead);
    // With 3 lines of which 2 are late, the first part names the retirement age and this one can
    // leave it out; when nobody is coming up, it has to name the age itself.
    if (due.late) told << QString("%1人已经达到").arg(due.late) + (soon ? "" : "法定退休年龄");
    ui_->summary->setText(told.join("，") + "。");
    ui_->persons->sortByColumn(-1, Qt::AscendingOrder);  // until the user wants another
    // The cast relies on the DueModel set in the constructor; a proxy model in between would break
    // it.
    auto& model = static_cast<DueModel&>(*ui_->persons->model());
    model.setLines(due.lines);
    for (int column = 0; column < model.columnCount(); ++column) {
        // The widths come from the contents, so this must follow setLines.
        ui_->persons->resizeColumnToContents(column);
        ui_->persons->setColumnWidth(column, ui_->persons->columnWidth(column) + 12);
    }
    // Emitted with 0 persons too, so the host hears of a finished search that found nobody.
    emit found(int(due.lines.size()), ui_->summary->text());
}

}  // namespace retirewatch
