/*
 * Lets a user choose for each number of a unit set which person field feeds it. load() reads the
 * links of all sets into links_ and keeps a copy in former_. The table shows one set at a time,
 * and keep() carries its boxes back to links_ before another set is shown or the dialog is
 * accepted. accept() compares links_, former_ and the database, so that changes made by others
 * meanwhile are either kept or asked about.
 */
#include "linkage/dlgLinkage.h"

#include <QHeaderView>
#include <map>

#include "desktop/Messages.h"
#include "start/CellBox.h"
#include "ui_dlgLinkage.h"

namespace linkage {

namespace {

enum Column { Target, Method, Category, SourceSet, SourceField };
// Lies outside the values of Link::Method, whose Count is 0, so it can share the data of the
// method box.
constexpr int none = -1;

// A value that is not offered falls back to the first entry; an empty box stays without a choice.
void choose(QComboBox& box, const QVariant& value) {
    const int found = box.findData(value);
    box.setCurrentIndex(found < 0 && box.count() > 0 ? 0 : found);
}

// What somebody else has set stays, also where this user may not see it.
void chooseStored(QComboBox& box, const QString& value) {
    // The added entry carries the stored value as its data, so link() returns it unchanged if the
    // user leaves the box alone.
    if (box.findData(value) < 0) box.addItem("（没有查看权限）", value);
    choose(box, value);
}

}  // namespace

// The boxes of one number. Each further one offers what the ones before leave.
struct dlgLinkage::Line {
    QString field;
    // The table owns the boxes. Copies of a Line point to the same ones, which is why the handlers
    // can capture it by value.
    QComboBox *method, *category, *set, *source;

    bool isLinked() const { return method->currentData().toInt() != none; }
    Link link() const {
        return {field, Link::Method(method->currentData().toInt()), category->currentData().toString(),
                set->currentData().toString(), source->currentData().toString()};
    }
};

dlgLinkage::dlgLinkage(const common::Viewer& viewer, QWidget* parent)
    : QDialog(parent), viewer_(viewer), cn_(*viewer.Cn), ui_(std::make_unique<Ui::dlgLinkage>()) {
    ui_->setupUi(this);
    ui_->lines->horizontalHeader()->setSectionResizeMode(QHeaderView::Stretch);
    connect(ui_->cmdOK, &QPushButton::clicked, this, &dlgLinkage::accept);
    connect(ui_->cmdCancel, &QPushButton::clicked, this, &QDialog::reject);
    // load() relies on this: the first entry added to the empty box becomes current and so shows
    // its set.
    connect(ui_->sets, &QComboBox::currentIndexChanged, this, &dlgLinkage::showSet);
}

dlgLinkage::~dlgLinkage() = default;

void dlgLinkage::load() {
    sets_ = periodSets(cn_, viewer_.isForUnits() ? viewer_.TypeID : QString());
    sets_.removeIf([this](const PeriodSet& set) { return !viewer_.rights.T_Priv.has(set.table.set()); });
    links_.clear();
    // Keeps links_ parallel to sets_, index by index. It must be complete before the box is
    // filled, as that already calls showSet().
    for (const PeriodSet& set : sets_) links_ << links(cn_, set);
    former_ = links_;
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
    // Has to run while shown_ and lines_ still belong to the former set; later its choices would
    // be lost or land in the new one.
    keep();
    shown_ = index;
    lines_.clear();
    // Removing the rows deletes their boxes, so the lines that point to them are cleared first.
    ui_->lines->setRowCount(0);
    if (index < 0) return;
    const QVector<common::Field> numbers = numbersOf(cn_, sets_[index]);
    ui_->lines->setRowCount(int(numbers.size()));
    for (int row = 0; row < numbers.size(); ++row) {
        ui_->lines->setItem(row, Target, new QTableWidgetItem(numbers[row].caption));
        const auto box = [&](Column column) {
            auto* made = new start::CellBox;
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
        for (const common::Category& each : common::personCategories(cn_, viewer_.rights))
            line.category->addItem(each.name, each.id);
        // From here each box gets its choice before the next is filled, since fillSets() reads the
        // category and fillFields() the method and the set.
        choose(*line.method, isLinked ? int(known->method) : none);
        chooseStored(*line.category, isLinked ? known->category : "");
        fillSets(line);
        if (isLinked) chooseStored(*line.set, known->sourceSet);
        fillFields(line);
        if (isLinked) chooseStored(*line.source, known->sourceField);

        // Connected last, so that the choices above do not start further filling. Later, a new
        // category refills the sets, and the change in that box refills the fields.
        connect(line.category, &QComboBox::currentIndexChanged, this, [this, line] { fillSets(line); });
        connect(line.set, &QComboBox::currentIndexChanged, this, [this, line] { fillFields(line); });
        connect(line.method, &QComboBox::currentIndexChanged, this, [this, line] { fillFields(line); });
    }
}

// Without a choice all that the user may use.
std::vector<common::Category> dlgLinkage::categoriesOf(const Line& line) const {
    // A stored category that the user may not see is not in this list, so choosing it leaves
    // nothing and no sets are offered.
    std::vector<common::Category> out = common::personCategories(cn_, viewer_.rights);
    const QString chosen = line.category->currentData().toString();
    if (!chosen.isEmpty())
        std::erase_if(out, [&](const common::Category& each) { return each.id != chosen; });
    return out;
}

void dlgLinkage::fillSets(const Line& line) {
    const QVariant before = line.set->currentData();
    line.set->clear();
    // Several categories can have the same set; the map offers it once, sorted by its id.
    std::map<QString, QString> sets;
    for (const common::Category& category : categoriesOf(line))
        for (const common::NamedSet& set :
             common::shownSets({&cn_, viewer_.UserName, viewer_.rights, category.id}))
            sets.emplace(set.id, set.name);
    for (const auto& [id, name] : sets) line.set->addItem(name, id);
    choose(*line.set, before);
}

// Sums need numbers.
void dlgLinkage::fillFields(const Line& line) {
    const QString set = line.set->currentData().toString();
    const QVariant before = line.source->currentData();
    line.source->clear();
    const bool isSum = line.method->currentData().toInt() == Link::Sum;
    std::map<QString, QString> fields;
    if (line.isLinked() && common::isId(set) && viewer_.rights.T_Priv.has(set))
        for (const common::Category& category : categoriesOf(line))
            for (const common::Field& field : common::readFields(cn_, {set, category.id}, viewer_.rights))
                if (!isSum || field.isNumber()) fields.emplace(field.name, field.caption);
    for (const auto& [name, caption] : fields) line.source->addItem(caption, name);
    // Going from count to sum keeps the chosen field if it is a number; otherwise the first one
    // offered is taken.
    choose(*line.source, before);
    for (QComboBox* box : {line.category, line.set, line.source}) box->setEnabled(line.isLinked());
}

void dlgLinkage::accept() {
    keep();
    for (const QVector<Link>& each : std::as_const(links_))
        for (const Link& link : each)
            if (link.sourceField.isEmpty())
                return void(desktop::MsgBox(
                    this, "有的单位指标没有选择人员指标。请选择，或者把统计方式改为“不统计”。",
                    windowTitle()));
    // merged() brings this up to date in each round, so a change by others that the user has
    // already agreed to replace is not asked about again.
    QVector<QVector<Link>> seen = former_;  // what of others he knows
    QStringList replaced;
    do {
        const bool isDone = desktop::attempt(this, windowTitle(), [&] {
            replaced.clear();
            ado::Transaction transaction(cn_);
            for (qsizetype i = 0; i < sets_.size(); ++i)
                storeLinks(cn_, sets_[i], merged(i, seen[i], replaced));
            // With conflicts the transaction ends without a commit and nothing is stored. The
            // question comes after its end, so it is not held open while the user thinks. After a
            // Yes the next round reads the database anew.
            if (replaced.isEmpty()) transaction.commit();
        });
        if (!isDone) return;
        if (!replaced.isEmpty() &&
            desktop::MsgBox(this,
                            {.text = "　　下列单位指标的统计方式刚被其他用户修改。是否仍然保存您的选择？",
                             .title = windowTitle(),
                             .icon = desktop::Icon::Question,
                             .buttons = desktop::Buttons::YesNo,
                             .loses = true,
                             .names = replaced,
                             .counter = "项"}) != desktop::Answer::Yes)
            return;
    } while (!replaced.isEmpty());
    QDialog::accept();
}

// What this user has changed, and for the rest what stands there now.
QVector<Link> dlgLinkage::merged(qsizetype set, QVector<Link>& seen, QStringList& replaced) const {
    const auto of = [](const QVector<Link>& links, const QString& field) {
        const auto found = std::ranges::find(links, field, &Link::field);
        return found == links.end() ? std::nullopt : std::optional(*found);
    };
    const QVector<Link> now = links(cn_, sets_[set]);
    QVector<Link> out;
    for (const common::Field& number : numbersOf(cn_, sets_[set])) {
        const auto mine = of(links_[set], number.name), theirs = of(now, number.name);
        const bool isChanged = mine != of(former_[set], number.name);
        // Asks only if three things meet: the user changed the link, the database holds something
        // else, and he has not seen that yet. If he turns a count into a sum and another user has
        // meanwhile stored the same sum, there is no question.
        if (isChanged && mine != theirs && theirs != of(seen, number.name)) replaced << number.caption;
        // An empty result means that the number has no link; storeLinks() then removes the stored
        // one by not writing it again.
        if (const auto& link = isChanged ? mine : theirs) out << *link;
    }
    seen = now;
    return out;
}

}  // namespace linkage
