#include "staff/frmSend.h"

#include <QDir>
#include <QMouseEvent>
#include <QScopeGuard>
#include <tuple>

#include "desktop/Messages.h"
#include "queries/QueryCenter.h"
#include "staff/Form_FTPSEND.h"
#include "staff/Session.h"
#include "staff/frmsendprecept.h"
#include "start/Background.h"
#include "start/RemoteTransfer.h"
#include "start/dlgProgress.h"
#include "transfer/frmTransfer.h"
#include "ui_frmSend.h"

namespace staff {

using desktop::Answer;
using desktop::Buttons;
using desktop::Icon;
using desktop::MsgBox;
using exchange::SendScheme;

namespace {

// Of a set: the department goes along. It has no box of its own, so it does only while the set was ticked as
// a whole and nobody has looked into it.
constexpr int idRole = Qt::UserRole, withDepartment = Qt::UserRole + 1;
constexpr auto department = "E0122";

bool isOn(const QTreeWidgetItem* item) {
    return item->checkState(0) == Qt::Checked;
}

QList<QTreeWidgetItem*> childrenOf(const QTreeWidgetItem* item) {
    QList<QTreeWidgetItem*> out;
    for (int i = 0; i < item->childCount(); ++i) out << item->child(i);
    return out;
}

}  // namespace

frmSend::frmSend(Session& session, exchange::SetFields& last, QWidget* parent)
    : QDialog(parent),
      session_(session),
      last_(last),
      sender_(session.viewer()),
      schemes_(session.StandardCn, session.CurrentTypeId, session.CurrentUser),
      ui_(std::make_unique<Ui::frmSend>()) {
    ui_->setupUi(this);
    ui_->OptPerSelect->setHidden(session.isForUnits());
    addActions();
    connectAll();
}

frmSend::~frmSend() = default;

void frmSend::guarded(const std::function<void()>& step) {
    desktop::attempt(this, windowTitle(), step);
}

void frmSend::addActions() {
    const auto add = [this](QWidget* to, const char* name, const char* caption,
                            const std::function<void()>& step) {
        auto* action = new QAction(caption, to);
        action->setObjectName(name);
        connect(action, &QAction::triggered, this, step);
        to->addAction(action);
    };
    const auto open = [this](bool isOpen) {
        for (QTreeWidgetItem* set : childrenOf(ui_->tvwSet->topLevelItem(0))) set->setExpanded(isOpen);
    };
    add(ui_->tvwSet, "mnuDisplayAll", "展开所有指标集", [open] { open(true); });
    add(ui_->tvwSet, "mnuCloseSetid", "合上所有指标集", [open] { open(false); });
    add(ui_->lsv_precept, "mnudelprecept", "删除方案", [this] { deleteScheme(); });
}

void frmSend::connectAll() {
    connect(ui_->tvwSet, &QTreeWidget::itemChanged, this, [this](QTreeWidgetItem* item) {
        if (!isSetting_) changed(item);
    });
    // A click on a field's name ticks it too; one on the box has done so already, and the tree tells of no
    // press there.
    ui_->tvwSet->viewport()->installEventFilter(this);
    connect(ui_->tvwSet, &QTreeWidget::itemClicked, this, [this](QTreeWidgetItem* item) {
        const bool isField = item->childCount() == 0 && item->parent() && item->parent()->parent();
        if (isField && item->checkState(0) == pressed_)
            item->setCheckState(0, isOn(item) ? Qt::Unchecked : Qt::Checked);
    });
    connect(ui_->tvwSet, &QTreeWidget::itemExpanded, this, [this](QTreeWidgetItem* item) {
        const bool before = std::exchange(isSetting_, true);
        item->setData(0, withDepartment, false);
        isSetting_ = before;
    });
    connect(ui_->optAllRec, &QRadioButton::clicked, this, [this] { guarded([&] { setPersons({}); }); });
    connect(ui_->optQueryRec, &QRadioButton::clicked, this, [this] { guarded([&] { askQuery(); }); });
    connect(ui_->OptPerSelect, &QRadioButton::clicked, this, [this] { guarded([&] { pickPersons(); }); });
    connect(ui_->lsv_precept, &QTreeWidget::currentItemChanged, this, [this] {
        if (!isSetting_) guarded([&] { chooseScheme(); });
    });
    // Sends what the scheme says, also when something else was ticked since it was chosen.
    connect(ui_->lsv_precept, &QTreeWidget::itemDoubleClicked, this, [this] {
        guarded([&] {
            if (!currentScheme().isEmpty() && LoadSendScheme(currentScheme())) send();
        });
    });
    connect(ui_->smd_save, &QPushButton::clicked, this, [this] { guarded([&] { saveScheme(); }); });
    connect(ui_->smd_exit, &QPushButton::clicked, this, &frmSend::deleteScheme);
    connect(ui_->cmdSend, &QPushButton::clicked, this, &frmSend::send);
    connect(ui_->cmdBack, &QPushButton::clicked, this, &QDialog::reject);
}

bool frmSend::eventFilter(QObject* watched, QEvent* event) {
    if (watched == ui_->tvwSet->viewport() && event->type() == QEvent::MouseButtonPress)
        if (const QTreeWidgetItem* item =
                ui_->tvwSet->itemAt(static_cast<QMouseEvent*>(event)->position().toPoint()))
            pressed_ = item->checkState(0);
    return QDialog::eventFilter(watched, event);
}

void frmSend::load() {
    listFields();
    listSchemes();
    tickFields(last_.keys(), last_);
    setPersons({});
}

// --- sets and fields ---

void frmSend::listFields() {
    isSetting_ = true;
    ui_->tvwSet->clear();
    auto* root = new QTreeWidgetItem(ui_->tvwSet, {"指标集"});
    root->setCheckState(0, Qt::Unchecked);
    for (const exchange::RecordSender::Set& each : sender_.sets()) {
        auto* set = new QTreeWidgetItem(root, {each.name});
        set->setData(0, idRole, each.id);
        set->setCheckState(0, Qt::Unchecked);
        for (const common::Field& field : each.fields) {
            if (field.name == department) continue;
            auto* item = new QTreeWidgetItem(set, {field.caption});
            item->setData(0, idRole, field.name);
            item->setCheckState(0, Qt::Unchecked);
        }
    }
    root->setExpanded(true);
    isSetting_ = false;
}

// Fields can be chosen in a ticked set only, so no tick is without effect.
void frmSend::tickSet(QTreeWidgetItem* set, bool isOn) {
    set->setCheckState(0, isOn ? Qt::Checked : Qt::Unchecked);
    set->setData(0, withDepartment, isOn && !set->isExpanded());
    for (QTreeWidgetItem* field : childrenOf(set)) {
        field->setCheckState(0, set->checkState(0));
        field->setDisabled(!isOn);
    }
}

void frmSend::tickAll(bool isOn) {
    QTreeWidgetItem* root = ui_->tvwSet->topLevelItem(0);
    root->setCheckState(0, isOn ? Qt::Checked : Qt::Unchecked);
    for (QTreeWidgetItem* set : childrenOf(root)) tickSet(set, isOn);
}

void frmSend::changed(QTreeWidgetItem* item) {
    isSetting_ = true;
    QTreeWidgetItem *root = ui_->tvwSet->topLevelItem(0), *set = item->parent();
    const QString main = session_.mainSet().set();
    if (item == root)
        tickAll(isOn(item));
    else if (set == root)
        tickSet(item, isOn(item));
    else
        set->setData(0, withDepartment, false);
    if (set && set != root && set->data(0, idRole) == main && isOn(set))
        set->child(0)->setCheckState(0, Qt::Checked);  // nobody comes without a name
    if (isOn(root))
        for (QTreeWidgetItem* each : childrenOf(root))
            if (each->data(0, idRole) == main) each->setCheckState(0, Qt::Checked);
    isSetting_ = false;
}

// A set without fields goes whole.
void frmSend::tickFields(const QStringList& sets, const exchange::SetFields& fields) {
    isSetting_ = true;
    tickAll(false);
    for (QTreeWidgetItem* set : childrenOf(ui_->tvwSet->topLevelItem(0))) {
        const QString id = set->data(0, idRole).toString();
        if (!sets.contains(id)) continue;
        tickSet(set, true);
        const QStringList chosen = fields.value(id);
        if (chosen.isEmpty()) continue;
        set->setData(0, withDepartment, chosen.contains(department) && !set->isExpanded());
        for (QTreeWidgetItem* field : childrenOf(set))
            if (!chosen.contains(field->data(0, idRole).toString())) field->setCheckState(0, Qt::Unchecked);
    }
    isSetting_ = false;
}

// Nothing, after a message, when nothing is chosen.
std::optional<SendScheme> frmSend::CollectSelection() {
    const QList<QTreeWidgetItem*> sets = childrenOf(ui_->tvwSet->topLevelItem(0));
    if (sets.isEmpty()) {
        MsgBox(this, "此类别信息不存在可发送数据!", windowTitle());
        return std::nullopt;
    }
    SendScheme out;
    out.choice = {{}, persons_, ui_->optCurrRec->isChecked(), ui_->Check1->isChecked()};
    for (const QTreeWidgetItem* set : sets) {
        if (!isOn(set)) continue;
        const QString id = set->data(0, idRole).toString();
        QStringList fields;
        for (const QTreeWidgetItem* field : childrenOf(set))
            if (isOn(field)) fields << field->data(0, idRole).toString();
        if (set->data(0, withDepartment).toBool()) fields << department;
        if (fields.isEmpty()) continue;
        out.sets << id;
        out.choice.fields[id] = fields;
    }
    if (!out.sets.isEmpty()) return out;
    MsgBox(this, "请选择欲发送子集及指标项!", windowTitle());
    return std::nullopt;
}

// --- persons ---

void frmSend::setPersons(const QString& query) {
    const auto shown = qScopeGuard([this] { showScope(); });  // the former ones, when the officer stops
    std::tie(persons_, gone_, count_) = start::withProgress("正在查找...", this, [&] {
        const auto picked = exchange::pickedNow(session_.StandardCn, session_.mainSet(), query);
        const QString persons = picked ? picked->query : query;
        return std::tuple(persons, picked ? picked->gone : 0, sender_.count(persons));
    });
}

void frmSend::showScope() {
    QRadioButton* scope = persons_.isEmpty()                 ? ui_->optAllRec
                          : exchange::isHandPicked(persons_) ? ui_->OptPerSelect
                                                             : ui_->optQueryRec;
    scope->setChecked(true);
    const QString unit = session_.isForUnits() ? "个机构" : "人";
    QString text = QString("将发送 %1 %2的信息").arg(count_).arg(unit);
    if (gone_ > 0) text += QString("；方案中另有 %1 人已经不在这个人员类别").arg(gone_);
    const bool hasSets = ui_->tvwSet->topLevelItem(0)->childCount() > 0;
    ui_->lblCount->setText(hasSets ? text + "。" : "此类别信息不存在可发送数据!");
    ui_->cmdSend->setEnabled(count_ > 0 && hasSets);
}

// Who gives up the dialog sends to those who were chosen before.
void frmSend::askQuery() {
    queries::QueryCenter center;
    center.setViewer(session_.viewer());
    center.CodeId = session_.category().unitClass;
    if (center.ShowCompoundQuery(this)) return setPersons(center.Condition());
    showScope();
}

void frmSend::pickPersons() {
    transfer::frmTransfer window(session_.viewer(), {.UseType = transfer::Use::Selection}, this);
    window.load();
    window.exec();
    if (!window.selection.isEmpty())
        return setPersons(exchange::handPicked(session_.mainSet(), window.selection));
    showScope();
}

// --- schemes ---

void frmSend::listSchemes(const QString& chosen) {
    isSetting_ = true;
    ui_->lsv_precept->clear();
    QTreeWidgetItem* current = nullptr;
    for (const SendScheme& scheme : schemes_.list()) {
        auto* item = new QTreeWidgetItem(ui_->lsv_precept, {scheme.name, scheme.description});
        item->setData(0, idRole, scheme.name);
        item->setToolTip(1, scheme.description);
        if (scheme.name == chosen) current = item;
    }
    auto* fresh = new QTreeWidgetItem(ui_->lsv_precept, {"新建方案"});
    ui_->lsv_precept->setCurrentItem(current ? current : fresh);
    ui_->lsv_precept->resizeColumnToContents(0);
    ui_->smd_exit->setEnabled(current);
    ui_->lsv_precept->actions()[0]->setEnabled(current);
    isSetting_ = false;
}

QString frmSend::currentScheme() const {
    const QTreeWidgetItem* item = ui_->lsv_precept->currentItem();
    return item ? item->data(0, idRole).toString() : QString();
}

void frmSend::chooseScheme() {
    const QString name = currentScheme();
    ui_->smd_exit->setEnabled(!name.isEmpty());
    ui_->lsv_precept->actions()[0]->setEnabled(!name.isEmpty());
    if (!name.isEmpty()) return void(LoadSendScheme(name));
    tickFields({}, {});
    setPersons({});
}

bool frmSend::LoadSendScheme(const QString& name) {
    const std::optional<SendScheme> scheme = schemes_.find(name);
    if (!scheme) {
        MsgBox(this, " 没有所选的发送方案！", "信息提示");
        return false;
    }
    tickFields(scheme->sets, scheme->choice.fields);
    (scheme->choice.currentOnly ? ui_->optCurrRec : ui_->optHisRec)->setChecked(true);
    ui_->Check1->setChecked(scheme->choice.withMedia);
    setPersons(scheme->choice.persons);
    return true;
}

void frmSend::saveScheme() {
    std::optional<SendScheme> chosen = CollectSelection();
    if (!chosen) return;
    const SendScheme before = schemes_.find(currentScheme()).value_or(SendScheme());
    chosen->name = before.name;
    chosen->description = before.description;
    chosen->isPublic = before.isPublic;
    frmsendprecept dialog(*chosen, this);
    if (dialog.exec() != Accepted) return;
    const SendScheme& scheme = dialog.scheme();
    if (schemes_.find(scheme.name) && MsgBox(this, {.text = "已存在此方案是否复盖？",
                                                    .title = "提示",
                                                    .buttons = Buttons::YesNo,
                                                    .loses = true}) != Answer::Yes)
        return void(MsgBox(this, "已有此方案，请重新保存", "提示"));
    schemes_.save(scheme);
    listSchemes(scheme.name);
}

void frmSend::deleteScheme() {
    const QString name = currentScheme();
    if (name.isEmpty() || MsgBox(this, {.text = "您确认删除这个发送方案吗？",
                                        .title = windowTitle(),
                                        .icon = Icon::Question,
                                        .buttons = Buttons::OkCancel,
                                        .loses = true,
                                        .names = {name},
                                        .counter = "个"}) != Answer::Ok)
        return;
    guarded([&] {
        schemes_.remove(name);
        listSchemes();
        chooseScheme();
        ui_->tvwSet->setFocus();
    });
}

// --- on their way ---

void frmSend::send() {
    guarded([&] {
        const std::optional<SendScheme> chosen = CollectSelection();
        if (!chosen) return;
        std::shared_ptr<exchange::RecordPackage> package =
            start::withProgress("正在打包数据，请稍候…", this, [&] { return sender_.pack(chosen->choice); });
        const auto sent = qScopeGuard([&] { start::discard(std::move(package)); });
        const QString name = package->sender() + " " + session_.category().name + " " +
                             ado::serverTime().toString("yyyyMMdd") + ".rsb",
                      place = ui_->Option_ftp->isChecked() ? SendByFtp(*package, name)
                                                           : SendCommon(*package, name);
        if (place.isEmpty()) return;
        last_ = chosen->choice.fields;
        MsgBox(this,
               QString("数据发送成功\n\n共 %1 %2：\n%3")
                   .arg(package->count())
                   .arg(package->isForUnits() ? "个机构" : "人", place),
               windowTitle());
        accept();
    });
}

QString frmSend::SendCommon(exchange::RecordPackage& package, const QString& name) {
    const QString path = start::RemoteTransfer{.Subject = package.isForUnits() ? "机构信息" : "人事信息",
                                               .FileFilter = exchange::recordFiles}
                             .ShowSend(name, this);
    if (path.isEmpty()) return {};
    start::withProgress("正在写数据包...", this, [&] { package.store(path); });
    return QDir::toNativeSeparators(path);
}

QString frmSend::SendByFtp(exchange::RecordPackage& package, const QString& name) {
    Form_FTPSEND dialog(this);
    if (dialog.exec() != Accepted) return {};
    const QTemporaryDir folder;
    const QString file = folder.filePath("package");
    start::withProgress("正在写数据包...", this, [&] { package.store(file); });
    start::dlgProgress progress("正在发送数据，请稍候…", this);
    exchange::uploadByFtp(dialog.place(), file, name, [&](qint64 done, qint64 all) {
        progress.advance(int(done >> 10), int(std::max(done, all) >> 10) + 1);
    });
    return dialog.place().server + " " + name;
}

}  // namespace staff
