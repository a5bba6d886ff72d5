#include "reportkit/Correction.h"

#include <QRegularExpression>
#include <QSet>

#include "common/TransferMark.h"
#include "reportkit/UnitSets.h"
#include "standards/gzbz.h"

namespace reportkit {

namespace {

const common::SetTable mainSet("A001", "A002"), wageSet("A058", "A002");
const QString written = "I5807,I5809,C5804,C5877";

enum PersonField { Name = 1, Birth, Group, Rate };
enum WageField {
    PostGrade = 1,
    Scale,
    PostWage,
    ScaleWage,
    Basic,
    Total,
    FirstAllowance,
    LastAllowance = 10,
    Unit,
    Code,
    Id,
    Mark
};

QString amountText(double amount) {
    return QString::number(amount, 'g', 15);
}

// Computes one person after the other.
class Standards {
  public:
    explicit Standards(ado::Connection& cn) : amounts_(cn) {}

    void compute(Correction::Person& person, const ado::Row& wage, const QString& group,
                 const QString& rate) {
        static const QRegularExpression grade("^[123][0-9]{2}$");
        bool isNumber = true;
        if (!rate.isEmpty()) person.rate = rate.toDouble(&isNumber);
        if (person.postGrade.isEmpty()) return keep(person, "没有岗位等级");
        if (!isNumber) return keep(person, "工资提高千分比“" + rate + "”不是数字");
        // Management, professional staff, workers.
        const QString kind = "2" + person.postGrade.left(1), raise = person.rate > 0 ? rate : QString();
        const bool isInField = group == "15" || group == "16";
        const int post = grade.match(person.postGrade).hasMatch()
                             ? amounts_.GetSyGwgzStandard(kind, person.postGrade, isInField, raise)
                             : 0;
        const int scale = amounts_.GetSyXjgzStandard(kind, person.scale, raise);
        if (post == 0) return keep(person, "标准中没有岗位等级“" + person.postGrade + "”");
        if (scale == 0) return keep(person, "标准中没有薪级“" + person.scale + "”");
        person.wage = {double(post), double(scale), double(post + scale), double(post + scale)};
        for (int field = FirstAllowance; field <= LastAllowance; ++field)
            person.wage.total += wage.number(field);
        person.differs = person.wage != Correction::Wage{wage.number(PostWage), wage.number(ScaleWage),
                                                         wage.number(Basic), wage.number(Total)};
    }

  private:
    static void keep(Correction::Person& person, const QString& reason) { person.kept = reason; }
    standards::gzbz amounts_;
};

}  // namespace

bool Correction::isAllowed(const common::Rights& rights) {
    const QStringList fields = written.split(',');
    return rights.OperPriv.has("FUNC_SALY") && rights.TYPE_PRIV.has(mainSet.category()) &&
           rights.T_Priv2.has(wageSet.set()) && std::ranges::all_of(fields, [&](const QString& field) {
               return rights.changesField("A058", field);
           });
}

Correction::Correction(const Order& order) : order_(order), persons_(read()) {}

std::vector<Correction::Person> Correction::read() const {
    const UnitSets sets(order_);
    const ado::Recordset persons = sets.read(mainSet, "A0101,A0111,A8100,C9539", isCurrent, "ID,B0110,A0100");
    const common::PersonRows wages = sets.records(
        wageSet, "C5806,I5808," + written + ",C5865,C5866,C5868,C5869,B0110,A0100,ID,Status2", isCurrent);
    // Saved orders that aren't settled build on the present wage.
    QSet<QString> inBusiness;
    for (const ado::Row row :
         sets.cn().Execute("select distinct B0110+A0100 from " + common::SetTable("A055", "A002").buffer() +
                           " where isnull(Status2,'')<>''"))
        inBusiness << row.text(0);

    Standards standards(sets.cn());
    std::vector<Person> out;
    out.reserve(size_t(persons.RecordCount()));
    for (const ado::Row row : persons) {
        const QString key = row.text(0);
        Person& person = out.emplace_back();
        person.name = row.text(Name).trimmed();
        person.birth = row.text(Birth).left(10);
        const auto wage = wages.last(key);
        person.stored.resize(Total);
        if (!wage) {
            person.kept = "没有当前工资记录";
            continue;
        }
        person.key = {wage->text(Unit), wage->text(Code)};
        person.record = int(wage->integer(Id));
        person.postGrade = wage->text(PostGrade).trimmed();
        person.scale = wage->text(Scale).trimmed();
        for (int field = PostGrade; field <= Total; ++field)
            person.stored[field - 1] = wage->text(field).trimmed();
        const QString mark = wage->text(Mark).trimmed();
        if (inBusiness.contains(key) || (!mark.isEmpty() && mark != common::transferMark))
            person.kept = "有未办结的工资业务";
        else
            standards.compute(person, *wage, row.text(Group).trimmed(), row.text(Rate).trimmed());
    }
    return out;
}

QStringList Correction::changed() const {
    QStringList out;
    for (const Person& person : persons_)
        if (person.differs) out << person.name;
    return out;
}

QStringList Correction::kept() const {
    QStringList out;
    for (const Person& person : persons_)
        if (!person.kept.isEmpty()) out << person.name + "：" + person.kept;
    return out;
}

QString Correction::log() const {
    QStringList out{order_.UnitName + "校正总记录数：#- " + QString::number(persons_.size()) + "  -#人次"};
    int number = 0;
    for (const Person& person : persons_) {
        const QStringList& old = person.stored;
        out << QString("##   %1          姓名: %2         出生日期: %3")
                   .arg(++number)
                   .arg(person.name, person.birth)
                   .trimmed();
        out << ("原工资项目:   岗位等级: " + old[0] + "   岗位工资: " + old[2] + "       薪级: " + old[1] +
                "   薪级工资: " + old[3] + "   基本工资: " + old[4] + "   工资合计: " + old[5])
                   .trimmed();
        if (!person.kept.isEmpty()) {
            out << "工资不变: " + person.kept;
            continue;
        }
        if (person.rate > 0) out << "提高:" + QString::number(person.rate / 10, 'f', 2);
        const Wage& wage = person.wage;
        out << "修改后工资:   岗位等级: ### 岗位工资: " + amountText(wage.post) +
                   "       薪级: ###  薪级工资: " + amountText(wage.scale) +
                   "   基本工资: " + amountText(wage.basic) + "   工资合计: " + amountText(wage.total);
    }
    return out.join('\n');
}

void Correction::write() {
    ado::Transaction transaction(*order_.viewer.Cn);
    if (read() != persons_) throw std::runtime_error("工资记录刚刚被别人修改，没有校正。请重新校正。");
    std::vector<QVariantList> rows;
    for (const Person& person : persons_)
        if (const Wage& wage = person.wage; person.differs)
            rows.push_back({wage.post, wage.scale, wage.basic, wage.total, person.key.unit, person.key.person,
                            person.record});
    order_.viewer.Cn->WriteRows("update " + wageSet.name() +
                                    " set I5807=?,I5809=?,C5804=?,C5877=? where B0110=? and A0100=? and ID=?",
                                rows);
    transaction.commit();
}

}  // namespace reportkit
