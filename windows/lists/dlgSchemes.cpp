/*
 * Offers the stored schemes of a category behind a first entry that means none, and applies the
 * choice to a list. The dialog reads the schemes anew after each edit or deletion, so entries and
 * shown_ stay in step, with each entry one place behind its scheme. It only maintains and chooses
 * schemes; arrange() and sort() turn one into the sort keys or group fields of the list. arrange()
 * also loads and redraws the list, while sort() leaves that to its caller.
 */
#include "lists/dlgSchemes.h"

#include "desktop/Messages.h"
#include "lists/dlgScheme.h"
#include "ui_dlgSchemes.h"

namespace lists {

using desktop::Icon;
using desktop::MsgBox;

namespace {

QString entry(const Scheme& scheme) {
    return QString("%1 : %2").arg(scheme.id).arg(scheme.name);
}

}  // namespace

dlgSchemes::dlgSchemes(ado::Connection& cn, Schemes::Kind kind, const common::SetTable& shown,
                       const common::Rights& rights, int current, QWidget* parent)
    : QDialog(parent),
      cn_(cn),
      store_(cn, kind, shown.category()),
      rights_(rights),
      current_(current),
      set_(shown.set()),
      ui_(std::make_unique<Ui::dlgSchemes>()) {
    ui_->setupUi(this);
    const bool isSorting = kind == Schemes::Sorting;
    setObjectName(isSorting ? "DAfrmSetSort" : "DAfrmSetGroup");
    setWindowTitle(isSorting ? "排序显示" : "分组显示");
    ui_->lblNote->setText(isSorting ? "本功能用来实现记录集以最多十个字段(备注类型除外)进行排序。"
                                    : "本功能用来实现当前记录集以最多三个与代码关联的字段进行分组显示。");
    connect(ui_->lstSchemes, &QListWidget::currentRowChanged, this, &dlgSchemes::showState);
    // Goes through the button, since click() does nothing while it's disabled. A double click on
    // the first entry therefore opens no editor.
    connect(ui_->lstSchemes, &QListWidget::itemDoubleClicked, ui_->cmdEdit, &QPushButton::click);
    connect(ui_->cmdNew, &QPushButton::clicked, this, [this] { edit({}); });
    connect(ui_->cmdEdit, &QPushButton::clicked, this, [this] { edit(chosen()); });
    connect(ui_->cmdDelete, &QPushButton::clicked, this, &dlgSchemes::remove);
    connect(ui_->cmdOK, &QPushButton::clicked, this, &QDialog::accept);
    connect(ui_->cmdCancel, &QPushButton::clicked, this, &QDialog::reject);
    list(current);
    // Row 0 means that no scheme is in use, or that the current one is gone or hidden from this
    // user; list() falls back to it in both cases.
    const bool isInUse = ui_->lstSchemes->currentRow() > 0;
    ui_->Label1->setText(isInUse ? (isSorting ? "当前排序方式: " : "当前分组方式: ") + entry(chosen())
                                 : QString(isSorting ? "当前没有使用排序方式" : "当前没有使用分组方式"));
}

dlgSchemes::~dlgSchemes() = default;

void dlgSchemes::list(int selected) {
    // The schemes come before the entries: filling the widget moves its current row, and
    // showState() then looks into shown_.
    shown_ = store_.read(rights_);
    ui_->lstSchemes->clear();
    ui_->lstSchemes->addItem(store_.kind() == Schemes::Sorting ? "不使用排序" : "不使用分组");
    int row = 0;
    for (const Scheme& scheme : shown_) {
        ui_->lstSchemes->addItem(entry(scheme));
        if (scheme.id == selected) row = ui_->lstSchemes->count() - 1;
    }
    ui_->lstSchemes->setCurrentRow(row);
}

Scheme dlgSchemes::chosen() const {
    // Row 1 is shown_[0]. Row 0 and no row at all give an index below zero, for which value()
    // answers an empty scheme with id 0.
    return shown_.value(ui_->lstSchemes->currentRow() - 1);
}

void dlgSchemes::showState() {
    const bool isScheme = chosen().id > 0;
    ui_->cmdEdit->setEnabled(isScheme);
    ui_->cmdDelete->setEnabled(isScheme);
}

void dlgSchemes::edit(const Scheme& scheme) {
    desktop::attempt(this, windowTitle(), [&] {
        dlgScheme dialog(cn_, store_, rights_, set_, scheme, this);
        if (dialog.exec() == Accepted) list(dialog.saved());
    });
}

void dlgSchemes::remove() {
    const bool isSorting = store_.kind() == Schemes::Sorting;
    const int row = ui_->lstSchemes->currentRow();
    // current_ is the scheme in use when the dialog opened, not the one selected now. Deleting it
    // would leave the list arranged by a scheme that no longer exists.
    if (chosen().id == current_) {
        MsgBox(this, isSorting ? "不能删除正在使用的排序记录" : "此分组方式正在使用", windowTitle(),
               Icon::Warning);
        return;
    }
    if (MsgBox(this, {.text = isSorting ? "您确认删除这条排序记录吗？" : "您确认删除这条分组记录吗？",
                      .title = windowTitle(),
                      .icon = Icon::Question,
                      .buttons = desktop::Buttons::OkCancel,
                      .loses = true,
                      .names = {chosen().name},
                      .counter = "条"}) != desktop::Answer::Ok)
        return;
    desktop::attempt(this, windowTitle(), [&] {
        store_.remove(chosen());
        // Selects the entry above the deleted one. Deleting row 3, which is shown_[2], selects
        // shown_[1]; deleting row 1 asks for index -1, whose id 0 selects the first entry. The id
        // is taken before list() replaces shown_.
        list(shown_.value(row - 2).id);
    });
}

namespace {

void sortBy(grid::Rowpad& list, const Scheme& scheme) {
    auto& keys = list.isUnitSet() ? list.UnitSortKeys : list.PersonSortKeys;
    // Clears the keys of a longer scheme before: after one with four fields, a scheme with two
    // would otherwise still sort by the third and fourth.
    keys = {};
    for (qsizetype i = 0; i < scheme.parts.size(); ++i)
        keys[size_t(i)] = {scheme.parts[i].field, scheme.parts[i].descending};
}

}  // namespace

int sort(grid::Rowpad& list, int scheme) {
    // read() leaves out schemes with fields that the user may not see, so one of those counts as
    // gone too. The list then loses its sort keys and the answer is 0.
    const QVector<Scheme> known = Schemes(*list.Cn, Schemes::Sorting, list.TypeID).read(list.rights);
    const auto found = std::ranges::find(known, scheme, &Scheme::id);
    sortBy(list, found == known.end() ? Scheme() : *found);
    return found == known.end() ? 0 : scheme;
}

void arrange(grid::Rowpad& list, Schemes::Kind kind, int& current) {
    // An edit that can't be committed keeps the dialog closed, because the load at the end
    // replaces the rows.
    if (!list.CommitEdit()) return;
    dlgSchemes dialog(*list.Cn, kind, {list.SetID, list.TypeID}, list.rights, current, &list);
    if (dialog.exec() != QDialog::Accepted) return;
    const Scheme scheme = dialog.chosen();
    // Reached only after OK. Cancelling leaves the number and the list alone, even if schemes were
    // edited or deleted in the dialog.
    current = scheme.id;
    if (kind == Schemes::Sorting) {
        sortBy(list, scheme);
    } else {
        auto& levels = list.isUnitSet() ? list.UnitGroupField : list.PersonGroupField;
        levels = {};
        for (qsizetype i = 0; i < scheme.parts.size(); ++i) levels[size_t(i)] = scheme.parts[i].field;
    }
    list.ShowData();
    list.RefreshGrid();
}

}  // namespace lists
