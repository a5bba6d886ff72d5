#include "lists/DAfrmBatModify.h"

#include <QRegularExpressionValidator>

#include "desktop/Messages.h"
#include "queries/CodeBox.h"
#include "start/dlgProgress.h"
#include "ui_DAfrmBatModify.h"

namespace lists {

using common::Field;
using desktop::Icon;
using desktop::MsgBox;

DAfrmBatModify::DAfrmBatModify(BatchModify& rows, QWidget* parent)
    : QDialog(parent),
      rows_(rows),
      fields_(rows.fields()),
      value_(nullptr),
      ui_(std::make_unique<Ui::DAfrmBatModify>()) {
    ui_->setupUi(this);
    ui_->lblCount->setText(start::withProgress("正在查找记录...", parent, [&] {
        const ado::Turn::Part search(0, 1, ado::Turn::Part::OneStatement);
        return QString("当前显示 %1 %2").arg(rows.persons()).arg(rows.table().isOfUnits() ? "个单位" : "人") +
               (rows.condition.isEmpty()
                    ? ""
                    : QString("，%1 条记录").arg(rows.count({.field = {}, .typed = {}, .history = true})));
    }));
    ui_->ChkHis->setEnabled(!rows.table().isMain() && rows.hasHistory);
    for (const Field& field : fields_) ui_->cboField->addItem(field.caption);
    ui_->cboField->setCurrentIndex(-1);
    connect(ui_->cboField, &QComboBox::currentIndexChanged, this, &DAfrmBatModify::showField);
    for (QRadioButton* way : {ui_->constant, ui_->increase, ui_->decrease})
        connect(way, &QRadioButton::toggled, this, &DAfrmBatModify::showHelp);
    connect(ui_->cmdExec, &QPushButton::clicked, this, &DAfrmBatModify::accept);
    connect(ui_->cmdCancel, &QPushButton::clicked, this, &QDialog::reject);
    showField(-1);
}

DAfrmBatModify::~DAfrmBatModify() = default;

void DAfrmBatModify::showField(int index) {
    delete value_;
    const Field field = fields_.value(index);
    value_ = field.isCoded() ? new queries::CodeBox(rows_.codes(), field.codeClass) : new QLineEdit;
    value_->setObjectName("ssCond");
    value_->setEnabled(index >= 0);
    if (field.isDate()) value_->setPlaceholderText(field.type == Field::Month ? "2006-07" : "2006-07-01");
    if (field.isNumber()) {
        static const QRegularExpression number(R"(-?[\d,]*(\.\d*)?)");
        value_->setValidator(new QRegularExpressionValidator(number, value_));
    }
    ui_->value->addWidget(value_);
    value_->show();
    ui_->lblValue->setBuddy(value_);
    setTabOrder(ui_->cboField, value_);
    connect(value_, &QLineEdit::textChanged, this, &DAfrmBatModify::showHelp);
    ui_->constant->setChecked(true);
    ui_->constant->setEnabled(index >= 0);
    for (QRadioButton* way : {ui_->increase, ui_->decrease}) way->setEnabled(index >= 0 && field.isNumber());
    showHelp();
}

QString DAfrmBatModify::typed() const {
    return value_->text().trimmed().isEmpty() ? QString() : queries::valueOf(*value_);
}

BatchModify::Order DAfrmBatModify::order() const {
    return {fields_.value(ui_->cboField->currentIndex()),
            ui_->increase->isChecked()   ? BatchModify::Increase
            : ui_->decrease->isChecked() ? BatchModify::Decrease
                                         : BatchModify::Constant,
            typed(), ui_->ChkCur->isChecked(), ui_->ChkHis->isChecked()};
}

// What will become of the field, as a line to read before it's done.
void DAfrmBatModify::showHelp() {
    const BatchModify::Order order = this->order();
    if (order.field.caption.isEmpty()) return ui_->lblHelp->clear();
    const QString value = !value_->text().isEmpty()            ? value_->text()
                          : order.way == BatchModify::Constant ? "空"
                                                               : "0";
    const QString former = order.way == BatchModify::Constant   ? QString()
                           : order.way == BatchModify::Increase ? order.field.caption + " + "
                                                                : order.field.caption + " - ";
    ui_->lblHelp->setText(order.field.caption + " = " + former + value);
}

// It's for many and can't be taken back, and a forgotten value would clear the field of everybody.
bool DAfrmBatModify::isMeant(const BatchModify::Order& order, int count) {
    const bool isEmptied = order.way == BatchModify::Constant && order.typed.isEmpty();
    const QString text =
        (order.history ? "历史记录将被修改，请确认！\n" : "") +
        (isEmptied ? QString("没有填写修改内容。将清空 %1 条记录的“%2”。")
                         .arg(QString::number(count), order.field.caption)
                   : QString("将修改 %1 条记录：%2。").arg(QString::number(count), ui_->lblHelp->text())) +
        "\n修改后不能撤消，是否继续？";
    return MsgBox(this, {.text = text,
                         .title = windowTitle(),
                         .icon = Icon::Question,
                         .buttons = desktop::Buttons::OkCancel,
                         .loses = true}) == desktop::Answer::Ok;
}

void DAfrmBatModify::accept() {
    if (ui_->cboField->currentIndex() < 0) {
        MsgBox(this, "请选择指标.", windowTitle(), Icon::Warning);
        return;
    }
    int count = 0;
    bool isDone = false;
    desktop::attempt(this, windowTitle(), [&] {
        const BatchModify::Order order = this->order();
        count = start::withProgress("正在查找记录...", this, [&] { return rows_.check(order); });
        if (!isMeant(order, count)) return;
        start::withProgress("正在修改...", this, [&] { rows_.run(order); });
        isDone = true;
    });
    if (!isDone) return value_->setFocus();
    MsgBox(this, QString("操作成功！共修改 %1 条记录。").arg(count), windowTitle());
    QDialog::accept();
}

}  // namespace lists
