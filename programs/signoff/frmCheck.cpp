/*
 * Puts the lines reported for one person above the lines computed for him, and marks the columns
 * that the comparison finds wrong. load() builds the comparison and fills the name box; after that
 * a change in the box or a call of choose() ends in ShowPersonComparison(), which takes the box's
 * index as a position in persons_. Both are filled in one loop and have to keep the same order.
 * Until load() has run persons_ is empty, so nothing is looked up.
 */
#include "signoff/frmCheck.h"

#include <QCompleter>
#include <QListView>
#include <QStringListModel>

#include "desktop/Messages.h"
#include "start/Look.h"
#include "start/dlgProgress.h"
#include "ui_frmCheck.h"

namespace signoff {

frmCheck::frmCheck(Session& session, QWidget* parent)
    : QDialog(parent, Qt::Window), session_(session), ui_(std::make_unique<Ui::frmCheck>()) {
    ui_->setupUi(this);
    setWindowState(Qt::WindowMaximized);
    // A part of the name finds the person.
    ui_->CboP->completer()->setFilterMode(Qt::MatchContains);
    ui_->CboP->completer()->setCompletionMode(QCompleter::PopupCompletion);
    // Else each line is measured before the first one shows.
    for (QAbstractItemView* list : {ui_->CboP->view(), ui_->CboP->completer()->popup()})
        static_cast<QListView*>(list)->setUniformItemSizes(true);
    connect(ui_->Command1, &QPushButton::clicked, this, &QWidget::close);
    connect(ui_->CboP, &QComboBox::currentIndexChanged, this,
            [this] { desktop::attempt(this, "错误信息!", [this] { ShowPersonComparison(); }); });
}

frmCheck::~frmCheck() = default;

void frmCheck::load() {
    const exchange::ReceivedPackage& package = session_.CurrentBusiness->package();
    comparison_ =
        std::make_unique<Comparison>(session_.MainCn, session_.SysCommon.codes(), package, session_.rights());
    ui_->lvwrec->setHeaderLabels(comparison_->headers());
    // Setting the model and the index would each signal a change. Quiet here, the first person is
    // read once, by the call below; with an empty list the index stays -1 and that call returns.
    const QSignalBlocker quiet(ui_->CboP);
    ui_->CboP->setModel(new QStringListModel(readPersons(), ui_->CboP));
    ui_->CboP->setCurrentIndex(0);
    ShowPersonComparison();
}

// They come into the box all at once: one by one a large office takes seconds.
QStringList frmCheck::readPersons() {
    const QString main = common::SetTable("A001", session_.PersonType).name();
    return start::withProgress("正在读取人员...", parentWidget(), [&] {
        const common::CodeBook codes(session_.MainCn);
        QStringList names;
        for (const ado::Row row :
             session_.MainCn.Execute("select B0110,A0100,E0122,A0101 from " + main + " where " +
                                     session_.CurrentBusiness->scope() + " order by B0110,E0122,ID,A0100")) {
            // Position n here is entry n of the box, so a row must go into both or neither.
            persons_.push_back({row.text(0), row.text(1)});
            names << codes.description("UN", row.text(0)) + " - " +
                         codes.description("UM", row.text(2).trimmed()) + ":" + row.text(3).trimmed();
        }
        return names;
    });
}

// He is read anew: somebody may have computed meanwhile.
void frmCheck::choose(const common::PersonKey& person) {
    // The call below must come even if he is selected already, when no signal would follow; with
    // the signal left on, a real change would read him twice. A person who isn't in the list
    // leaves the selection as it is, and that one is read again.
    const QSignalBlocker quiet(ui_->CboP);
    if (const qsizetype place = persons_.indexOf(person); place >= 0) ui_->CboP->setCurrentIndex(int(place));
    ShowPersonComparison();
}

void frmCheck::ShowPersonComparison() {
    const int chosen = ui_->CboP->currentIndex();
    if (chosen < 0 || chosen >= persons_.size()) return;
    QTreeWidget& list = *ui_->lvwrec;
    list.clear();
    const QColor red = start::warningRed(list.palette());
    const Comparison::Lines lines = comparison_->of(persons_[chosen]);
    const auto add = [&](const std::vector<Comparison::Line>& part) {
        for (const Comparison::Line& line : part) {
            auto* item = new QTreeWidgetItem(&list, line.texts);
            start::alignNumbers(*item);
            QFont bold = list.font();
            bold.setBold(true);
            for (const int column : line.wrong) {
                item->setForeground(column, red);
                item->setFont(column, bold);
            }
        }
    };
    add(lines.reported);
    auto* separator = new QTreeWidgetItem(&list, {"计算值"});
    separator->setForeground(0, red);
    add(lines.computed);
    for (int column = 0; column < list.columnCount(); ++column) {
        list.resizeColumnToContents(column);
        // Room of 12 pixels, but no column under 80: a content width of 60 gives 80, one of 100
        // gives 112.
        list.setColumnWidth(column, std::max(list.columnWidth(column) + 12, 80));
    }
}

}  // namespace signoff
