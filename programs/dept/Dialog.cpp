/*
 * Runs the form in which a node is made or changed. create() or modify() has to be called before
 * the dialog is shown, for they set node_, parent_ and the boxes; a node_ without a code means
 * that a new one is made. On saving, the typed values are compared with node_ and with what is
 * stored now, so that changes by others are kept or asked about. The dialog closes as accepted
 * only after change() has reported success.
 */
#include "dept/Dialog.h"

#include <algorithm>

#include "dept/Change.h"
#include "desktop/Messages.h"
#include "ui_Dialog.h"

namespace dept {

Dialog::Dialog(Organisation organisation, QWidget* parent)
    : QDialog(parent), organisation_(std::move(organisation)), ui_(std::make_unique<Ui::Dialog>()) {
    ui_->setupUi(this);
    connect(ui_->cmdOK, &QPushButton::clicked, this, &Dialog::save);
    connect(ui_->cmdCancel, &QPushButton::clicked, this, &QDialog::reject);
}

Dialog::~Dialog() = default;

void Dialog::prepare(const QString& action, Kind kind) {
    const QString name = kind == Kind::Unit ? "单位" : kind == Kind::Department ? "部门" : "岗位";
    setWindowTitle(action + name);
    ui_->lblUnitCode->setText(name + "编码(&D)");
    ui_->lblUnitName->setText(name + "名称(&N)");
    ui_->lblAliases->setText(name + "别名(&L)");
    for (const auto& [type, description] : organisation_.types(kind))
        ui_->cboType->addItem(description, type);
    // findData() gives -1 for a type that isn't in the list; max() then picks the first entry
    // instead of leaving the box blank.
    ui_->cboType->setCurrentIndex(std::max(0, ui_->cboType->findData(node_.type)));
}

void Dialog::create(Kind kind, const Node& under) {
    node_.kind = kind;
    // The type of the node above is the proposal. It must be set before prepare(), which selects
    // node_.type in the box.
    node_.type = under.type;
    parent_ = under.code;
    prepare("新建", kind);
    // The parent's code is shown in front of the box and only the rest is typed. Below 0101 the
    // box takes 20 - 4 = 16 characters, so the whole code never exceeds 20. At the top there is no
    // prefix and the box takes all 20.
    const QString prefix = parent_ == rootCode ? QString() : parent_;
    ui_->lblPrefix->setText(prefix);
    ui_->lblPrefix->setVisible(!prefix.isEmpty());
    ui_->txtUnitCode->setMaxLength(20 - int(prefix.size()));
    ui_->txtUnitCode->setText(organisation_.GetMaxChildCode(parent_));
    // Seen only while the box is empty, as when no code could be proposed.
    ui_->txtUnitCode->setPlaceholderText("编码已经用完，请先修改码长");
    ui_->txtUnitName->setFocus();
}

void Dialog::modify(const Node& node) {
    // The state before the change, which mayReplace() and changed() compare with.
    node_ = node;
    parent_ = node.parent;
    prepare("修改", node.kind);
    ui_->lblPrefix->hide();
    ui_->txtUnitCode->setText(node.code);
    ui_->txtUnitName->setText(node.name);
    ui_->txtShortName->setText(node.shortName);
    ui_->txtAddCode->setText(node.addCode);
    // value() gives an empty text where the node has fewer than five aliases.
    for (int i = 0; i < 5; ++i)
        findChild<QLineEdit*>(QString("txtAlias%1").arg(i + 1))->setText(node.aliases.value(i));
    // Read back from the boxes, not copied from the node: this list is trimmed and has five
    // entries, as the one that save() will read, so the two differ only when the user has changed
    // something.
    aliases_ = aliases();
    // Papers may print the short name, and nobody thinks of one that says the same.
    if (node.shortName == node.name)
        connect(ui_->txtUnitName, &QLineEdit::textChanged, this, [this](const QString& name) {
            // setText() clears the modified flag, so the short name goes on following the name
            // until the user types in its own box.
            if (!ui_->txtShortName->isModified()) ui_->txtShortName->setText(name);
        });
    ui_->txtUnitName->setFocus();
}

QStringList Dialog::aliases() const {
    QStringList out;
    for (int i = 1; i <= 5; ++i) out << findChild<QLineEdit*>(QString("txtAlias%1").arg(i))->text().trimmed();
    return out;
}

// The second 办公室 of a unit is mostly one too many.
bool Dialog::mayHaveNamesakes(const Node& node) {
    // A name that was left alone is not asked about again, even if it has a namesake.
    if (node.name.isEmpty() || node.name == node_.name) return true;
    QStringList same;
    // The node itself is passed over by its code. A new node has none yet, so all children of the
    // parent count.
    for (const Node& other : organisation_.structure().children(parent_))
        if (other.code != node_.code && other.name == node.name) same << other.code + " " + other.name;
    return same.isEmpty() ||
           desktop::MsgBox(this, {.text = "同一个上级机构下面已经有这个名称。是否仍然使用？",
                                  .title = windowTitle(),
                                  .icon = desktop::Icon::Question,
                                  .buttons = desktop::Buttons::YesNo,
                                  .loses = true,
                                  .names = same,
                                  .counter = "个机构"}) == desktop::Answer::Yes;
}

// What he typed may stand where somebody else has typed since.
bool Dialog::mayReplace(const Node& typed) {
    const std::pair<QLabel*, QString Node::*> boxes[] = {{ui_->lblUnitName, &Node::name},
                                                         {ui_->lblShortName, &Node::shortName},
                                                         {ui_->lblAddCode, &Node::addCode},
                                                         {ui_->lblType, &Node::type}};
    // Cuts the shortcut off: 单位名称(&N) becomes 单位名称：.
    const auto caption = [](const QLabel* label) { return label->text().section("(&", 0, 0) + "："; };
    // Skipped for a new node, as nobody else can have changed it.
    while (!node_.code.isEmpty()) {  // there may be another one after each answer
        const Structure structure = organisation_.structure();
        if (!structure.has(node_.code)) break;  // saving tells it
        const Node now = structure.node(node_.code);
        Node known = node_;
        QStringList others, aliases;
        for (const auto& [label, text] : boxes) {
            // Three values are compared. Opened as A, typed as B and stored as C by now, a box is
            // a conflict. It is none if the user left A, if the store still has A, or if both came
            // to B.
            if (typed.*text == node_.*text || typed.*text == now.*text || now.*text == node_.*text) continue;
            known.*text = now.*text;
            const bool isType = text == &Node::type;
            others << caption(label) +
                          (isType ? ui_->cboType->itemText(ui_->cboType->findData(now.type)) : now.*text);
        }
        // Brought to the form of aliases_, trimmed and of the same length, or equal lists would
        // seem different.
        for (int i = 0; i < aliases_.size(); ++i) aliases << now.aliases.value(i).trimmed();
        if (typed.aliases != aliases_ && typed.aliases != aliases && aliases != aliases_)
            others << caption(ui_->lblAliases) + aliases.join(' ').simplified();
        if (others.isEmpty()) break;
        if (desktop::MsgBox(this, {.text = "　　下列内容刚被其他用户修改。是否仍然保存您填写的内容？",
                                   .title = windowTitle(),
                                   .icon = desktop::Icon::Question,
                                   .buttons = desktop::Buttons::YesNo,
                                   .loses = true,
                                   .names = others,
                                   .counter = "项"}) != desktop::Answer::Yes)
            return false;
        // What he has agreed to replace becomes the known state, so the next round asks only about
        // still newer changes. The typed B still differs from the known C, so changed() will write
        // it. Only boxes in conflict are updated: an untouched one would otherwise look typed and
        // overwrite the newer value.
        node_ = known;
        // For the same reason the aliases move on only if the user has changed them.
        if (typed.aliases != aliases_) aliases_ = aliases;
    }
    return true;
}

// What the user left as it was may have been changed by others since.
Node Dialog::changed(Node now, const Node& typed) const {
    // Starts from the node as it is stored now and puts in just the fields that the user altered.
    // If he changed the name and somebody else the short name, both changes survive.
    for (QString Node::*text : {&Node::code, &Node::name, &Node::shortName, &Node::addCode, &Node::type})
        if (typed.*text != node_.*text) now.*text = typed.*text;
    if (typed.aliases != aliases_) now.aliases = typed.aliases;
    return now;
}

void Dialog::reject() {
    const QList<QLineEdit*> boxes = findChildren<QLineEdit*>();
    // The flag is set by typing and not by setText(), so a proposed code or the values of the
    // opened node don't lead to a question.
    if (std::ranges::none_of(boxes, &QLineEdit::isModified) || desktop::mayGiveUp(this, "录入的内容"))
        QDialog::reject();
}

void Dialog::save() {
    Node node = node_;
    node.code = ui_->lblPrefix->text() + ui_->txtUnitCode->text().trimmed();
    node.name = ui_->txtUnitName->text().trimmed();
    node.shortName = ui_->txtShortName->text().trimmed();
    node.addCode = ui_->txtAddCode->text().trimmed();
    node.type = ui_->cboType->currentData().toString();
    node.aliases = aliases();
    // Stays false unless both checks run to their end and agree; a failure inside attempt()
    // therefore stops the saving too.
    bool mayGoOn = false;
    desktop::attempt(this, windowTitle(), [&] { mayGoOn = mayReplace(node) && mayHaveNamesakes(node); });
    if (!mayGoOn) return ui_->txtUnitName->setFocus();
    const bool isStored = change(this, organisation_, [&](Organisation& office) {
        if (node_.code.isEmpty())
            office.create(parent_, node);
        else
            office.modify(node_.code, changed(office.structure().node(node_.code), node));
    });
    if (!isStored) return (node.name.isEmpty() ? ui_->txtUnitName : ui_->txtUnitCode)->setFocus();
    // Set after storing and nowhere else, so bCreateOk() stays false for a dialog that was given
    // up.
    code_ = node.code;
    accept();
}

}  // namespace dept
