/*
 * Lists the saved businesses in a tree and deletes those the user ticks. The constructor fills the
 * tree once, so isEmpty can tell beforehand whether there is anything to choose. confirm then
 * takes the ticked entries through a question with names and orders to the deletion, and accepts
 * the dialog only after that has succeeded.
 */
#include "paydesk/frmchexiaoCheck.h"

#include "desktop/Messages.h"
#include "paydesk/BusinessTree.h"
#include "start/dlgProgress.h"
#include "ui_frmchexiaoCheck.h"

namespace paydesk {

frmchexiaoCheck::frmchexiaoCheck(const business::BusinessUndo& undo, const common::CodeBook& codes,
                                 QWidget* parent)
    : QDialog(parent), undo_(undo), ui_(std::make_unique<Ui::frmchexiaoCheck>()) {
    ui_->setupUi(this);
    codes.items("UN"), codes.items("UM");  // others may ask for them meanwhile
    tree_ = start::withProgress("正在查找已经保存的业务...", parent, [&] {
        auto tree = std::make_unique<BusinessTree>(undo_.all(), codes);
        // A QObject belongs to the thread that created it. The step may run in another one, but
        // the view and the connections below need the tree in the dialog's thread.
        tree->moveToThread(thread());
        return tree;
    });
    ui_->TW->setModel(tree_.get());
    // A check may change any other one.
    connect(tree_.get(), &BusinessTree::dataChanged, ui_->TW->viewport(), qOverload<>(&QWidget::update));
    connect(ui_->Check1, &QCheckBox::toggled, tree_.get(), &BusinessTree::checkAll);
    connect(ui_->Command1, &QPushButton::clicked, this, &frmchexiaoCheck::confirm);
    connect(ui_->Command2, &QPushButton::clicked, this, &QDialog::reject);
}

frmchexiaoCheck::~frmchexiaoCheck() = default;

bool frmchexiaoCheck::isEmpty() const {
    return tree_->rowCount() == 0;
}

void frmchexiaoCheck::confirm() {
    using namespace desktop;
    const QVector<business::OpenBusiness> chosen = tree_->chosen();
    if (chosen.isEmpty()) return void(MsgBox(this, "没有选择人员！", windowTitle()));
    QStringList names;
    // Compares neighbours only, so it relies on a person's businesses standing together: A, A, B
    // gives two names, but A, B, A would give three.
    for (qsizetype i = 0; i < chosen.size(); ++i)
        if (i == 0 || chosen[i].person != chosen[i - 1].person) names << chosen[i].name;
    const QStringList orders =
        start::withProgress("正在查找已经保存的业务...", this, [&] { return undo_.named(chosen); });
    if (MsgBox(this, {.text = "即将删除选定人员的业务数据，是否继续？\n\n" + orders.join("\n"),
                      .title = windowTitle(),
                      .icon = Icon::Critical,
                      .buttons = Buttons::YesNo,
                      .loses = true,
                      .names = names}) != Answer::Yes)
        return;
    const auto remove = [&] {
        start::withProgress("正在删除业务数据...", this, [&] { undo_.remove(chosen); });
    };
    // After a failure the dialog stays open with its ticks.
    if (!attempt(this, {}, remove)) return;
    MsgBox(this, QString("成功完成！已删除 %1 人的业务数据。").arg(names.size()), windowTitle());
    accept();
}

}  // namespace paydesk
