/*
 * Lists who was found due in a year and runs the check for the current one. Selecting a year leads
 * to showYear, which empties the list, refreshes the session, then reads and shows the stored
 * results. check stores new results first and afterwards takes the same way through read and
 * showList. list_ holds the rows on view and is what an export writes, so showList replaces it
 * together with the items. The session is refreshed before either way, because unit, rights and
 * year may change while the window is open.
 */
#include "duewatch/frmMain.h"

#include <QLabel>
#include <QStatusBar>

#include "ado/Steps.h"
#include "common/Categories.h"
#include "desktop/Messages.h"
#include "desktop/Programs.h"
#include "distribution/Choice.h"
#include "distribution/dlgSetup.h"
#include "duewatch/ReformData.h"
#include "duewatch/YearCheck.h"
#include "files/Files.h"
#include "standards/Standards.h"
#include "start/Background.h"
#include "start/EmptyHint.h"
#include "start/Help.h"
#include "start/Look.h"
#include "start/dlgProgress.h"
#include "ui_frmMain.h"

namespace duewatch {

namespace {

constexpr int yearRole = Qt::UserRole;
constexpr int firstYear = 2007, lastYear = 2015;  // later ones are added as they come
constexpr auto resultFile = "级别变动人员.txt";
// Compared with "greater than": 1000 persons are listed at once, 1001 only after a question.
constexpr size_t many = 1000;
constexpr auto noResults = "没有检测结果。在左边选中今年，再选择“开始检测”。",
               notShown = "检测结果没有显示。在左边选中其他年度，再选回来就会显示。";

// What a check found, in words.
struct Words {
    const char *category, *working, *nobody, *found;
};
// The last entry serves any category not named before it and has to stay last, since wordsOf
// compares just the first two.
constexpr Words words[] = {
    {"A001", "正在检测满足条件的人员,请稍候...", "没有级别档次将发生变化的人员！",
     "个级别或者档次将发生变化的人员"},
    {"A021", "正在准备数据...", "没有档次将发生变化的人员！", "个档次将发生变化的人员"},
    {"", "正在准备数据...", "没有符合条件的人员！", "个符合条件的人员"},
};
const Words& wordsOf(const QString& category) {
    return category == words[0].category ? words[0] : category == words[1].category ? words[1] : words[2];
}

}  // namespace

frmMain::frmMain(Session& session, QWidget* parent)
    : QMainWindow(parent),
      session_(session),
      ui_(std::make_unique<Ui::frmMain>()),
      commands_(this, "工资预警") {
    ui_->setupUi(this);
    ui_->splitter->setSizes({200, 900});
    ui_->splitter->setStretchFactor(1, 1);
    addCommands();
    hint_ = new start::EmptyHint(ui_->lvwContent, noResults);
    statusBar()->addWidget(place_ = new QLabel);
    statusBar()->addPermanentWidget(age_ = new QLabel);
    // Connected last, because showYear uses hint_, place_ and age_, which have no value until the
    // lines above set them.
    connect(ui_->tvwContent, &QTreeWidget::currentItemChanged, this,
            [this] { commands_.run([this] { showYear(); }); });
}

frmMain::~frmMain() = default;

void frmMain::addCommands() {
    commands_.add({"setup", "预警设置",
                   [this] {
                       distribution::dlgSetup setup(session_.MainCn, session_.SetId, this);
                       setup.load();
                       setup.exec();
                   },
                   "settings"});
    commands_.add({"check", "开始检测", [this] { check(); }, "run"});
    commands_.add({"export", "输出数据", [this] { ExportResults(); }, "", "", "将检测出的数据输出到文件"});
    commands_.add({"prepare", "数据入库", {}, "database", "", "为级别变动工资业务准备数据，检测时已经完成"});
    commands_.enable("prepare", false);  // a check writes its results itself
    commands_.add({"help", "帮助", [this] { start::showHelp(session_.program(), this); }, "help", "F1"});
    commands_.add({"exit", "退出系统", [this] { close(); }, "exit"});
    commands_.placeAlone(ui_->Toolbar1, {"setup", "check", "export", "prepare", "help", "exit"});
}

void frmMain::load() {
    fillYears();
    ui_->tvwContent->setFocus();
    setWindowState(Qt::WindowMaximized);
}

void frmMain::fillYears() {
    ui_->tvwContent->clear();
    auto* root = new QTreeWidgetItem(ui_->tvwContent, {"工资预警"});
    root->setExpanded(true);
    QTreeWidgetItem* current = root;
    // With 2026 as the current year this makes 20 items, 2007 to 2026; with 2012 it would still go
    // on to 2015.
    for (int year = firstYear; year <= std::max(lastYear, session_.thisYear); ++year) {
        auto* item = new QTreeWidgetItem(root, {QString("%1年情况").arg(year)});
        item->setData(0, yearRole, year);
        // Other years only look disabled. They can be selected, to read what was found then.
        if (year == session_.thisYear)
            current = item;
        else
            item->setForeground(0, palette().brush(QPalette::Disabled, QPalette::Text));
    }
    // Changing the current item emits the signal that leads to showYear, so the results are read
    // from here too.
    ui_->tvwContent->setCurrentItem(current);
}

// Each unit and category has a window of its own. Rights may have changed.
void frmMain::showPlace() {
    QString place = session_.unitName + "　" + common::categoryName(session_.MainCn, session_.SetId);
    const QString database = session_.login().database;
    if (ado::isArchive(session_.MainCn, database)) place += "　存档数据库 " + database;
    place_->setText(place);
    setWindowTitle("工资预警(" + place + ")");
    // The columns depend on category and rights, the same two that read passes on for the rows, so
    // they are set anew after each refresh.
    const QStringList columns = DueList::columnsOf(session_.SetId, session_.rights());
    ui_->lvwContent->setColumnCount(int(columns.size()));
    ui_->lvwContent->setHeaderLabels(columns);
}

int frmMain::chosenYear() const {
    const QTreeWidgetItem* item = ui_->tvwContent->currentItem();
    // The root carries no year, and its empty value converts to 0 like a missing item.
    return item ? item->data(0, yearRole).toInt() : 0;
}

void frmMain::showYear() {
    const int year = chosenYear();
    // Emptied before refresh and read, which may throw: no rows of another year or of rights since
    // withdrawn stay on view.
    showList({});
    session_.refresh();
    showPlace();
    commands_.enable("check", year == session_.thisYear);
    if (year != 0) showList(read(year));
    // Has to follow showList, which clears this text. A list shown right after a check goes
    // without it.
    if (year == session_.thisYear && !list_.rows.empty())
        age_->setText("这是以前检测的结果。此后的变动，重新检测才能看到。");
}

// It may follow a check, so whoever stops it hears only of the list.
DueList frmMain::read(int year) {
    const QString persons = session_.personQuery();
    const common::CodeBook& codes = session_.SysCommon.codes();
    const common::Rights rights = session_.rights();
    try {
        return start::withProgress("正在读取检测结果...", this, [&] {
            return DueList::read(session_.MainCn, codes, session_.SetId, rights, persons, year);
        });
    } catch (const start::Stopped&) {
        // Both callers have emptied the list by now, so the hint is seen in it. The usual one
        // would deny that there are results.
        hint_->setText(notShown);
        throw std::runtime_error("已停止读取，检测结果没有显示。");
    }
}

void frmMain::showList(const DueList& list) {
    start::discard(std::exchange(list_, list));
    hint_->setText(noResults);
    age_->clear();
    const auto lines = [&] {
        QList<QTreeWidgetItem*> out;
        ado::Steps steps(int(list.rows.size()));
        for (const QStringList& row : list.rows) {
            steps.next();
            out << new QTreeWidgetItem(row);
            start::alignNumbers(*out.last());
            // The first two columns and the last, so a row needs at least two entries; with six
            // columns these are 0, 1 and 5.
            for (const int mayBeLong : {0, 1, int(row.size()) - 1})
                out.last()->setToolTip(mayBeLong, row[mayBeLong]);
        }
        return out;
    };
    const QList<QTreeWidgetItem*> items = start::finishWithProgress("正在显示检测结果...", this, lines);
    QTreeWidget* view = ui_->lvwContent;
    // Taken out of the view, the old items get a parent of their own. It owns them, so they can be
    // handed on and deleted together.
    auto former = std::make_shared<QTreeWidgetItem>();
    former->addChildren(view->invisibleRootItem()->takeChildren());
    start::discard(std::move(former));
    view->addTopLevelItems(items);
    // The last one takes the rest: long names of units leave it some.
    for (int column = 0; column < view->columnCount() - 1; ++column) {
        view->resizeColumnToContents(column);
        // Adds 12 pixels of air up to a limit: 200 becomes 212, but 295 becomes 300.
        view->setColumnWidth(column, std::min(view->columnWidth(column) + 12, 300));
    }
    commands_.enable("export", !list.rows.empty());
}

void frmMain::check() {
    using namespace desktop;
    // May bring another unit code or a new year, so it comes before the year and the queries are
    // taken from the session.
    session_.refresh();
    showPlace();
    if (chosenYear() != session_.thisYear) {  // open since last year
        fillYears();
        showYear();
    }
    const int year = session_.thisYear;
    if (MsgBox(this, QString("确认开始检测%1年度的数据吗?").arg(year), windowTitle(), Icon::Question,
               Buttons::OkCancel) != Answer::Ok)
        return;
    // The check runs over persons; the wider search for those it left out gets the query of the
    // unit.
    const QString persons = session_.personQuery(), all = session_.unitQuery();
    const Words& words = wordsOf(session_.SetId);
    QStringList leftOut;
    const QStringList lacking = start::withProgress(words.working, this, [&] {
        const auto standards = standards::Standards::open(session_.MainCn);
        // Leaves the last twentieth of the progress to the two searches below.
        ado::asPart(0, 0.95,
                    [&] { YearCheck(session_.MainCn, session_.SetId, *standards).run(persons, year); });
        leftOut = unchecked(session_.MainCn, session_.SetId, all);
        return unassessed(session_.MainCn, session_.SetId, persons, year);
    });
    if (!leftOut.isEmpty())
        MsgBox(this, {.text = "　　下列人员没有检测。请在“人员管理”中核对括号中的内容，再检测一次。",
                      .title = "信息提示",
                      .icon = Icon::Warning,
                      .names = leftOut});
    // The results are stored by now. A failure here is reported with words that say so, and the
    // list is still read and shown.
    attempt(this, windowTitle(), [&] {
        try {
            start::withProgress("正在计算选定的标准和公式...", this, [&] {
                distributeReformData(session_.MainCn, session_.SetId,
                                     distribution::chosenItems(session_.SetId), persons, year);
            });
        } catch (const std::exception& error) {
            throw std::runtime_error(std::string("检测结果已保存，但预警设置中选定的标准和公式没有计算：\n") +
                                     error.what());
        }
    });
    // Removes the rows from before the check, in case reading the new ones is stopped or fails.
    showList({});
    const DueList found = read(year);
    const QString told = QString("共发现%1%2").arg(found.rows.size()).arg(words.found);
    const bool isLong = session_.SetId == "A001" && found.rows.size() > many;
    if (isLong && MsgBox(this, told + "，由于人员比较多，显示时间比较长，是否显示？", "信息提示",
                         Icon::Question, Buttons::OkCancel) != Answer::Ok)
        return hint_->setText(notShown);
    showList(found);
    // After showList, which sets the general hint again.
    if (found.rows.empty()) hint_->setText(words.nobody);
    const QString result = found.rows.empty() ? QString(words.nobody) : told + "！";
    // Assessments are those of the year before: a check of 2026 asks for 2025. A long list brings
    // no further message unless some are lacking, as its question has already told the number.
    if (!lacking.isEmpty())
        MsgBox(this, {.text = result + QString("\n\n　　下列人员没有%1年度的考核结果，可能检测不出晋升。"
                                               "请在“人员管理”中录入，再检测一次。")
                                           .arg(year - 1),
                      .title = "信息提示",
                      .names = lacking});
    else if (!isLong)
        MsgBox(this, result, "信息提示");
}

void frmMain::ExportResults() {
    using namespace desktop;
    // Writes the rows on view and reads nothing anew, so the file matches what the user sees.
    const QString path = files::newDocument(resultFile);
    start::withProgress("正在输出...", this, [&] { files::writeText(path, list_.text()); });
    // The document is opened only after a Yes; if that doesn't succeed, the user is told where it
    // lies.
    if (MsgBox(this, QString("数据导出成功,是否查看?\n共%1人，已保存到：%2").arg(list_.rows.size()).arg(path),
               windowTitle(), Icon::Question, Buttons::YesNo) == Answer::Yes &&
        !openDocument(path))
        MsgBox(this, "已保存到：" + path, windowTitle());
}

}  // namespace duewatch
