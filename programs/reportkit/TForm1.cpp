/*
 * Runs the main window, from the login through the choice of unit and year to the reports and the
 * wage correction. Until connectDatabase has opened a session, session_ is null and the unit
 * search does nothing; load takes the working pages away and showPages brings them back. The
 * reports are entries of reports_ and share one path through makeReport, write and showPart. Each
 * works from an Order, which order() makes anew from the saved unit, the chosen year and the
 * refreshed session. The correction starts from such an Order too, but must be confirmed before it
 * writes.
 */
#include "reportkit/TForm1.h"

#include <QDir>
#include <QFileInfo>
#include <QStandardPaths>
#include <QTextBlock>

#include "common/Categories.h"
#include "common/Tables.h"
#include "desktop/Messages.h"
#include "desktop/Programs.h"
#include "desktop/SaveFile.h"
#include "files/Files.h"
#include "files/Log.h"
#include "reportkit/Correction.h"
#include "reportkit/Register.h"
#include "reportkit/ReviewTable.h"
#include "reportkit/StaffRegister.h"
#include "reportkit/UnitSets.h"
#include "reportkit/WelfareList.h"
#include "reportkit/dlgLogin.h"
#include "start/EmptyHint.h"
#include "start/Icons.h"
#include "start/SuiteConfig.h"
#include "start/dlgProgress.h"
#include "ui_TForm1.h"

namespace reportkit {

namespace {

constexpr auto messageTitle = "提示信息", noUnit = "请设置单位！", finished = "已完成Excel请到相关目录下查看",
               isOpenElsewhere = "无法独占式启动Excel,请关闭相关Excel文件";

}  // namespace

TForm1::TForm1(const start::SuiteProgram& program, const ado::Login& handedOver, QWidget* parent)
    : QMainWindow(parent),
      program_(program),
      handedOver_(handedOver),
      ui_(std::make_unique<Ui::TForm1>()),
      data_(start::SuiteConfig::AppPath()) {
    ui_->setupUi(this);
    ui_->bsSkinSpeedButton1->setIcon(start::icon("database"));
    ui_->bsSkinSpeedButton2->setIcon(start::icon("exit"));
    statusBar()->addWidget(new QLabel("1.0　2010-12-28"));
    emptyList_ = new start::EmptyHint(ui_->bsSkinDBGrid1, "输入单位名称，这里列出符合的单位");

    connect(ui_->bsSkinSpeedButton1, &QToolButton::clicked, this, &TForm1::connectDatabase);
    connect(ui_->bsSkinSpeedButton2, &QToolButton::clicked, this, &QWidget::close);
    // The label set here is more than decoration: write takes its text as the heading of the
    // order.
    connect(ui_->bsSkinComboBox1, &QComboBox::currentTextChanged, this, [this](const QString& year) {
        ui_->bsSkinStdLabel2->setText("(" + year + ")年 度 考 核 结 果 审 核 名 册");
        showScope();
    });
    // Both fields start the search, though only the name is searched for. So a setText that
    // changes either of them refills the list while there is a session.
    for (QLineEdit* edit : {ui_->bsSkinEdit1, ui_->bsSkinEdit2})
        connect(edit, &QLineEdit::textChanged, this, &TForm1::findUnits);
    connect(ui_->bsSkinDBGrid1, &QTableWidget::itemActivated, this,
            [this](const QTableWidgetItem* item) { takeUnit(item->row()); });
    connect(ui_->bsSkinButton2, &QPushButton::clicked, this, &TForm1::saveUnit);
    connect(ui_->bsSkinButton6, &QPushButton::clicked, this, &TForm1::correctWages);
    addReports();
}

// Defined here because the unique_ptr deletes a Ui::TForm1, which has to be a complete type at
// that point.
TForm1::~TForm1() = default;

void TForm1::addReports() {
    Ui::TForm1& ui = *ui_;
    // The order counts: showScope takes the fourth and fifth entries by index to show their names.
    // In a name, {Y} stands for the chosen year, which nameOf fills in.
    reports_ = {
        {ui.bsSkinSaveFileEdit1,
         ui.choose1,
         ui.bsSkinButton1,
         ui.bsSkinCheckRadioBox1,
         ui.bsSkinGauge1,
         "公务员年度考核结果",
         {{ui.bsSkinStdLabel4, "公务员人数：", "公务员:"},
          {ui.bsSkinStdLabel5, "附编人员：", "附编人员:"},
          {ui.bsSkinStdLabel8, "当年度退休人员：", "当年度退休人员:"}},
         Register::categories,
         [this](const Order& order, const QString& path) { Register(order).save(order.heading, path); },
         finished},
        {ui.bsSkinSaveFileEdit2,
         ui.choose2,
         ui.bsSkinButton4,
         ui.bsSkinCheckRadioBox2,
         nullptr,
         "事业年度岗位考核审核表",
         {{ui.bsSkinStdLabel19, "义务教育不参加人数：", ""}},
         {"A002", "A003"},
         [](const Order& order, const QString& path) { writeReviewTable(order, institutionReview(), path); },
         finished},
        {ui.bsSkinSaveFileEdit3,
         ui.choose3,
         ui.bsSkinButton3,
         ui.bsSkinCheckRadioBox3,
         ui.bsSkinGauge3,
         "机关事业公益性岗位考核结果",
         {{ui.bsSkinStdLabel11, "机关公益性：", "机关公益性"},
          {ui.bsSkinStdLabel12, "事业公益性：", "事业公益性"}},
         WelfareList::categories,
         [](const Order& order, const QString& path) { WelfareList(order).save(path); },
         finished},
        {ui.bsSkinSaveFileEdit4,
         ui.choose4,
         ui.bsSkinButton5,
         ui.bsSkinCheckRadioBox4,
         ui.bsSkinGauge2,
         "青石{Y}年度考核结果审核名册",
         {{ui.bsSkinStdLabel14, "考核优秀人员：", "考核优秀"}, {ui.bsSkinStdLabel15, "其他：", "其他:"}},
         {"A002"},
         writeStaffRegister,
         "",
         false},
        {ui.bsSkinSaveFileEdit5,
         ui.choose5,
         ui.bsSkinButton7,
         ui.bsSkinCheckRadioBox5,
         nullptr,
         "青石{Y}年度岗位考核审核表",
         {},
         {"A002", "A003"},
         [](const Order& order, const QString& path) { writeReviewTable(order, cityReview(), path); },
         "Excel文件已保存"},
    };
    // The handlers keep references to the entries, so reports_ must not be assigned, grown or
    // reordered after this loop.
    for (const Report& report : reports_) {
        connect(report.make, &QPushButton::clicked, this, [this, &report] { makeReport(report); });
        connect(report.choose, &QToolButton::clicked, this, [this, &report] { choosePath(report); });
    }
}

void TForm1::load() {
    while (ui_->pages->count() > 1) {  // Ctrl+Tab would lead to those that are only hidden
        // removeTab keeps the page but drops the text of its tab. The window title holds that text
        // until showPages names the tab again.
        ui_->pages->widget(1)->setWindowTitle(ui_->pages->tabText(1));
        ui_->pages->removeTab(1);
    }
    ui_->bsSkinTextLabel1->setPlainText(
        files::readText(files::findFile(start::SuiteConfig::AppPath(), "INI/说明.txt")));
    // Where the city's reports go the user has to say.
    for (const Report& report : reports_)
        report.path->setText(report.name.contains("{Y}") ? QDir::homePath() : "/" + report.name + ".xlsx");
}

// With the suite's box, but the button that the tool has always had.
void TForm1::tell(const QString& text, const QStringList& names) {
    desktop::MsgBox(this,
                    {.text = text, .title = messageTitle, .buttons = desktop::Buttons::Yes, .names = names});
}

// --- the connection ---

void TForm1::connectDatabase() {
    // session_ is still null here, so filling the two fields starts no search.
    UnitCode = data_.UnitCode();
    unitName_ = data_.UnitName();
    ui_->bsSkinEdit2->setText(UnitCode);
    ui_->bsSkinEdit1->setText(unitName_);
    ado::Login login = data_.login(handedOver_);
    // If either the user or the password is missing, the dialog supplies both. Cancelling it ends
    // the attempt without a message.
    if (login.user.isEmpty() || login.password.isEmpty()) {
        dlgLogin dialog(login.user.isEmpty() ? start::SuiteConfig().UserName() : login.user, this);
        if (dialog.exec() != QDialog::Accepted) return;
        login.user = dialog.user();
        login.password = dialog.password();
    }
    try {
        // Lives only inside the try, so it is gone before either of the message boxes opens.
        const desktop::BusyPointer busy;
        logIn(login);
    } catch (const std::exception& error) {
        // logIn creates the session before opening it, and other methods take a non-null pointer
        // for a connection. One that failed on the way therefore has to go.
        session_.reset();
        files::log(QString("Reportkit: ") + error.what());
        return tell(QString("工资软件数据库连接失败！\n") + error.what());
    }
    tell("工资软件数据库连接成功！");
}

void TForm1::logIn(const ado::Login& login) {
    session_ = std::make_unique<start::Session>();
    if (login.server.isEmpty()) throw std::runtime_error("还没有数据库服务器，请先登录一次“工资管理”。");
    // 0 means success; any other number stands for a message, whose text becomes the error.
    if (const int message = session_->open(program_, {login, {}, {}, {}, {}}))
        throw std::runtime_error(start::SysCommon::MessageText(message).toStdString());
    // The pages come last: if reading the years fails, none has been added and the button for
    // connecting still works.
    showYears();
    showPages();
}

void TForm1::showPages() {
    ui_->pages->setFocus();  // else it goes on to the button that ends the program
    ui_->bsSkinSpeedButton1->setEnabled(false);
    QList<QWidget*> pages{ui_->bsSkinTabSheet1, ui_->bsSkinTabSheet3, ui_->bsSkinTabSheet4};
    // Decides only whether the page appears; correctWages checks the right again before it
    // calculates.
    if (Correction::isAllowed(session_->rights())) pages << ui_->bsSkinTabSheet6;
    for (QWidget* page : pages) ui_->pages->addTab(page, page->windowTitle());
    const QString desktop = QStandardPaths::writableLocation(QStandardPaths::DesktopLocation);
    QDir().mkpath(desktop);
    // Completes the paths that load began with a slash and the name of the report: /X.xlsx becomes
    // the desktop folder followed by /X.xlsx. A path that begins otherwise, such as the home
    // folder for names with {Y}, stays as it is.
    for (const Report& report : reports_)
        if (report.path->text().startsWith("/" + report.name))
            report.path->setText(desktop + report.path->text());
}

// The years for which somebody was assessed, and the latest one chosen.
void TForm1::showYears() {
    QStringList parts;
    // Each category has its own table, A025 followed by the id of the category, and those absent
    // from the database are passed over. The union drops years that occur in several tables.
    for (const common::Category& category : common::personCategories(session_->StandardCn))
        if (const QString table = "A025" + category.id; common::hasTable(session_->StandardCn, table))
            parts << "select year(A2510) y from (select distinct A2510 from " + table +
                         ") a where A2510 is not null";
    QStringList years = start::withProgress("正在读取考核年份...", this, [&] {
        const ado::Turn::Part search(0, 1, ado::Turn::Part::OneStatement);
        QStringList out;
        for (const ado::Row row : session_->StandardCn.Execute("select distinct y from (" +
                                                               parts.join(" union ") + ") a order by y"))
            out << row.text(0);
        return out;
    });
    // Without any assessment the list offers the year before that of the server, so 2010 if the
    // server is in 2011.
    if (years.isEmpty()) years << QString::number(ado::serverTime().date().year() - 1);
    // Clearing and filling would otherwise call the handler of the box, at first with an empty
    // year. What the handler would set is set once below instead.
    const QSignalBlocker quiet(ui_->bsSkinComboBox1);
    ui_->bsSkinComboBox1->clear();
    ui_->bsSkinComboBox1->addItems(years);
    ui_->bsSkinComboBox1->setCurrentIndex(int(years.size()) - 1);
    ui_->bsSkinStdLabel2->setText("( " + years.last() + " )年 度 考 核 结 果 审 核 名 册");
    showScope();
}

int TForm1::year() const {
    return ui_->bsSkinComboBox1->currentText().toInt();
}

// On all pages, since the choice counts for all.
void TForm1::showScope() {
    if (!session_) return;
    const QString unit =
        UnitCode.isEmpty() ? "还没有设置单位" : "单位：" + unitName_ + "（" + UnitCode + "）";
    const QString database = session_->login().database,
                  former = ado::isArchive(session_->StandardCn, database) ? "　存档数据库 " + database : "";
    ui_->lblScope->setText(unit + QString("　考核年份：%1").arg(year()) + former);
    const Report &names = reports_[3], &review = reports_[4];
    ui_->bsSkinStdLabel16->setText(nameOf(names));
    ui_->bsSkinStdLabel18->setText(nameOf(review));
}

// --- the unit ---

// Condition on the unit set: it is one that the user may see. Departments have records there too, but those
// of persons name only the unit.
QString TForm1::isUnit() {
    const QString seen = session_->rights().clause({"B001", "C001"});
    // An empty clause means that the user's rights add no restriction; then only the departments
    // are excluded.
    return "B0110 not in (select code from sr_department where codeid<>'UN')" +
           (seen.isEmpty() ? QString() : " and " + seen);
}

void TForm1::findUnits() {
    if (!session_) return;
    // The text is passed as a parameter and may stand anywhere in the name. An emptied field
    // leaves %%, which lists every named unit that the user may see.
    const ado::Recordset units = session_->StandardCn.Execute(
        "select B0110,B0105 from B001C001 where B0105 like ? and " + isUnit() + " order by B0110",
        {"%" + common::escapedLike(ui_->bsSkinEdit1->text().trimmed()) + "%"});
    QTableWidget* list = ui_->bsSkinDBGrid1;
    list->setRowCount(units.RecordCount());
    for (int row = 0; row < units.RecordCount(); ++row)
        for (int column = 0; column < 2; ++column)
            list->setItem(row, column, new QTableWidgetItem(units.at(row).text(column).trimmed()));
    // From the first search on, an empty list means that nothing matched, no longer that nothing
    // was typed.
    emptyList_->setText("没有符合的单位");
}

void TForm1::takeUnit(int row) {
    // Both texts are copied before the fields change: setText starts findUnits, which refills this
    // very list, and the row may then hold another unit or be gone.
    const QString code = ui_->bsSkinDBGrid1->item(row, 0)->text(),
                  name = ui_->bsSkinDBGrid1->item(row, 1)->text();
    ui_->bsSkinEdit1->setText(name);
    ui_->bsSkinEdit2->setText(code);
    ui_->bsSkinButton2->setFocus();
}

void TForm1::requireUnit(const QString& code) {
    const QString seen = session_->rights().clause({"B001", "C001"}),
                  known = "select B0110 from B001C001 where B0110=?";
    // Refuses only a code that exists but lies outside what the user may see. An unknown code
    // passes and can even be saved; order() turns it away later if no unit has a code beginning
    // with it.
    if (!seen.isEmpty() && session_->StandardCn.value(known, {code}).isValid() &&
        !session_->StandardCn.value(known + " and " + seen, {code}).isValid())
        throw std::runtime_error(
            ("您没有查看代码为“" + code + "”的单位的权限，请重新设置单位。").toStdString());
}

QString TForm1::realName(const QString& code) {
    // Empty if the code is unknown, belongs to a department or may not be seen. isMeant then has
    // nothing to compare with and agrees.
    return session_->StandardCn.value("select B0105 from B001C001 where B0110=? and " + isUnit(), {code})
        .toString()
        .trimmed();
}

// Whoever has searched for a unit without taking it from the list still has the code of the former one.
bool TForm1::isMeant(const QString& code, const QString& name) {
    const QString real = realName(code);
    const QString choice = code + " " + name;
    // No question if there is no name to compare, if the names agree, or if this very pair was
    // accepted last. agreed_ holds a single pair, so a different code or name is asked about anew.
    if (real.isEmpty() || real == name.trimmed() || choice == agreed_) return true;
    if (desktop::MsgBox(this, {.text = QString("代码%1是“%2”，报表中的单位名称却是“%3”。仍要使用这个名称吗？")
                                           .arg(code, real, name),
                               .title = messageTitle,
                               .icon = desktop::Icon::Question,
                               .buttons = desktop::Buttons::YesNo,
                               .loses = true}) != desktop::Answer::Yes)
        return false;
    agreed_ = choice;
    return true;
}

// The saved code may belong to another unit by now, and whoever took another unit from the list may have
// forgotten to save it.
bool TForm1::hasUnit() {
    const QString taken = ui_->bsSkinEdit2->text().trimmed();
    if (UnitCode.isEmpty())
        return tell(QString(noUnit) + (taken.isEmpty() ? "" : "\n选择的单位还没有保存，请先按“保存”。")),
               false;
    // The work goes by the saved UnitCode, not by the fields. With 0102 in the field and 0101
    // saved, Yes goes on with 0101 and any other answer stops.
    if (!taken.isEmpty() && taken != UnitCode.trimmed() &&
        desktop::MsgBox(this,
                        {.text = QString("选择的单位“%1”（%2）还没有保存。仍要使用以前保存的“%3”（%4）吗？")
                                     .arg(ui_->bsSkinEdit1->text().trimmed(), taken, unitName_, UnitCode),
                         .title = messageTitle,
                         .icon = desktop::Icon::Question,
                         .buttons = desktop::Buttons::YesNo,
                         .loses = true}) != desktop::Answer::Yes)
        return false;
    return isMeant(UnitCode, unitName_);
}

void TForm1::saveUnit() {
    const QString code = ui_->bsSkinEdit2->text();
    QString name = ui_->bsSkinEdit1->text();
    if (code.isEmpty()) return;
    // Stays false if requireUnit or the storing throws, or if the user declines the name. The
    // members then keep the former unit, in step with what is stored.
    bool isStored = false;
    desktop::attempt(this, messageTitle, [&] {
        requireUnit(code);
        // A missing name is taken from the database, so isMeant finds both names equal and asks
        // nothing.
        if (name.trimmed().isEmpty()) ui_->bsSkinEdit1->setText(name = realName(code));
        if (!isMeant(code, name)) return;
        data_.storeUnit(code, name);
        isStored = true;
    });
    if (!isStored) return;
    UnitCode = code;
    unitName_ = name;
    showScope();
    tell("单位选择保存成功！");
}

// --- the reports ---

Order TForm1::order() {
    // Comes first, so that the checks below and the viewer go by the refreshed session.
    session_->refresh();
    requireUnit(UnitCode);
    // The beginning of a unit's code is enough here: 01 passes if there is a unit 0101.
    // correctWages asks for the exact code.
    if (!session_->StandardCn
             .value("select top 1 B0110 from B001C001 where B0110 like ? and " + isUnit(),
                    {common::escapedLike(UnitCode) + "%"})
             .isValid())
        throw std::runtime_error(("没有代码为“" + UnitCode + "”的单位，请重新设置单位。").toStdString());
    // The heading and the progress callback are not set here; write adds them for a report.
    return {session_->viewer({}), start::SuiteConfig::AppPath(), UnitCode, unitName_, year()};
}

QString TForm1::nameOf(const Report& report) const {
    return QString(report.name).replace("{Y}", QString::number(year()));
}

// A folder gets the name of the report, and every workbook its ending.
QString TForm1::pathOf(const Report& report) const {
    // A relative path is taken from the desktop, an absolute one stays.
    QString path = QDir(QStandardPaths::writableLocation(QStandardPaths::DesktopLocation))
                       .absoluteFilePath(report.path->text().trimmed());
    if (QFileInfo(path).isDir()) path = QDir(path).filePath(nameOf(report));
    // The old ending goes before the new one is added, so a.xls gives a.xlsx and not a.xls.xlsx. A
    // path that already ends in .xlsx is not touched.
    if (path.endsWith(".xls", Qt::CaseInsensitive)) path.chop(4);
    return path.endsWith(".xlsx", Qt::CaseInsensitive) ? path : path + ".xlsx";
}

void TForm1::choosePath(const Report& report) {
    const QFileInfo path(pathOf(report));
    const QString chosen = desktop::askWhereToSave(this, {.name = path.fileName(),
                                                          .kinds = "Excel文件 (*.xlsx)",
                                                          .folder = path.path(),
                                                          .isWrittenLater = true});
    if (!chosen.isEmpty()) report.path->setText(chosen);
}

// Categories that the user may not see, as a remark on the finished report.
QString TForm1::leftOut(const QStringList& categories) {
    QStringList names;
    for (const QString& category : categories)
        if (!session_->rights().TYPE_PRIV.has(category))
            names << "“" + common::categoryName(session_->StandardCn, category) + "”";
    if (names.isEmpty()) return {};
    const QString text = "您没有" + names.join("、") + "的权限";
    // If no category remains there is nobody to report on, so this is an error and not a remark.
    if (names.size() == categories.size()) throw std::runtime_error((text + "。").toStdString());
    return text + "，报表中没有这些人员。";
}

void TForm1::makeReport(const Report& report) {
    if (!hasUnit()) return;
    const QString path = pathOf(report);
    if (QFileInfo::exists(path) &&
        desktop::MsgBox(this, {.text = "“" + QFileInfo(path).fileName() + "”已经存在，要替换它吗？",
                               .title = messageTitle,
                               .icon = desktop::Icon::Question,
                               .buttons = desktop::Buttons::YesNo,
                               .loses = true}) != desktop::Answer::Yes)
        return;
    QStringList remarks;
    Missing missing;
    try {
        missing = write(report, path);
        remarks << report.done << leftOut(report.categories);
    } catch (const start::Stopped&) {
        return tell("已停止，没有生成报表。");
    } catch (const std::exception& error) {
        // A workbook in use elsewhere gets the fixed advice to close it, other errors show their
        // own text. Stopping is caught before this and is not logged as a failure.
        const auto* refused = dynamic_cast<const workbook::Error*>(&error);
        files::log("Reportkit: " + nameOf(report) + ": " + error.what());
        return tell(refused && refused->kind() == workbook::Error::InUse
                        ? isOpenElsewhere
                        : "没有生成“" + nameOf(report) + "”。\n" + error.what());
    }
    // The workbook is written by now, so failing to open it only adds a remark with its path.
    if (report.preview->isChecked() && !desktop::openDocument(path))
        remarks << "没有能打开工作簿的程序，文件已保存到：" + path;
    if (missing.unseen > 0)
        remarks << QString("这个单位还有%1人您没有权限查看，报表中没有这些人员。").arg(missing.unseen);
    if (!missing.persons.isEmpty()) remarks << "请核对下列人员，报表中没有他们的考核结果或工资：";
    // leftOut returns an empty text if all categories may be seen, and a report may have no
    // closing text. If no remark is left, no box appears.
    remarks.removeAll("");
    if (!remarks.isEmpty()) tell(remarks.join('\n'), missing.persons);
}

TForm1::Missing TForm1::write(const Report& report, const QString& path) {
    const desktop::BusyPointer busy;
    start::dlgProgress progress("正在生成“" + nameOf(report) + "”…", this);
    progress.setPatience(1000);
    // Hides the gauge on every way out, exceptions included. Some reports have none.
    const auto hidden = qScopeGuard([&] {
        if (report.gauge) report.gauge->hide();
    });
    Order asked = order();
    // Called only for its exception, so that nothing is begun when no category may be seen.
    // makeReport calls it again for the remark.
    leftOut(report.categories);
    asked.heading = ui_->bsSkinStdLabel2->text();
    asked.progress = [&](int part, int done, int persons) {
        // Lets steps 0, 100, 200 and so on through, and drops parts for which the report has no
        // label.
        if (size_t(part) >= report.parts.size() || done % 100 != 0) return;
        // Called from another thread, this is queued for the thread of the dialog, where widgets
        // may be touched. The numbers are copied, and the report stays valid as an entry of
        // reports_. If the dialog is destroyed first, Qt discards the calls still waiting.
        QMetaObject::invokeMethod(&progress, [=, this, &report] { showPart(report, part, done, persons); });
    };
    Missing out;
    progress.run([&] {
        report.write(asked, path);
        const UnitSets sets(asked);
        if (report.categories.contains("A003")) out.persons = sets.retiredWithoutDate();
        // Hidden persons are counted only in categories that the user may see, since leftOut names
        // the others as a whole. Wages are checked only if the report has them, which the entry of
        // writeStaffRegister switches off.
        for (const QString& category : report.categories) {
            if (sets.sees(category)) out.unseen += sets.hidden(category);
            if (category != "A003") out.persons += sets.gone(category);
            if (report.hasWages && sets.sees(category))
                out.persons +=
                    sets.unpaid(category, category == "A003" ? sets.retiredSince(1, report.categories)
                                                             : sets.staff(category));
        }
    });
    QCoreApplication::sendPostedEvents(&progress);  // the last numbers
    return out;
}

void TForm1::showPart(const Report& report, int part, int done, int persons) {
    const Part& shown = report.parts[size_t(part)];
    // Step 0 announces the part with its number of persons; later steps only move the gauge.
    if (done == 0) shown.label->setText(shown.caption + QString::number(persons));
    if (!report.gauge) return;
    report.gauge->setFormat(shown.gauge + " %p%");
    // A QProgressBar whose range is 0 to 0 shows an endless busy bar, hence at least 1.
    report.gauge->setRange(0, std::max(1, persons));
    report.gauge->setValue(done);
    report.gauge->show();
}

// --- the correction ---

// What many persons fill takes seconds until it can be shown, so that is done beside the window. When it
// takes the text it asks each paragraph for its layout: hence one for each person, and made before.
void TForm1::showLog(const Correction& correction) {
    QPlainTextEdit* memo = ui_->bsSkinMemo21;
    // A single paragraph has its layout at once, with fonts that go with the thread beside the window.
    if (correction.persons() == 0) return memo->setPlainText(correction.log().join('\n'));
    // A line break inside an entry becomes a line separator, so that each entry stays one
    // paragraph.
    const auto written = [&] {
        const ado::Turn::Part writing(0, 0.5);
        return correction.log().replaceInStrings("\n", QString(QChar::LineSeparator)).join('\n');
    };
    // The font is copied while the lambda is made, on the thread of the window, so that fill need
    // not ask the widget for it.
    const auto fill = [&, font = memo->font()] {
        auto text = std::make_unique<QTextDocument>();
        text->setDocumentLayout(new QPlainTextDocumentLayout(text.get()));
        text->setDefaultFont(font);
        text->setPlainText(written());
        for (QTextBlock each = text->begin(); each.isValid(); each = each.next()) each.layout();
        // A QObject can be moved only from the thread it belongs to, so this has to happen before
        // fill returns.
        text->moveToThread(thread());
        return text;
    };
    QTextDocument* text = start::finishWithProgress("正在显示记录...", this, fill).release();
    // setDocument takes no ownership, and release has ended that of the unique_ptr. As a child the
    // document is deleted with the memo.
    text->setParent(memo);
    memo->setDocument(text);
}

void TForm1::correctWages() {
    if (!hasUnit()) return;
    desktop::attempt(this, messageTitle, [this] {
        const Order asked = order();
        // The page was shown by the rights at login; what counts is what the refreshed order says
        // now.
        if (!Correction::isAllowed(asked.viewer.rights))
            throw std::runtime_error("您没有修改事业单位工作人员工资的权限。");
        if (!session_->StandardCn
                 .value("select B0110 from B001C001 where B0110=? and " + isUnit(), {UnitCode})
                 .isValid())
            throw std::runtime_error(("没有代码为“" + UnitCode + "”的单位，请重新设置单位。").toStdString());
        // Lives through the question, so that the object whose changes were confirmed is also the
        // one that writes them.
        std::optional<Correction> correction;
        start::withProgress("正在计算工资...", this, [&] { correction.emplace(asked); });
        const QStringList changed = correction->changed();
        const qsizetype kept = correction->kept().size();
        const QString persons =
            QString("“%1”共%2名事业单位工作人员").arg(unitName_).arg(correction->persons()) +
            (kept > 0 ? QString("，其中%1人不能校正（见记录末尾）").arg(kept) : QString()) + "。";
        // With nothing to write there is no question, but the log and the persons who cannot be
        // corrected are shown all the same.
        if (changed.isEmpty()) {
            showLog(*correction);
            return tell(persons + "\n没有需要改变的工资。", correction->kept());
        }
        // Any answer but Yes leaves before anything is written, and the log is not shown.
        if (desktop::MsgBox(this, {.text = "请确认数据库已备份！\n" + persons + "\n下列人员的工资将要改变：",
                                   .title = messageTitle,
                                   .buttons = desktop::Buttons::YesNo,
                                   .loses = true,
                                   .names = changed}) != desktop::Answer::Yes)
            return;
        // An exception in here goes on to attempt, so the log appears only after write has
        // returned.
        start::withProgress("正在修改工资...", this, [&] { correction->write(); });
        showLog(*correction);
    });
}

}  // namespace reportkit
