#include "linkage/dlgLinkage.h"

#include <QHeaderView>

#include "desktop/Messages.h"
#include "ui_dlgLinkage.h"

namespace linkage {

namespace {

enum Column { Target, Method, Category, SourceSet, SourceField };
constexpr int none = -1;

void choose(QComboBox& box, const QVariant& value) {
    const int found = box.findData(value);
    box.setCurrentIndex(found < 0 && box.count() > 0 ? 0 : found);
}

}  // namespace

// The boxes of one number. Each further one offers what the ones before leave.
struct dlgLinkage::Line {
    QString field;
    QComboBox *method, *category, *set, *source;

    bool isLinked() const { return method->currentData().toInt() != none; }
    Link link() const {
        return {field, Link::Method(method->currentData().toInt()), category->currentData().toString(),
                set->currentData().toString(), source->currentData().toString()};
    }
};

dlgLinkage::dlgLinkage(ado::Connection& cn, const QString& category, QWidget* parent)
    : QDialog(parent), cn_(cn), category_(category), ui_(std::make_unique<Ui::dlgLinkage>()) {
    ui_->setupUi(this);
    ui_->lines->horizontalHeader()->setSectionResizeMode(QHeaderView::Stretch);
    connect(ui_->cmdOK, &QPushButton::clicked, this, &dlgLinkage::accept);
    connect(ui_->cmdCancel, &QPushButton::clicked, this, &QDialog::reject);
    connect(ui_->sets, &QComboBox::currentIndexChanged, this, &dlgLinkage::showSet);
}

dlgLinkage::~dlgLinkage() = default;

void dlgLinkage::load() {
    sets_ = periodSets(cn_, category_);
    links_.clear();
    for (const PeriodSet& set : sets_) links_ << links(cn_, set);
    ui_->sets->clear();
    for (const PeriodSet& set : sets_)
        ui_->sets->addItem(set.description + (set.isYearly ? "（按年）" : "（按月）"));
    ui_->hint->setVisible(sets_.isEmpty());
    ui_->cmdOK->setEnabled(!sets_.isEmpty());
}

void dlgLinkage::keep() {
    if (shown_ < 0) return;
    links_[shown_].clear();
    for (const Line& line : lines_)
        if (line.isLinked()) links_[shown_] << line.link();
}

void dlgLinkage::showSet(int index) {
    keep();
    shown_ = index;
    lines_.clear();
    ui_->lines->setRowCount(0);
    if (index < 0) return;
    const QVector<common::Field> numbers = numbersOf(cn_, sets_[index]);
    ui_->lines->setRowCount(int(numbers.size()));
    for (int row = 0; row < numbers.size(); ++row) {
        ui_->lines->setItem(row, Target, new QTableWidgetItem(numbers[row].caption));
        const auto box = [&](Column column) {
            auto* made = new QComboBox;
            ui_->lines->setCellWidget(row, column, made);
            return made;
        };
        const Line line{numbers[row].name, box(Method), box(Category), box(SourceSet), box(SourceField)};
        lines_.push_back(line);
        const auto known = std::ranges::find(links_[index], line.field, &Link::field);
        const bool isLinked = known != links_[index].end();

        line.method->addItem("不统计", none);
        line.method->addItem("人数", Link::Count);
        line.method->addItem("合计", Link::Sum);
        line.category->addItem("全部人员", "");
        for (const ado::Row each : cn_.Execute(
                 "select typeid,description from sr_unittype where left(typeid,1)='A' order by typeid"))
            line.category->addItem(each.text(1), each.text(0).trimmed());
        choose(*line.method, isLinked ? int(known->method) : none);
        choose(*line.category, isLinked ? known->category : "");
        fillSets(line);
        if (isLinked) choose(*line.set, known->sourceSet);
        fillFields(line);
        if (isLinked) choose(*line.source, known->sourceField);

        connect(line.category, &QComboBox::currentIndexChanged, this, [this, line] { fillSets(line); });
        connect(line.set, &QComboBox::currentIndexChanged, this, [this, line] { fillFields(line); });
        connect(line.method, &QComboBox::currentIndexChanged, this, [this, line] { fillFields(line); });
    }
}

void dlgLinkage::fillSets(const Line& line) {
    const QString category = line.category->currentData().toString();
    const QVariant before = line.set->currentData();
    line.set->clear();
    for (const ado::Row row : cn_.Execute("select distinct setid,description from sr_builtcollect where "
                                          "left(setid,1)='A' and left(typeid,1)='A' and (typeid=? or ?='') "
                                          "order by setid",
                                          {category, category}))
        line.set->addItem(row.text(1), row.text(0).trimmed());
    choose(*line.set, before);
}

// Sums need numbers.
void dlgLinkage::fillFields(const Line& line) {
    const QString category = line.category->currentData().toString(),
                  set = line.set->currentData().toString();
    const QVariant before = line.source->currentData();
    line.source->clear();
    QString numbers;
    if (line.method->currentData().toInt() == Link::Sum)
        numbers = " and FieldType in ('INT','FLOAT','NUMERIC') and isnull(CodeID,'')=''";
    if (line.isLinked())
        for (const ado::Row row :
             cn_.Execute("select distinct FieldName,Description from SR_ViewBItem where SetId=? and "
                         "left(TypeId,1)='A' and (TypeId=? or ?='')" +
                             numbers + " order by FieldName",
                         {set, category, category}))
            line.source->addItem(row.text(1), row.text(0).trimmed());
    choose(*line.source, before);
    for (QComboBox* box : {line.category, line.set, line.source}) box->setEnabled(line.isLinked());
}

void dlgLinkage::accept() {
    keep();
    for (const QVector<Link>& each : std::as_const(links_))
        for (const Link& link : each)
            if (link.sourceField.isEmpty())
                return void(desktop::MsgBox(this, "有指标没有选择来源。", windowTitle()));
    const bool done = desktop::attempt(this, windowTitle(), [this] {
        ado::Transaction transaction(cn_);
        for (qsizetype i = 0; i < sets_.size(); ++i) storeLinks(cn_, sets_[i], links_[i]);
        transaction.commit();
    });
    if (done) QDialog::accept();
}

}  // namespace linkage
