/*
 * Builds one condition from a field, an operator and a value, and runs it. The constructor fills
 * the field list, and startWith() presets field and value from the grid's current cell.
 * chooseField() and chooseOperator() then keep the value controls in step with the choice: a date
 * field uses the two date boxes, another field the single box value_, which is null while a date
 * field is chosen. accept() composes the SQL from read() and keeps it in query_ once the center
 * has found somebody.
 */
#include "queries/frmJDCX.h"

#include <QLineEdit>

#include "common/Records.h"
#include "desktop/Messages.h"
#include "grid/Rowpad.h"
#include "queries/CodeBox.h"
#include "queries/KeyQuery.h"
#include "queries/QueryCenter.h"
#include "queries/QueryCondition.h"
#include "ui_frmJDCX.h"

namespace queries {

frmJDCX::frmJDCX(const QueryCenter& center, const grid::Rowpad& grid, QWidget* parent)
    : QDialog(parent),
      center_(center),
      codes_(*center.Cn, center.rights.DEP_TREE),
      set_(grid.SetID, center.TypeID),
      ui_(new Ui::frmJDCX) {
    ui_->setupUi(this);
    ui_->chk_BhHistory->setVisible(!set_.isMain());
    ui_->cboOperator->addItems(SimpleQuery::operators());
    for (const QueriedSet& set : queriedSets(center, center.CodeId))
        if (set.id == set_.set()) fields_ = set.fields;
    // The index in the combo box is also the index into fields_, so the unit has to be in front
    // before the box is filled.
    if (!fields_.isEmpty() && fields_[0].name != "B0110")
        fields_.prepend(unitField(set_.set(), center.CodeId));
    for (const common::Field& field : fields_) ui_->cboZBX->addItem(field.caption);

    // Connected after filling, because adding the first item to an empty combo box already changes
    // its index and would run these slots before fields_ and the boxes are ready.
    connect(ui_->cboZBX, &QComboBox::currentIndexChanged, this, &frmJDCX::chooseField);
    connect(ui_->cboOperator, &QComboBox::currentIndexChanged, this, &frmJDCX::chooseOperator);
    connect(ui_->cmdEnter, &QPushButton::clicked, this, &frmJDCX::accept);
    connect(ui_->cmdCancel, &QPushButton::clicked, this, &QDialog::reject);
    if (fields_.isEmpty()) {
        for (QWidget* box :
             std::initializer_list<QWidget*>{ui_->cboZBX, ui_->cboOperator, ui_->values, ui_->cmdEnter})
            box->setEnabled(false);
        // startWith() needs at least one field, since field() indexes fields_ without a check.
        return;
    }
    startWith(grid);
}

frmJDCX::~frmJDCX() = default;

const common::Field& frmJDCX::field() const {
    return fields_[ui_->cboZBX->currentIndex()];
}

// In columns that aren't offered, such as the name beside a sub-set, it asks for the row's unit.
void frmJDCX::startWith(const grid::Rowpad& grid) {
    const auto current = std::ranges::find(fields_, grid.ColFieldName().toUpper(), &common::Field::name);
    ui_->cboZBX->setCurrentIndex(current == fields_.end() ? 0 : int(current - fields_.begin()));
    // Called directly because setCurrentIndex() emits nothing when the index was already right,
    // and value_ would then stay null.
    chooseField();
    const ado::Recordset row = common::Records(*center_.Cn, set_)
                                   .read({grid.CurrentB0110(), grid.CurrentA0100()}, grid.CurrentRecordId());
    // Without a stored row the value is invalid: a date box keeps the server's day from
    // chooseField(), another box becomes empty.
    const QVariant stored = row.RecordCount() > 0 ? row.value(field().name) : QVariant();
    if (field().isDate()) {
        if (stored.isValid()) ui_->DTPDate->setDate(stored.toDate());
    } else if (auto* codes = dynamic_cast<CodeBox*>(value_)) {
        codes->setCode(stored.toString());
    } else {
        value_->setText(common::FieldValues(codes_).text(field(), stored));
    }
    QLineEdit* value = field().isDate() ? ui_->DTPDate : value_;
    value->setFocus();
    value->selectAll();
}

void frmJDCX::chooseField() {
    for (DateBox* date : {ui_->DTPDate, ui_->DTPDate2}) {
        date->setType(field().type);
        date->setDate(ado::serverTime().date());
    }
    // value_ must be null before chooseOperator() runs, or that would keep the box of the former
    // field when the kind of operator is unchanged.
    delete std::exchange(value_, nullptr);
    chooseOperator();
}

// Lists and ranges are typed, also of codes.
void frmJDCX::chooseOperator() {
    const auto oper = SimpleQuery::Oper(ui_->cboOperator->currentIndex());
    const bool isDate = field().isDate(), isRange = SimpleQuery::isRange(oper);
    ui_->DTPDate->setVisible(isDate);
    ui_->lblTo->setVisible(isDate && isRange);
    ui_->DTPDate2->setVisible(isDate && isRange);
    if (isDate) return;
    // Relies on the order of the enum: In and the operators behind it take a typed list instead of
    // a single value.
    const bool isList = oper >= SimpleQuery::In, wasList = value_ && value_->property("isList").toBool();
    // Changing between two operators of the same kind keeps the box and its text; otherwise the
    // text is carried over into the new box.
    if (value_ && isList == wasList) return;
    const QString before = value_ ? value_->text() : QString();
    delete value_;
    value_ = valueBox(codes_, field(), isList);
    value_->setObjectName("txtValue");
    value_->setProperty("isList", isList);
    value_->setText(before);
    ui_->values->layout()->addWidget(value_);
    // A box made later stands at the end of the tab order, so it is moved behind the operator.
    setTabOrder(ui_->cboOperator, value_);
}

SimpleQuery frmJDCX::read() const {
    SimpleQuery out;
    out.typeId = center_.TypeID, out.SetID = set_.set(), out.field = field();
    out.oper = SimpleQuery::Oper(ui_->cboOperator->currentIndex());
    out.history = ui_->chk_BhHistory->isChecked();
    // Text that is no complete date is passed on as typed, which leaves it to ComposeJdcxQuery()
    // to accept or refuse it.
    const auto day = [&](const DateBox* box) {
        return box->date().isValid() ? box->date().toString(Qt::ISODate) : box->text();
    };
    out.value = !field().isDate()                ? valueOf(*value_)
                : SimpleQuery::isRange(out.oper) ? day(ui_->DTPDate) + "," + day(ui_->DTPDate2)
                                                 : day(ui_->DTPDate);
    return out;
}

QString frmJDCX::text() const {
    const QString value = !field().isDate() ? value_->text()
                          : SimpleQuery::isRange(SimpleQuery::Oper(ui_->cboOperator->currentIndex()))
                              ? ui_->DTPDate->text() + "," + ui_->DTPDate2->text()
                              : ui_->DTPDate->text();
    return QStringList{field().caption, ui_->cboOperator->currentText(), value}.join(' ');
}

void frmJDCX::accept() {
    const ComposedQuery composed = ComposeJdcxQuery(codes_, read());
    if (!composed.refusal.isEmpty()) {
        desktop::MsgBox(this, composed.refusal, windowTitle(), desktop::Icon::Critical);
        if (!field().isDate())
            value_->setFocus();
        else
            (ui_->DTPDate->date().isValid() ? ui_->DTPDate2 : ui_->DTPDate)->setFocus();
        return;
    }
    desktop::attempt(this, {}, [&] {
        // When nobody is found the dialog stays open with its input, and query_ is left unchanged.
        if (!center_.finds({composed.query, text()}, this)) return;
        query_ = composed.query;
        QDialog::accept();
    });
}

}  // namespace queries
