/*
 * Asks for retirement dates in a modal window: one common date in all_ and a list in persons_ with
 * a row for each person. A change of the common date is copied into the rows that have no date of
 * their own, and editing a row sets its isOwn mark, which ends this copying. accept() checks the
 * rows one by one and closes only when they all pass; the caller then reads dates().
 */
#include "transfer/dlgRetirement.h"

#include <QDialogButtonBox>
#include <QHeaderView>
#include <QLabel>
#include <QPushButton>
#include <QTreeWidget>
#include <QVBoxLayout>

#include "desktop/Messages.h"
#include "queries/DateBox.h"

namespace transfer {

namespace {

constexpr int isOwn = Qt::UserRole;  // typed for this person

// Reads the date from the text in column 1, so it takes what is shown there. Text that is no date
// gives an invalid QDate, which accept() tests for.
QDate dateOf(const QTreeWidgetItem& person) {
    common::Field day;
    day.type = common::Field::Date;
    return common::checkedDate(day, person.text(1).trimmed()).value.toDate();
}

}  // namespace

dlgRetirement::dlgRetirement(const QStringList& persons, QWidget* parent)
    : QDialog(parent), all_(new queries::DateBox), persons_(new QTreeWidget) {
    setObjectName("dlgRetirement");
    setWindowTitle("离退休时间");
    auto* rows = new QVBoxLayout(this);
    auto* label = new QLabel(QString("%1 人的离退休时间(&D)：").arg(persons.size()));
    label->setBuddy(all_);
    all_->setObjectName("date");
    all_->setDate(ado::serverTime().date());
    persons_->setObjectName("persons");
    persons_->setRootIsDecorated(false);
    persons_->setUniformRowHeights(true);
    persons_->setHeaderLabels({"人员", "离退休时间"});
    persons_->setEditTriggers(QAbstractItemView::NoEditTriggers);
    QList<QTreeWidgetItem*> items;
    for (const QString& person : persons) {
        items << new QTreeWidgetItem({person, all_->text()});
        items.last()->setFlags(items.last()->flags() | Qt::ItemIsEditable);
    }
    persons_->addTopLevelItems(items);
    persons_->header()->setStretchLastSection(false);
    persons_->header()->setSectionResizeMode(0, QHeaderView::Stretch);
    auto* hint = new QLabel("时间不同的人员，请双击所在的行修改。");
    auto* buttons = new QDialogButtonBox;
    buttons->addButton("确定", QDialogButtonBox::AcceptRole)->setDefault(true);
    buttons->addButton("取消", QDialogButtonBox::RejectRole);
    for (QWidget* each : std::initializer_list<QWidget*>{label, all_, persons_, hint, buttons})
        rows->addWidget(each);
    resize(460, 420);

    connect(all_, &QLineEdit::textChanged, this, [this](const QString& text) {
        // Without the blocker, setText would emit itemChanged, the handler below would mark the
        // row as typed by hand, and it would no longer follow the common date.
        const QSignalBlocker quiet(persons_);
        for (int i = 0; i < persons_->topLevelItemCount(); ++i)
            if (QTreeWidgetItem* person = persons_->topLevelItem(i); !person->data(1, isOwn).toBool())
                person->setText(1, text);
        persons_->viewport()->update();
    });
    // Edit triggers are off, so a cell opens only through this call or the one in accept(). Both
    // name column 1, which keeps the names in column 0 from being edited.
    connect(persons_, &QTreeWidget::itemActivated, this,
            [this](QTreeWidgetItem* person) { persons_->editItem(person, 1); });
    connect(persons_, &QTreeWidget::itemChanged, this, [this](QTreeWidgetItem* person) {
        // Setting the mark changes the item as well and would call this handler again from within
        // itself.
        const QSignalBlocker quiet(persons_);
        person->setData(1, isOwn, true);
    });
    connect(buttons, &QDialogButtonBox::accepted, this, &dlgRetirement::accept);
    connect(buttons, &QDialogButtonBox::rejected, this, &QDialog::reject);
}

// The dates match the constructor's persons by index; frmTransfer::confirm relies on this when it
// pairs them with its own list.
QVector<QDate> dlgRetirement::dates() const {
    QVector<QDate> out;
    for (int i = 0; i < persons_->topLevelItemCount(); ++i) out << dateOf(*persons_->topLevelItem(i));
    return out;
}

void dlgRetirement::accept() {
    if (persons_->viewport()->isAncestorOf(focusWidget())) return;  // Enter has just opened a date
    for (int i = 0; i < persons_->topLevelItemCount(); ++i) {
        QTreeWidgetItem* person = persons_->topLevelItem(i);
        const QDate date = dateOf(*person);
        // The limit itself is still accepted: on 2026-07-01 by the server's clock, 2027-07-01
        // passes and 2027-07-02 is questioned. There is no lower limit.
        if (date.isValid() && date <= ado::serverTime().date().addYears(1)) continue;
        desktop::MsgBox(
            this,
            person->text(0) + (date.isValid() ? "的离退休时间在一年以后，请检查年份。"
                                              : "的离退休时间不是日期，请按“2026-07-01”的形式填写。"),
            windowTitle());
        // A row without the mark only repeats the common date, so the correction belongs in all_
        // and reaches all such rows at once.
        if (!person->data(1, isOwn).toBool()) return all_->setFocus();
        persons_->setCurrentItem(person);
        return persons_->editItem(person, 1);
    }
    QDialog::accept();
}

}  // namespace transfer
