#include "exchange/ReceivedRecords.h"

#include <QRegularExpression>
#include <algorithm>

#include "ado/Turn.h"
#include "business/BusinessSettings.h"
#include "common/Categories.h"
#include "common/MediaStore.h"
#include "common/Placement.h"
#include "common/Tables.h"
#include "common/WageAmounts.h"
#include "files/Log.h"
#include "persons/StartNumber.h"

namespace exchange {

using common::Field;
using common::SetTable;
using common::WorkTable;

namespace {

constexpr const char *arrivedKeys = "ArrivedKeys", *ownMedia = "OwnMedia";
constexpr int longestCaption = 100;
constexpr const char *current = "1000000000", *former = "0000000000";

QString captions(const QVector<Field>& fields) {
    QStringList out;
    for (const Field& field : fields) out << "“" + field.caption + "”";
    return out.join("、");
}

// Totals of a wage that weren't sent follow the amounts that were, in the rows that take them.
class Totals {
  public:
    Totals(ado::Connection& cn, const SetTable& table, const QStringList& sent)
        : cn_(cn), table_(table.name()), rows_(cn, "Totals") {
        QMap<QString, QString> written;
        for (const QString& column : sent) written[column] = column;
        values_ = common::WageAmounts(cn, table).assignments(written).mid(1);
    }
    void list(const QString& rows) const {
        if (values_.isEmpty()) return;
        cn_.Execute("create table " + rows_ +
                    "(B0110 varchar(20),A0100 varchar(30),ID int,primary key(B0110,A0100,ID))");
        cn_.Execute("insert into " + rows_ + " " + rows);
    }
    void write() const {
        if (!values_.isEmpty())
            cn_.Execute("update " + table_ + " set " + values_ + " where exists(select * from " + rows_ +
                        " r where r.B0110=" + table_ + ".B0110 and r.A0100=" + table_ +
                        ".A0100 and r.ID=" + table_ + ".ID)");
    }

  private:
    ado::Connection& cn_;
    const QString table_;
    const WorkTable rows_;
    QString values_;
};

}  // namespace

QStringList ReceivedRecords::Set::columns() const {
    QStringList out;
    for (const Field& field : fields) out << field.name;
    return out;
}

ReceivedRecords::ReceivedRecords(ado::Connection& cn, const common::Rights& rights, RecordPackage& package)
    : cn_(cn), rights_(rights), package_(package), tests_(cn, package.cn(), package.mainSet()) {
    readSets();
    requireMediaRights();
}

QString ReceivedRecords::same(const QString& one, const QString& other) const {
    return one + ".B0110=" + other + ".B0110" +
           (isForUnits() ? QString() : " and " + one + ".A0100=" + other + ".A0100");
}

QString ReceivedRecords::key(const QString& table) const {
    const QString in = table.isEmpty() ? table : table + ".";
    return isForUnits() ? in + "B0110" : in + "B0110+" + in + "A0100";
}

// --- what may come in ---

void ReceivedRecords::readSets() {
    const QString category = package_.category();
    const auto categories = isForUnits() ? common::unitCategories(cn_) : common::personCategories(cn_);
    if (std::ranges::find(categories, category, &common::Category::id) == categories.end())
        refuse("本单位没有数据包中的类别 " + category + "，没有接收。");
    if (!rights_.TYPE_PRIV.has(category))
        refuse("您没有类别“" + common::categoryName(cn_, category) + "”的权限，没有接收。");

    QStringList closedSets;
    QVector<Field> closedFields;
    const SetFields sent = package_.fields();
    for (const auto& [id, fields] : sent.asKeyValueRange()) {
        const QString name =
            cn_.value("select description from sr_builtcollect where setid=? and typeid=?", {id, category})
                .toString()
                .trimmed();
        Set set{{id, category}, name, {}, {}, {}, {}};
        if (name.isEmpty() || id.left(1) != package_.mainSet().set().left(1)) {
            unknown_ << "指标集 " + id;
            continue;
        }
        if (!common::hasTable(package_.cn(), set.table.name()))
            refuse("数据包中缺少“" + name + "”的记录，没有接收。");
        QStringList missing = fields;
        for (const Field& field : common::readFields(cn_, set.table, common::Rights::everything())) {
            const bool isSent = fields.contains(field.name);
            missing.removeAll(field.name);
            if (field.isDate() && set.date.isEmpty() && set.begin.isEmpty())
                (isSent ? set.date : set.begin) = isSent ? field.name : field.caption;
            // Units are named where they are set up.
            if (isForUnits() && field.name == "B0105") continue;
            const bool mayChange = rights_.changesField(id, field.name);
            if (isSent && !mayChange) closedFields << field;
            if (isSent)
                set.fields << field;
            else if (mayChange)
                set.others << field;
        }
        for (const Field& total : common::WageAmounts(cn_, set.table).totals(set.columns()))
            set.others.removeIf([&](const Field& field) { return field.name == total.name; });
        for (const QString& field : missing) unknown_ << name + "的指标 " + field;
        if (set.fields.isEmpty()) continue;
        if (!rights_.T_Priv2.has(id) || !(rights_.T_Priv3.has(id) || (isForUnits() && set.table.isMain())))
            closedSets << "“" + name + "”";
        set.table.isMain() ? sets_.prepend(set) : sets_.append(set);
    }
    if (!closedSets.isEmpty())
        refuse("您没有下列指标集的修改权限，没有接收：" + closedSets.join("、") + "。");
    if (!closedFields.isEmpty())
        refuse("您没有下列指标的修改权限，没有接收：" + captions(closedFields) + "。");
}

void ReceivedRecords::requireMediaRights() {
    const QString table = package_.mainSet().media(),
                  edit = isForUnits() ? "FUNC_UNITCARD_EDIT" : "FUNC_WORK_EDIT";
    if (!common::hasTable(package_.cn(), table)) return;
    for (const auto& [right, filled, what] :
         {std::tuple("_PHOTO", "ole1 is not null", "照片"),
          {"_MEDIA", "ole2 is not null or ole3 is not null or ole4 is not null or ole5 is not null",
           "多媒体信息"}})
        if (!rights_.OperPriv.has(edit + right) &&
            package_.cn().value("select top 1 B0110 from " + table + " where " + filled).isValid())
            refuse(QString("您没有修改") + what + "的权限，没有接收。请对方不附带多媒体信息重新发送。");
}

std::vector<common::NamedSet> ReceivedRecords::sets() const {
    std::vector<common::NamedSet> out;
    for (const Set& set : sets_)
        if (rights_.T_Priv.has(set.table.set())) out.push_back({set.table.set(), set.name});
    return out;
}

void ReceivedRecords::require() {
    try {
        listKeys(arrivedKeys, package_.cn(), package_.mainSet().name());
    } catch (const ado::Error& error) {
        if (error.number() != tsql::DuplicateKey) throw;
        refuse("数据包中有重复的人员或机构，没有接收。");
    }
    tests_.requirePlainKeys(package_.cn(), arrivedKeys);
    isForUnits() ? takeUnits() : takePersons();
}

// A table of keys in the package, whose own tables needn't have an index.
void ReceivedRecords::listKeys(const char* name, ado::Connection& from, const QString& table) {
    common::dropWorkTable(package_.cn(), name);
    const QString columns = isForUnits() ? "B0110 varchar(20)" : "B0110 varchar(20),A0100 varchar(30)";
    package_.cn().Execute(QString("create table ") + name + "(" + columns + ",primary key(" +
                          QString(columns).remove(QRegularExpression(R"( varchar\(\d+\))")) + "))");
    common::copyRows(from, table, package_.cn(), name);
}

void ReceivedRecords::takeUnits() {
    const QString main = package_.mainSet().name(), seen = rights_.clause(package_.mainSet());
    const WorkTable units(cn_, "In");
    cn_.Execute("create table " + units + "(B0110 varchar(20),primary key(B0110))");
    common::copyRows(package_.cn(), main, cn_, units);
    if (!cn_.value("select B0110 from " + units).isValid()) refuse("数据包中没有机构。");
    const QString name =
        "select isnull((select description from sr_department where code=u.B0110),u.B0110) from " + units +
        " u where B0110 not in (select B0110 from " + main;
    refuseThose(cn_, "本单位没有下列机构，没有接收", name + ") order by B0110");
    if (!seen.isEmpty())
        refuseThose(cn_, "您没有下列机构的权限", name + " where " + seen + ") order by B0110");
}

void ReceivedRecords::takePersons() {
    persons_.emplace(cn_, package_.category(), rights_, package_.cn(), package_.mainSet().name());
    persons_->requireNames();
    if (persons_->follow()) followPersons();
    persons_->requireNumbers();
    persons_->requireOwn();
    persons_->requireSeen("IsNew=0");
    persons_->requireHere();
    persons_->requireCategory();
    const QStringList written = business::SelectSet(cn_, package_.category());
    if (std::ranges::any_of(
            sets_, [&](const Set& set) { return !set.table.isMain() && written.contains(set.table.set()); }))
        persons_->requireSettled();
    if (sets_.isEmpty() || !sets_[0].table.isMain())
        persons_->refuse("本单位没有下列人员，而数据包中没有他们的基本情况，没有接收", "IsNew=1");
}

// Their records name the unit where they are now.
void ReceivedRecords::followPersons() {
    ado::Connection& package = package_.cn();
    const char* places = "Places";
    common::dropWorkTable(package, places);
    package.Execute(QString("create table ") + places +
                    "(A0100 varchar(30),B0110 varchar(20),primary key(A0100,B0110))");
    common::copyRows(cn_, persons_->table(), package, places);
    QStringList tables{arrivedKeys, package_.mainSet().name(), package_.mainSet().media()};
    for (const Set& set : std::as_const(sets_))
        if (!set.table.isMain()) tables << set.table.name();
    for (const QString& table : std::as_const(tables))
        if (common::hasTable(package, table))
            package.Execute("update t set B0110=p.B0110 from " + table + " t inner join " + places +
                            " p on p.A0100=t.A0100 where t.B0110<>p.B0110");
}

// --- rows on their way ---

// The rows of a set, with the own one that each is equal to (OwnID).
WorkTable ReceivedRecords::stage(const Set& set) {
    WorkTable rows(cn_, "Rows");
    const QString table = set.table.name();
    cn_.Execute("select B0110," + QString(isForUnits() ? "" : "A0100,") + "ID,Status,Status2," +
                set.columns().join(',') + ",ID OwnID into " + rows + " from " + table + " where 1=0");
    const PackageBuilder builder{&cn_, &package_.cn(), package_.category(), {}};
    try {
        builder.unpack(table, rows, arrivedKeys);
    } catch (const ado::Error& error) {
        if (error.number() != tsql::CannotConvert) throw;
        tests_.refuseMisfit(set.table, set.fields);
    }
    tests_.requirePlainKeys(rows);
    // A main row belongs to no business.
    if (!set.table.isMain()) cn_.Execute("delete from " + rows + " where not " + isSettled());
    cn_.Execute("update " + rows + " set OwnID=null where OwnID is not null");
    cn_.Execute("update " + rows +
                    " set Status=case when left(Status,1)='1' then ? else ? end where "
                    "isnull(Status,'') not in (?,?)",
                {current, former, current, former});
    tests_.requireLengths(set.table, set.fields, rows);
    return rows;
}

QString ReceivedRecords::withOwn(const Set& set, const QString& rows) const {
    return " from " + rows + " s inner join " + set.table.name() + " t on " + same("t", "s") + " and " +
           isSettled("t");
}

// Rows can have another number here. Such a one is known, and its own row isn't there for others to change.
void ReceivedRecords::match(const Set& set, const QString& rows) {
    if (!set.begin.isEmpty()) return;
    const QString sameId = " and t.ID=s.ID", says = " and " + common::agree("s", "t", set.columns()),
                  free = " and s.OwnID is null and " + key("t") +
                         "+'.'+cast(t.ID as varchar(12)) not in (select " + key() +
                         "+'.'+cast(abs(OwnID) as varchar(12)) from " + rows + " where OwnID is not null)";
    cn_.Execute("update s set OwnID=t.ID" + withOwn(set, rows) + sameId + says);
    cn_.Execute("update s set OwnID=-t.ID" + withOwn(set, rows) + says + free);
    cn_.Execute("update s set OwnID=t.ID" + withOwn(set, rows) + sameId + free +
                (set.date.isEmpty() ? QString() : " and " + common::agree("s", "t", {set.date})));
}

// Those that an own row says already. The equal rows are written before, or one that changes would count.
void ReceivedRecords::leaveOutKnown(const Set& set, const QString& rows) {
    const QString fresh = withOwn(set, rows) + " and s.OwnID is null";
    cn_.Execute("delete s" + fresh + " and " + common::agree("s", "t", set.columns()));
    if (set.begin.isEmpty()) return;
    for (const ado::Row row :
         cn_.Execute("select top 1 s.B0110," + QString(isForUnits() ? "''" : "s.A0100") + fresh))
        refuse("数据包中没有“" + set.name + "”的“" + set.begin + "”，分不清“" +
               tests_.nameOf(row.text(0), row.text(1)) +
               "”的哪一条记录应当更新。请对方选上这个指标重新发送。");
}

// Writes the equal rows.
void ReceivedRecords::update(const Set& set, const QString& rows, ReceiveMode mode) {
    QStringList values, lost{"1=0"};
    for (const Field& field : set.fields) values << field.name + "=s." + field.name;
    if (mode == ReceiveMode::Overwrite && !set.table.isMain())
        for (const Field& field : set.others) {
            values << field.name + "=null";
            lost << "t." + field.name + " is not null";
        }
    const QString changed = " from " + set.table.name() + " t inner join " + rows + " s on " +
                            same("t", "s") + " and t.ID=s.OwnID where " +
                            common::differ("s", "t", set.columns()) + " or " + lost.join(" or ");
    taken_.changed += cn_.value("select count(*)" + changed).toInt();
    const Totals totals(cn_, set.table, set.columns());
    totals.list("select t.B0110,t.A0100,t.ID" + changed);
    cn_.Execute("update t set " + values.join(',') + changed);
    totals.write();
}

QStringList ReceivedRecords::units() {
    QStringList out;
    for (const ado::Row row :
         package_.cn().Execute("select distinct B0110 from " + package_.mainSet().name()))
        out << row.text(0);
    return out;
}

QDateTime ReceivedRecords::overtaken() {
    QDateTime out;
    if (!package_.made().isValid()) return out;
    const ado::Recordset later =
        cn_.Execute("select B0110,Made from sr_ReceivedRecord where typeid=? and Made>?",
                    {package_.category(), package_.made()});
    if (later.RecordCount() == 0) return out;
    require();  // its persons may have moved, and their units got other codes
    const QStringList sent = units();
    for (const ado::Row row : later)
        if (sent.contains(row.text(0))) out = std::max(out, row.date(1));
    return out;
}

void ReceivedRecords::noteTime() {
    // A clock that is ahead would make all later packages old.
    const QDateTime made = std::min(package_.made(), ado::serverTime());
    if (!made.isValid()) return;
    std::vector<QVariantList> times;
    for (const QString& unit : units()) times.push_back({package_.category(), unit, made});
    ado::Transaction transaction(cn_);
    cn_.WriteRows("delete from sr_ReceivedRecord where typeid=? and B0110=? and Made<=?", times);
    cn_.WriteRows("insert into sr_ReceivedRecord(typeid,B0110,Made) values(?,?,?)", times);
    transaction.commit();
}

int ReceivedRecords::losers() {
    require();
    int out = 0;
    for (const Set& set : sets_) {
        if (set.table.isMain() || set.others.isEmpty()) continue;
        QStringList lost;
        for (const Field& field : set.others) lost << "t." + field.name + " is not null";
        const WorkTable rows = stage(set);
        match(set, rows);
        out += cn_.value("select count(*) from " + set.table.name() + " t inner join " + rows + " s on " +
                         same("t", "s") + " and t.ID=s.OwnID where " + lost.join(" or "))
                   .toInt();
    }
    return out;
}

// --- into the own sets ---

// Who is here keeps his place in the list; the others come behind it, in their order.
void ReceivedRecords::takeMain(const Set& set) {
    const QString own = set.table.name();
    const WorkTable rows = stage(set);
    if (!isForUnits()) tests_.keepPlaces(rows);
    cn_.Execute("update s set OwnID=t.ID from " + rows + " s inner join " + own + " t on " + same("t", "s"));
    update(set, rows, ReceiveMode::Update);
    if (isForUnits()) return;
    cn_.Execute("delete from " + rows + " where OwnID is not null");
    int id = cn_.value("select max(ID) from " + own).toInt();
    std::vector<QVariantList> places;
    for (const ado::Row row : cn_.Execute("select B0110,A0100 from " + rows + " order by ID,B0110,A0100"))
        places.push_back({id += 100, row.text(0), row.text(1)});
    const WorkTable fresh(cn_, "Fresh");
    cn_.Execute("create table " + fresh +
                "(ID int,B0110 varchar(20),A0100 varchar(30),primary key(B0110,A0100))");
    cn_.WriteRows("insert into " + fresh + " values(?,?,?)", places);
    cn_.Execute("update s set ID=f.ID,Status=?,Status2='' from " + rows + " s inner join " + fresh +
                    " f on " + same("f", "s"),
                {current});
    common::copyRows(cn_, rows, own);
    taken_.newcomers = int(places.size());
}

void ReceivedRecords::takeSet(const Set& set, ReceiveMode mode) {
    const WorkTable rows = stage(set);
    ado::asPart(0.1, 0.4, [&] { match(set, rows); });
    ado::asPart(0.4, 0.7, [&] {
        update(set, rows, mode);
        leaveOutKnown(set, rows);
    });
    const ado::Turn::Part rest(0.7, 1, ado::Turn::Part::OneStatement);
    taken_.added += common::addInPlace(cn_, set.table.name(), rows, set.date);
    const Totals totals(cn_, set.table, set.columns());
    totals.list("select B0110,A0100,ID from " + rows);
    totals.write();
}

// Photos are too many to lie in memory or in a work table. Who has none here gets them at once.
void ReceivedRecords::takeMedia() {
    const QString table = package_.mainSet().media(), keys = isForUnits() ? "B0110" : "B0110,A0100";
    ado::Connection& package = package_.cn();
    if (!common::hasTable(package, table)) return;
    if (package
            .Execute("select B0110 from " + table + " m where not exists(select * from " + arrivedKeys +
                     " p where " + same("p", "m") + ")")
            .RecordCount() > 0)
        refuse("数据包中有不属于任何人员的照片，没有接收。");
    QStringList long_;
    for (int slot = 1; slot <= 5; ++slot) long_ << QString("len(caption%1)>%2").arg(slot).arg(longestCaption);
    if (package.value("select top 1 B0110 from " + table + " where " + long_.join(" or ")).isValid())
        refuse("数据包中有照片的名称太长，没有接收。");
    listKeys(ownMedia, cn_, table);
    const QString isHere = QString("exists(select * from ") + ownMedia + " h where " + same("h", table) + ")";
    const int all = package.value("select count(*) from " + table + " where not " + isHere).toInt();
    int done = 0;
    common::copyRows(package, table, cn_, table, "not " + isHere, {},
                     [&](int rows) { ado::Turn::Part::advance(double(done += rows) / all); });
    taken_.added += all;

    for (const ado::Row each : package.Execute("select " + keys + " from " + table + " where " + isHere)) {
        const common::PersonKey key{each.text(0), isForUnits() ? QString() : each.text(1)};
        const ado::Recordset files =
            package.Execute(QString("select ") + common::MediaStore::columns + " from " + table +
                                " where B0110=?" + (isForUnits() ? "" : " and A0100=?"),
                            isForUnits() ? QVariantList{key.unit} : QVariantList{key.unit, key.person});
        if (common::MediaStore(cn_, package_.category(), key).take(files.row(), common::MediaStore::Replaced))
            ++taken_.changed;
    }
}

// They belong to no category, so nobody else waits for ours meanwhile.
void ReceivedRecords::keepNumbersFree() {
    if (isForUnits()) return;
    require();
    if (const qint64 greatest =
            cn_.value("select max(right(A0100,10)) from " + persons_->table() + " where IsNew=1")
                .toLongLong())
        persons::keepNumbersFree(cn_, greatest);
}

ReceivedRecords::Taken ReceivedRecords::take(ReceiveMode mode) {
    taken_ = {};
    const int steps = int(sets_.size()) + 1;
    keepNumbersFree();
    ado::Transaction transaction(cn_, package_.category(),
                                 package_.isLarge() ? ado::Connection::Large : ado::Connection::Everything);
    require();
    for (int done = 0; done < sets_.size(); ++done) {
        const auto part = ado::Turn::Part::step(done, steps);
        sets_[done].table.isMain() ? takeMain(sets_[done]) : takeSet(sets_[done], mode);
    }
    const auto media = ado::Turn::Part::step(steps - 1, steps);
    takeMedia();
    if (persons_) persons_->requireSeen("IsNew=1");
    persons_.reset();
    transaction.commit();
    files::tolerate("time of received records", [this] { noteTime(); });
    return taken_;
}

}  // namespace exchange
