/*
 * Runs the audit of the open business and lets the approver look through those who didn't pass.
 * load() copies the present persons into a work table that feeds the tree; the audit deletes from
 * it whoever passes, so a reloaded tree shows the rest. tell() sums up the findings and sets
 * AuditResult, while showPerson() audits the selected person anew instead of keeping findings. The
 * work table is dropped in done(), when the dialog closes.
 */
#include "signoff/frmAudit.h"

#include <algorithm>

#include "common/FieldModel.h"
#include "common/Tables.h"
#include "desktop/Messages.h"
#include "desktop/Programs.h"
#include "exchange/Moves.h"
#include "files/Files.h"
#include "files/Log.h"
#include "signoff/Rosters.h"
#include "start/Look.h"
#include "start/dlgProgress.h"
#include "ui_frmAudit.h"
#include "workbook/PlainText.h"

namespace signoff {

using namespace desktop;

namespace {

constexpr auto resultFile = "审核不通过人员.txt";

}  // namespace

frmAudit::frmAudit(Session& session, QWidget* parent)
    : QDialog(parent),
      session_(session),
      ui_(std::make_unique<Ui::frmAudit>()),
      commands_(this, "工资业务数据审核"),
      m_TempTable(session.MainCn, "SP") {
    ui_->setupUi(this);
    ui_->splitter->setStretchFactor(1, 1);
    ui_->splitter->setSizes({260, 600});
    const auto onClick = [this](QPushButton* button, const std::function<void()>& step) {
        // The step is captured by copy, as the parameter is gone by the time somebody clicks.
        connect(button, &QPushButton::clicked, this, [this, step] { commands_.run(step); });
    };
    onClick(ui_->sbnBegin, [this] { RunAuditCheck(); });
    onClick(ui_->sbnExport, [this] { ExportFailedPersons(); });
    onClick(ui_->SuperBtn2, [this] { showRoster(session_, this); });
    onClick(ui_->SuperBtn3, [this] { showSummary(session_, this); });
    connect(ui_->SuperBtn1, &QPushButton::clicked, this, &frmAudit::leave);
    connect(ui_->AddTree1, &tree::VQXAddTree::NodeClick, this,
            [this] { commands_.run([this] { showPerson(true); }); });
    // activated comes only from the user's own choice, so showPerson() can change the box without
    // calling itself again.
    connect(ui_->cboSets, &QComboBox::activated, this,
            [this] { commands_.run([this] { showPerson(false); }); });
}

// Defined here because the unique_ptr needs the complete Ui class, which the header only declares.
frmAudit::~frmAudit() = default;

// The sets come first, since showPerson() reads the chosen one, and the tree must be filled before
// its first person can be selected.
void frmAudit::load() {
    LoadSetList();
    InitAuditTree();
    ui_->AddTree1->FirstPeop();
    showPerson(true);
}

void frmAudit::LoadSetList() {
    for (const common::NamedSet& set : session_.reportedSets())
        ui_->cboSets->addItem(set.id + " - " + set.name, set.id);
    // Begins with the last set. With no sets the index is -1, which means no selection.
    ui_->cboSets->setCurrentIndex(ui_->cboSets->count() - 1);
}

void frmAudit::InitAuditTree() {
    ado::Connection& cn = session_.MainCn;
    start::withProgress("正在准备审核...", parentWidget(), [&] {
        // Has to precede the copy: the key query is matched against unit and person as they stand
        // now.
        session_.CurrentBusiness->follow();
        cn.Execute("select B0110,A0100,E0122,A0101,A0107 into " + m_TempTable + " from " +
                   common::SetTable("A001", session_.PersonType).name() + " where B0110+A0100 in (" +
                   session_.CurrentBusiness->package().present() + ")");
        cn.Execute("alter table " + m_TempTable + " add Checked varchar(2) null default '1'");
        // Fails if a person stood there twice under one unit. removePassed() deletes by these same
        // two columns.
        cn.Execute("alter table " + m_TempTable + " add primary key(B0110,A0100)");
    });
    tree::VQXAddTree& tree = *ui_->AddTree1;
    tree.setViewer(session_.viewer());
    tree.PersonTable = m_TempTable;
    tree.ShowPeo = tree.ShowUM = true;
    tree.LoadTree();
}

// --- the audit ---

void frmAudit::RunAuditCheck() {
    // Kept outside the try block, so that the progress window is gone before tell() opens its
    // messages.
    std::vector<Finding> findings;
    try {
        start::dlgProgress progress("正在审核...", this);
        connect(&progress, &start::dlgProgress::advanced, ui_->prgMain, &QProgressBar::setValue);
        progress.run([&] {
            findings = session_.CurrentBusiness->audit();
            // Part of the same progress run, so the button is disabled and the result told only
            // after the table has been thinned out as well.
            removePassed(findings);
        });
    } catch (const start::Stopped&) {
        // Stopped is caught ahead of the general handler and goes on unchanged, so that a stop
        // isn't reported as a failed audit.
        ui_->prgMain->setValue(0);
        throw;
    } catch (const std::exception& error) {
        ui_->prgMain->setValue(0);
        throw std::runtime_error(std::string("审核业务数据时出错!\n") + error.what() +
                                 "\n请检查是否有以下问题：\n　　1.工资业务内的人员类别未设(A5510).");
    }
    // Only after success; a failed or stopped audit can be started again. showPerson() also reads
    // this state to tell "not audited yet" from "no differences".
    ui_->sbnBegin->setEnabled(false);
    tell(findings);
}

void frmAudit::removePassed(const std::vector<Finding>& findings) {
    std::vector<QVariantList> passed;
    // Who fails, is unclear or couldn't be checked stays in the table.
    for (const Finding& finding : findings)
        if (finding.passes()) passed.push_back({finding.person.unit, finding.person.person});
    // The audit names persons by their present unit, the table by the unit at loading. Somebody
    // moved from one unit to another in between would otherwise not be matched by the delete and
    // would stay among the failed.
    exchange::followMoves(session_.MainCn, m_TempTable, session_.PersonType);
    session_.MainCn.WriteRows("delete from " + m_TempTable + " where B0110=? and A0100=?", passed);
}

void frmAudit::tell(const std::vector<Finding>& findings) {
    // Whoever doesn't pass is counted as not passed, the unclear included: of 10 persons with 7
    // passed, 2 unclear and 1 failed, the text says 3.
    const int all = int(findings.size()), passed = int(std::ranges::count_if(findings, &Finding::passes));
    const QString counted = QString("     共上报 %1人\n      %2 人 审核通过\n      %3 人审核未通过\n\n")
                                .arg(all)
                                .arg(passed)
                                .arg(all - passed);
    Wording wording(session_.MainCn);
    QStringList unchecked, unclear, startOtherwise, overtaken, allowances, undue, entered;
    std::vector<const Finding*> bySize;  // a slip stands in front
    for (const Finding& finding : findings) {
        // Stands before the skip below, so it is told of those who fail too.
        if (!finding.overtaken.isEmpty()) overtaken << finding.name + "（" + finding.overtaken + "）";
        // Unchecked goes before unclear, so nobody is named in both lists. Of an unclear reason
        // only the part before the first full-width colon is shown here; showPerson() gives the
        // whole sentence.
        if (!finding.unchecked.isEmpty())
            unchecked << finding.name + "（" + finding.unchecked + "）";
        else if (!finding.passes() && !finding.fails())
            unclear << finding.name + "（" + finding.unclear.section("：", 0, 0) + "）";
        // The remaining remarks concern only those who can still pass; who fails is refused
        // anyway.
        if (finding.fails()) continue;
        QStringList starts;
        for (const Difference& each : finding.otherStarts())
            starts << (each.business.isEmpty() ? "" : each.business + "：") + wording.of(each);
        if (!starts.isEmpty()) startOtherwise << finding.name + "（" + starts.join("；") + "）";
        if (!finding.undue.isEmpty())
            undue << finding.name + "（不符合“" + finding.undue.join("”、“") + "”的条件）";
        if (!finding.allowances.isEmpty()) allowances << finding.name + "（" + finding.allowances + "）";
        if (!finding.entered.isEmpty()) bySize.push_back(&finding);
    }
    // Largest growth first; the stable sort keeps equal ones in the order of the audit.
    std::ranges::stable_sort(bySize, std::greater(), &Finding::growth);
    for (const Finding* finding : bySize) entered << finding->name + "（" + finding->entered + "）";
    QString why;
    if (!unchecked.isEmpty()) why += "其中有的人员无法审核，不能通过。\n\n";
    if (!unclear.isEmpty())
        why += "有的人员要由您决定：核对以后在列表中选中他们，再选择“审批”中的“通过”或“不通过”。\n\n";
    // Who passes isn't among those whom the question is about.
    QStringList remarks;
    if (!startOtherwise.isEmpty())
        remarks << "有的人员金额正确，但起薪时间或者下次晋升的计算年度与计算的不同，请核对。";
    if (!overtaken.isEmpty())
        remarks << "有的人员应当先办本次变动，再办现工资的变动，请核对金额和下次晋升的年份。";
    if (!undue.isEmpty())
        remarks << "按本单位的记录，有的人员不符合业务的条件，请核对考核结果和上次晋升的时间。";
    if (!allowances.isEmpty()) remarks << "有的人员的津贴等与原来的不同，请核对。";
    if (!entered.isEmpty()) remarks << "这项业务的金额由上报单位填写，没有标准可以对比，请核对。";
    // Shows the question, then the remarks in a box of their own, and only then returns the
    // answer. The remarks are therefore seen even by somebody who declines to look at the failed.
    const auto ask = [&](const QString& question, Buttons buttons, Icon icon) {
        const Answer answer = MsgBox(this, {.text = counted + why + question,
                                            .title = windowTitle(),
                                            .icon = icon,
                                            .buttons = buttons,
                                            .names = unchecked + unclear});
        if (!remarks.isEmpty())
            MsgBox(this, {.text = remarks.join("\n\n"),
                          .title = windowTitle(),
                          .names = startOtherwise + overtaken + undue + allowances + entered});
        return answer;
    };
    if (passed == all) {
        AuditResult = Ok;
        showPerson(false);
        ask("继续审核操作！", Buttons::Ok, Icon::Information);
    } else if (passed > 0 || !unclear.isEmpty()) {
        // Set before the question, because a "No" closes the dialog at once. It is Ok even with
        // nobody passed while somebody is unclear, as the approver can still let him pass.
        AuditResult = Ok;
        if (ask(QString("是否查看不通过 %1 人情况？").arg(all - passed), Buttons::YesNo, Icon::Question) ==
            Answer::No)
            return accept();
        showFailed();
    } else {
        // Reached when nobody passed and no decision is open, so there is nothing to go on with.
        AuditResult = Again;
        if (ask("是否查看不通过情况！", Buttons::OkCancel, Icon::Information) == Answer::Cancel)
            return accept();
        showFailed();
    }
    ui_->prgMain->setValue(0);
}

void frmAudit::showFailed() {
    // Reads the work table again, from which the passed are gone by now.
    ui_->AddTree1->LoadTree();
    ui_->AddTree1->FirstPeop();
    showPerson(true);
}

// The list of a large unit takes its time to go.
void frmAudit::done(int result) {
    // accept() and reject() both end here, so the table goes whichever way the dialog is closed.
    start::finishWithProgress("正在关闭...", this,
                              [this] { common::dropWorkTable(session_.MainCn, m_TempTable); });
    QDialog::done(result);
}

void frmAudit::leave() {
    // None and Ok become Cancel, and Again is kept. accept() is called in each case, so the
    // outcome lies in AuditResult and not in the dialog's own result code.
    if (AuditResult != Again) AuditResult = Cancel;
    accept();
}

// --- one person ---

// With "findSet" the list shows the set in which something is wrong.
void frmAudit::showPerson(bool findSet) {
    QTreeWidget& list = *ui_->lvwAudit;
    list.clear();
    const common::PersonKey person{ui_->AddTree1->CurrentB0110(), ui_->AddTree1->CurrentA0100()};
    // A unit or department is selected, not a person: the list just stays empty.
    if (person.person.isEmpty()) return;
    // The key query is a single literal, so only this person is audited, with his rows as they are
    // at this moment.
    const std::vector<Finding> found = Audit(session_.MainCn, session_.CurrentBusiness->package())
                                           .run("select " + common::quoted(person.joined()));
    if (found.empty()) return;
    const Finding& finding = found.front();
    const auto isIn = [&](const QString& set) {
        return std::ranges::any_of(finding.differences,
                                   [&](const Difference& each) { return each.set == set; });
    };
    // Keeps the chosen set if it has a difference. Otherwise it moves to one that has, the last if
    // there are several; if none has, the choice stays.
    if (findSet && !isIn(ui_->cboSets->currentData().toString()))
        for (int i = 0; i < ui_->cboSets->count(); ++i)
            if (isIn(ui_->cboSets->itemData(i).toString())) ui_->cboSets->setCurrentIndex(i);
    const QString set = ui_->cboSets->currentData().toString();
    for (const Difference& each : finding.differences) {
        if (each.set != set) continue;
        const auto field = common::findField(session_.MainCn, each.field);
        const auto text = [&](const QString& value) {
            const QString described = field && field->isCoded() && !value.isEmpty()
                                          ? session_.SysCommon.GetCodeDescription(field->codeClass, value)
                                          : QString();
            // A code without a description is shown as it is, so that an unknown one remains
            // visible.
            return described.isEmpty() ? value : described;
        };
        QString reported = text(each.reported);
        // Tests for null and not for empty, so a correction that cleared the value is still shown.
        if (!each.changed.isNull()) reported += "（已改为 " + text(each.changed) + "）";
        const QString business = each.business.isEmpty() ? QString() : "（" + each.business + "）";
        auto* item = new QTreeWidgetItem(
            &list, {(field ? field->caption : "未知指标项") + business, text(each.computed), reported});
        start::alignNumbers(*item);
        // Differences that aren't wrong are listed as well, but only wrong ones get the reported
        // column in red and bold.
        if (!each.isWrong) continue;
        QFont bold = list.font();
        bold.setBold(true);
        item->setForeground(2, start::warningRed(list.palette()));
        item->setFont(2, bold);
    }
    QStringList told{finding.unchecked, finding.unclear, finding.overtaken, finding.allowances,
                     finding.entered};
    for (const QString& each : finding.undue) told << "按本单位的记录，不符合“" + each + "”的条件";
    // An empty string equals a null one here, so this clears every reason that doesn't apply.
    told.removeAll(QString());
    // Only when there is neither a reason nor a row in this set; the text then depends on whether
    // the audit has run.
    if (told.isEmpty() && list.topLevelItemCount() == 0)
        told << (ui_->sbnBegin->isEnabled() ? "请选择“开始”进行审核" : "报送值与计算值相同");
    for (const int column : {0, 1}) {
        list.resizeColumnToContents(column);
        list.setColumnWidth(column, std::max(list.columnWidth(column) + 16, 140));
    }
    // Behind the widths: sentences go across all columns.
    for (const QString& each : std::as_const(told))
        (new QTreeWidgetItem(&list, {each}))->setFirstColumnSpanned(true);
}

// Writes what the work table holds at the moment: everybody before the audit, and afterwards those
// who didn't pass, the undecided among them.
void frmAudit::ExportFailedPersons() {
    const QString path = files::writableFile(resultFile), business = session_.BusinessItemName();
    start::withProgress("正在输出...", this, [&] {
        QStringList lines{"所属单位\t\t所属部门\t\t姓名\t\t性别\t\t业务名称"};
        const common::CodeBook codes(session_.MainCn);
        const auto described = [&](const char* codeClass, const QString& code) {
            const QString text = codes.description(codeClass, code.trimmed());
            // Falls back to the untrimmed code, so no line loses its unit or department for want
            // of a description.
            return text.isEmpty() ? code : text;
        };
        for (const ado::Row row : session_.MainCn.Execute("select B0110,E0122,A0101,A0107 from " +
                                                          m_TempTable + " order by B0110,E0122,A0100"))
            lines << workbook::plainText(QStringList{described("UN", row.text(0)),
                                                     described("UM", row.text(1)), row.text(2),
                                                     described("AX", row.text(3)), business})
                         .join("\t\t");
        files::writeText(path, lines.join("\r\n") + "\r\n");
    });
    // Comes after the writing, so the file exists even if no program can open it, and the message
    // tells where.
    if (!openDocument(path)) throw std::runtime_error(("没有能打开此文件的程序：" + path).toStdString());
}

}  // namespace signoff
