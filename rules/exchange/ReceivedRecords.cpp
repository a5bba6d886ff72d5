/*
 * Merges the sets and media of a package into this office's own tables. The constructor settles
 * which sets and fields can come in and refuses those closed to the user. require() then resolves
 * the units or persons, and workOut() compares sets and media with the own ones for one mode.
 * take() does this first, opens the transaction, compares again if own tables have changed
 * meanwhile, and only then writes. The steps share persons_ or units_ and the key tables laid down
 * in the package's database, so the order matters; the other questions reuse the same comparison.
 */
#include "exchange/ReceivedRecords.h"

#include <QRegularExpression>
#include <QScopeGuard>
#include <algorithm>

#include "ado/Turn.h"
#include "business/BusinessSettings.h"
#include "common/Categories.h"
#include "common/MediaStore.h"
#include "common/Tables.h"
#include "common/WageAmounts.h"
#include "files/Log.h"
#include "persons/StartNumber.h"

namespace exchange {

using common::Field;
using common::PersonKey;
using common::SetTable;
using common::WorkTable;

namespace {

// Tables of keys in the package.
constexpr const char *arrivedKeys = "ArrivedKeys", *ownMedia = "OwnMedia", *knownMedia = "KnownMedia";
// Compared with len(), which leaves out trailing blanks: a caption of 100 characters passes, one
// of 101 makes compareMedia() refuse the package.
constexpr int longestCaption = 100;

QString captions(const QVector<Field>& fields) {
    QStringList out;
    for (const Field& field : fields) out << "“" + field.caption + "”";
    return out.join("、");
}

}  // namespace

// Connection, rights and package are held by reference and must outlive the object. Both steps may
// refuse, so an object that exists has passed the tests of rights on sets, fields and media.
ReceivedRecords::ReceivedRecords(ado::Connection& cn, const common::Rights& rights, RecordPackage& package)
    : cn_(cn), rights_(rights), package_(package), tests_(cn, package.cn(), package.mainSet()) {
    readSets();
    requireMediaRights();
}

// Whom the package names.
const QString& ReceivedRecords::arrived() const {
    // Needs a former require(): that fills units_ for units and persons_ for persons, and the
    // latter is read here without a test.
    return units_ ? units_->name() : persons_->table().name();
}

// --- what may come in ---

void ReceivedRecords::readSets() {
    const QString category = package_.category();
    const auto categories = isForUnits() ? common::unitCategories(cn_) : common::personCategories(cn_);
    if (std::ranges::find(categories, category, &common::Category::id) == categories.end())
        refuse("本单位没有数据包中的类别 " + category + "，没有接收。");
    if (!rights_.TYPE_PRIV.has(category))
        refuse("您没有类别“" + common::categoryName(cn_, category) + "”的权限，没有接收。");

    // Gathered over all sets, so that one refusal names everything that is closed and not just the
    // first.
    QStringList closedSets;
    QVector<Field> closedFields;
    const SetFields sent = package_.fields();
    for (const auto& [id, fields] : sent.asKeyValueRange()) {
        const QString name =
            cn_.value("select description from sr_builtcollect where setid=? and typeid=?", {id, category})
                .toString()
                .trimmed();
        SentSet set{{id, category}, name, {}, {}, {}, {}};
        // A set that has no name here, or whose first letter differs from that of the main set, is
        // only reported through unknown_; the rest of the package can still be taken.
        if (name.isEmpty() || id.left(1) != package_.mainSet().set().left(1)) {
            unknown_ << "指标集 " + id;
            continue;
        }
        if (!common::hasTable(package_.cn(), set.table.name()))
            refuse("数据包中缺少“" + name + "”的记录，没有接收。");
        // Begins with all fields sent and loses each one that the own dictionary has. What remains
        // goes to unknown_.
        QStringList missing = fields;
        // Read with the rights to everything, because a field closed to this user must lead to a
        // refusal below and not pass for one that this office doesn't have.
        for (const Field& field : common::readFields(cn_, set.table, common::Rights::everything())) {
            const bool isSent = fields.contains(field.name);
            missing.removeAll(field.name);
            // The first date field decides: if it was sent, date holds its name, otherwise begin
            // holds its caption. Once one of them is filled, later date fields are passed over.
            if (field.isDate() && set.date.isEmpty() && set.begin.isEmpty())
                (isSent ? set.date : set.begin) = isSent ? field.name : field.caption;
            // Units are named where they are set up.
            if (isForUnits() && field.name == "B0105") continue;
            // A sent field without this right stops the whole package. One that wasn't sent merely
            // stays out of others.
            const bool mayChange = rights_.changesField(id, field.name);
            if (isSent && !mayChange) closedFields << field;
            if (isSent)
                set.fields << field;
            else if (mayChange)
                set.others << field;
        }
        // Totals worked out from the set's columns aren't left among the fields that weren't sent.
        for (const Field& total : common::WageAmounts(cn_, set.table).totals(set.columns()))
            set.others.removeIf([&](const Field& field) { return field.name == total.name; });
        for (const QString& field : missing) unknown_ << name + "的指标 " + field;
        // Must stand before the test of rights: a set that brings no known field changes nothing,
        // so missing rights to it are no reason to refuse.
        if (set.fields.isEmpty()) continue;
        // The main set of units does without T_Priv3, since takeUnits() lets in only units that
        // already have a row there.
        if (!rights_.T_Priv2.has(id) || !(rights_.T_Priv3.has(id) || (isForUnits() && set.table.isMain())))
            closedSets << "“" + name + "”";
        // takePersons() looks for the main set at sets_[0] only, and take() writes in this order,
        // so newcomers get their main rows before the others.
        set.table.isMain() ? sets_.prepend(set) : sets_.append(set);
    }
    if (!closedSets.isEmpty())
        refuse("您没有下列指标集的修改权限，没有接收：" + closedSets.join("、") + "。");
    if (!closedFields.isEmpty())
        refuse("您没有下列指标的修改权限，没有接收：" + captions(closedFields) + "。");
    // A package with nothing but media goes on with empty sets_.
    if (sets_.isEmpty() && !common::hasTable(package_.cn(), package_.mainSet().media()))
        refuse(QString("数据包中没有可以接收的指标，没有接收。") +
               (isForUnits() ? "机构和岗位的名称请在“机构/岗位设置”中接收。" : ""));
}

// A right is asked for only where some row holds that kind of media. For persons with nothing but
// ole1 filled, FUNC_WORK_EDIT_PHOTO is enough; FUNC_WORK_EDIT_MEDIA is needed as soon as one of
// ole2 to ole5 isn't null.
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
    for (const SentSet& set : sets_)
        if (rights_.T_Priv.has(set.table.set())) out.push_back({set.table.set(), set.name});
    return out;
}

// Can be called repeatedly: the key table is dropped and made anew, and units_ or persons_ is
// replaced. ArrivedKeys has to be there first, because followPersons() changes it as well.
void ReceivedRecords::require() {
    const ado::Turn::Part all(0, 1);
    try {
        ado::asPart(0, 0.3, [&] { listKeys(arrivedKeys, package_.cn(), package_.mainSet().name()); });
    } catch (const ado::Error& error) {
        // Only a double key is the package's own fault: the primary key of ArrivedKeys finds it.
        // Other errors go on to the caller.
        if (error.number() != tsql::DuplicateKey) throw;
        refuse("数据包中有重复的人员或机构，没有接收。");
    }
    tests_.requirePlainKeys(package_.cn(), arrivedKeys);
    isForUnits() ? takeUnits() : takePersons();
}

// A table of keys in the package, whose own tables needn't have an index.
void ReceivedRecords::listKeys(const char* name, ado::Connection& from, const QString& table) {
    // The new table always lies in the package, even when its rows come from the own database, so
    // that both can be joined there. The key is the column list without its types: "B0110
    // varchar(20),A0100 varchar(30)" becomes "B0110,A0100".
    common::dropWorkTable(package_.cn(), name);
    const QString columns = isForUnits() ? "B0110 varchar(20)" : "B0110 varchar(20),A0100 varchar(30)";
    package_.cn().Execute(QString("create table ") + name + "(" + columns + ",primary key(" +
                          QString(columns).remove(QRegularExpression(R"( varchar\(\d+\))")) + "))");
    common::copyRows(from, table, package_.cn(), name);
}

void ReceivedRecords::takeUnits() {
    const QString main = package_.mainSet().name(), seen = rights_.clause(package_.mainSet());
    // Lies in the own database, unlike ArrivedKeys, because it is compared with sr_department and
    // the own main set.
    const WorkTable& units = units_.emplace(cn_, "In");
    cn_.Execute("create table " + units + "(B0110 varchar(20),primary key(B0110))");
    common::copyRows(package_.cn(), main, cn_, units);
    if (!cn_.value("select B0110 from " + units).isValid()) refuse("数据包中没有机构。");
    // The inner select is left open on purpose. The first test closes it as it is and finds units
    // missing here; the second adds the user's clause and finds those he may not see. A unit
    // without a description is shown by its code.
    const QString name =
        "select isnull((select description from sr_department where code=u.B0110),u.B0110) from " + units +
        " u where B0110 not in (select B0110 from " + main;
    refuseThose(cn_, "本单位没有下列编码的机构，数据包没有接收。请先在“机构/岗位设置”中接收对方的机构编码",
                name + ") order by B0110", "个");
    // An empty clause means that no unit is hidden from the user, and a bare "where" would be no
    // valid statement.
    if (!seen.isEmpty())
        refuseThose(cn_, "您没有下列机构的权限", name + " where " + seen + ") order by B0110", "个");
}

void ReceivedRecords::takePersons() {
    ado::asPart(0.3, 0.6, [&] {
        persons_.emplace(cn_, package_.category(), rights_, package_.cn(), package_.mainSet().name());
    });
    persons_->requireNames();
    // From here on the package's tables and persons_ must agree on the units, since media and rows
    // are matched by B0110 and A0100.
    if (persons_->follow(package_.cn())) followPersons();
    persons_->requireNumbers();
    ado::asPart(0.7, 0.8, [&] { persons_->requireOwn(); });
    // Only who is here already can be tested now. Newcomers have no rows yet, so take() tests them
    // after the writing, before it commits.
    persons_->requireSeen("IsNew=0");
    ado::asPart(0.8, 0.9, [&] { persons_->requireHere(); });
    persons_->requireCategory();
    // requireSettled() is asked for only if the package brings one of the sets that SelectSet()
    // names, the main set aside.
    const QStringList written = business::SelectSet(cn_, package_.category());
    if (std::ranges::any_of(sets_, [&](const SentSet& set) {
            return !set.table.isMain() && written.contains(set.table.set());
        }))
        persons_->requireSettled();
    // Without the main set the other rows of a newcomer would have no person to belong to. For
    // persons who are here it may be missing.
    if (sets_.isEmpty() || !sets_[0].table.isMain())
        persons_->refuse("本单位没有下列人员，而数据包中没有他们的基本情况，没有接收", "IsNew=1");
}

// Their records name the unit where they are now.
void ReceivedRecords::followPersons() {
    // ArrivedKeys has to move along, or compareMedia() would find media that belong to nobody. The
    // main set is named here since it may be absent from sets_, and the loop leaves it out so that
    // it isn't carried twice.
    QStringList tables{arrivedKeys, package_.mainSet().name(), package_.mainSet().media()};
    for (const SentSet& set : std::as_const(sets_))
        if (!set.table.isMain()) tables << set.table.name();
    persons_->carryInto(package_.cn(), tables);
}

// Read from the package's main set: after require() these are the units where moved persons are
// now.
QStringList ReceivedRecords::units() {
    QStringList out;
    for (const ado::Row row :
         package_.cn().Execute("select distinct B0110 from " + package_.mainSet().name()))
        out << row.text(0);
    return out;
}

// Without a valid time nothing can be told. The persons are resolved only if some time of this
// category is as late as the package's or later.
QDateTime ReceivedRecords::overtaken(ReceiveMode mode) {
    QDateTime out;
    if (!package_.made().isValid()) return out;
    const ado::Recordset later =
        cn_.Execute("select B0110,Made from sr_ReceivedRecord where typeid=? and Made>=?",
                    {package_.category(), package_.made()});
    if (later.RecordCount() == 0) return out;
    require();  // its persons may have moved, and their units got other codes
    const QStringList sent = units();
    for (const ado::Row row : later)
        if (sent.contains(row.text(0))) out = std::max(out, row.date(1));
    // Receiving a package notes its own time, so the same one finds itself here. Made at 10:00 and
    // taken in, it gives 10:00 again, which counts only if it would change something. If one of
    // its units has 11:00, that is returned without any comparison.
    return out == package_.made() && saysNothingNew(mode) ? QDateTime() : out;
}

// The first look covers all codes of sr_department and is enough if none is called otherwise. Only
// then are the arrivals resolved and the answer narrowed to their units or to those of newcomers.
QStringList ReceivedRecords::otherUnits() {
    if (unitsCalledOtherwise(cn_, package_.cn(), "select code from sr_department").isEmpty()) return {};
    require();
    return units_ ? unitsCalledOtherwise(cn_, package_.cn(), "select B0110 from " + *units_)
                  : persons_->newUnits(package_.cn());
}

QStringList ReceivedRecords::samePersons() {
    if (isForUnits()) return {};
    require();
    return persons_->others(rights_);
}

// If the package says 12:00 while the server has 11:50, 11:50 is noted, and a package made at
// 11:55 isn't taken for overtaken.
void ReceivedRecords::noteTime() {
    // A clock that is ahead would make all later packages old.
    const QDateTime made = std::min(package_.made(), ado::serverTime());
    if (!made.isValid()) return;
    std::vector<QVariantList> times;
    for (const QString& unit : units()) times.push_back({package_.category(), unit, made});
    ado::Transaction transaction(cn_, package_.category());
    // Equal times are deleted too, so that receiving the same package again doesn't leave two rows
    // for a unit.
    cn_.WriteRows("delete from sr_ReceivedRecord where typeid=? and B0110=? and Made<=?", times);
    cn_.WriteRows("insert into sr_ReceivedRecord(typeid,B0110,Made) values(?,?,?)", times);
    transaction.commit();
}

// --- working out ---

QString ReceivedRecords::version() const {
    // Covers what the comparison rests on. A001 of the other categories belongs to it, so that a
    // change to persons there is noticed as well.
    QStringList tables = common::tablesOfCategory(cn_, package_.category()) << "sr_department";
    for (const QString& category : common::categoriesWith(cn_, "A001"))
        tables << SetTable("A001", category).name();
    return cn_.versionOf(tables);
}

// A second call for the same mode returns at once. mode_ is emptied first and set last, so a
// comparison that broke off is never taken for a finished one.
void ReceivedRecords::workOut(ReceiveMode mode) {
    if (mode_ == mode) return;
    mode_.reset();
    changes_.clear();
    {
        const ado::Turn::Part persons(0, 0.1);
        // version_ is read before the tables, so that a change made during the reading shows up in
        // renew(). When takesNumbers() returns true, everything is read again.
        do {
            version_ = version();
            require();
        } while (takesNumbers());
    }
    QStringList tables;
    QVector<int> rows;
    for (const SentSet& set : std::as_const(sets_)) {
        tables << set.table.name();
        rows << package_.cn().value("select count(*) from " + tables.last()).toInt();
    }
    const std::vector<double> weights = weightsOf(package_.cn(), tables, rows, package_.countWithMedia() > 0);
    const ado::Turn::Part comparing(0.1, 1);
    for (qsizetype i = 0; i < sets_.size(); ++i) {
        const auto part = ado::Turn::Part::weighed(weights, size_t(i));
        // changes_[i] belongs to sets_[i]; take() relies on this.
        changes_.emplace_back(cn_, package_, tests_, sets_[i], mode).workOut(arrived(), rows[i]);
    }
    const ado::Turn::Part media(0.5, 1);
    compareMedia();
    mode_ = mode;
}

// New ones mustn't be given to others. They belong to no category, so they are written before the rest.
bool ReceivedRecords::takesNumbers() {
    // The last ten characters of the highest code count: 0000000123 gives 123. Without newcomers
    // max() is null and gives 0; for units nothing is asked.
    return persons_ && persons::keepNumbersFree(cn_, cn_.value("select max(right(A0100,10)) from " +
                                                               persons_->table() + " where IsNew=1")
                                                         .toLongLong());
}

// Others may have gone on meanwhile.
void ReceivedRecords::renew() {
    // Runs inside the transaction and before any writing, as the changes were worked out outside
    // it. With the version unchanged they still hold.
    if (version() == version_) return;
    std::optional<Arrivals> before;
    if (persons_) before.emplace(std::move(*persons_));
    require();
    // Somebody who isn't in the former table under the same key gets -1, which is neither 0 nor 1,
    // and is refused. So is a newcomer, 1 before, who has been added here meanwhile and is now 0.
    if (before)
        persons_->refuse("下列人员刚刚被其他用户增加、删除或调动，没有接收。请重新接收",
                         "IsNew<>isnull((select b.IsNew from " + before->table() + " b where " +
                             package_.same("b", "p") + "),-1)");
    for (SetChanges& set : changes_) set.renew(arrived());
}

bool ReceivedRecords::saysNothingNew(ReceiveMode mode) {
    workOut(mode);
    return std::ranges::all_of(changes_, [](const SetChanges& set) { return set.count() == 0; }) &&
           changedMedia().isEmpty();
}

// Counts for Overwrite whatever mode was worked out before, and replaces that work: a take() in
// another mode compares again.
int ReceivedRecords::losers() {
    workOut(ReceiveMode::Overwrite);
    int out = 0;
    for (const SetChanges& set : changes_) out += set.losers();
    return out;
}

// --- photos ---

// They are too many to lie in memory or in a work table.
void ReceivedRecords::compareMedia() {
    const QString table = package_.mainSet().media();
    ado::Connection& package = package_.cn();
    if (!common::hasTable(package, table)) return;
    if (package
            .value("select top 1 B0110 from " + table + " m where not exists(select * from " + arrivedKeys +
                   " p where " + package_.same("p", "m") + ")")
            .isValid())
        refuse("数据包中有不属于任何人员的照片，没有接收。");
    QStringList long_;
    for (int slot = 1; slot <= 5; ++slot) long_ << QString("len(caption%1)>%2").arg(slot).arg(longestCaption);
    if (package.value("select top 1 B0110 from " + table + " where " + long_.join(" or ")).isValid())
        refuse("数据包中有照片的名称太长，没有接收。");
    // Keys alone are copied, so that one join in the package tells whose media both offices have.
    listKeys(ownMedia, cn_, table);
    std::vector<QVariantList> known;
    const QVector<PersonKey> both = mediaHere();
    // One person's media are loaded at a time. Whoever has the same here already is put into
    // KnownMedia; changedMedia() gives the rest.
    for (const PersonKey& person : both) {
        const auto part = ado::Turn::Part::of(both, person);
        if (common::MediaStore(cn_, package_.category(), person).has(mediaOf(person).row()))
            known.push_back({person.unit, person.person});
    }
    common::dropWorkTable(package, knownMedia);
    package.Execute(QString("create table ") + knownMedia +
                    "(B0110 varchar(20),A0100 varchar(30),primary key(B0110,A0100))");
    package.WriteRows(QString("insert into ") + knownMedia + " values(?,?)", known);
}

// Whose photos both offices have.
QVector<PersonKey> ReceivedRecords::mediaHere(const QString& where) {
    // The condition is appended right behind the join, so it must begin with a blank and its own
    // "where". Units get an empty person in their key.
    QVector<PersonKey> out;
    for (const ado::Row row :
         package_.cn().Execute("select m.B0110," + QString(isForUnits() ? "''" : "m.A0100") + " from " +
                               package_.mainSet().media() + " m inner join " + ownMedia + " h on " +
                               package_.same("h", "m") + where))
        out << PersonKey{row.text(0), row.text(1)};
    return out;
}

ado::Recordset ReceivedRecords::mediaOf(const PersonKey& person) {
    return package_.cn().Execute(
        QString("select ") + common::MediaStore::columns + " from " + package_.mainSet().media() +
            " where B0110=?" + (isForUnits() ? "" : " and A0100=?"),
        isForUnits() ? QVariantList{person.unit} : QVariantList{person.unit, person.person});
}

// Needs the OwnMedia and KnownMedia that compareMedia() made.
QVector<PersonKey> ReceivedRecords::changedMedia() {
    if (!common::hasTable(package_.cn(), package_.mainSet().media())) return {};
    return mediaHere(QString(" where not exists(select * from ") + knownMedia + " k where " +
                     package_.same("k", "m") + ")");
}

// Who has none here gets them at once.
void ReceivedRecords::takeMedia(Taken& taken) {
    const QString table = package_.mainSet().media();
    ado::Connection& package = package_.cn();
    if (!common::hasTable(package, table)) return;
    // Listed anew, as others may have added media since the comparison, and not again after the
    // copying: whoever is copied below stays out of the list, so changedMedia() doesn't take him a
    // second time.
    listKeys(ownMedia, cn_, table);
    const QString isNew =
        QString("not exists(select * from ") + ownMedia + " h where " + package_.same("h", table) + ")";
    const int all = package.value("select count(*) from " + table + " where " + isNew).toInt();
    {
        const ado::Turn::Part added(0, 0.5);
        int done = 0;
        common::copyRows(package, table, cn_, table, isNew, {},
                         [&](int rows) { ado::Turn::Part::advance(double(done += rows) / all); });
    }
    taken.added += all;
    const QVector<PersonKey> changed = changedMedia();
    const ado::Turn::Part replaced(0.5, 1);
    for (const PersonKey& person : changed) {
        const auto part = ado::Turn::Part::of(changed, person);
        if (common::MediaStore(cn_, package_.category(), person)
                .take(mediaOf(person).row(), common::MediaStore::Replaced))
            ++taken.changed;
    }
}

// --- into the own sets ---

ReceivedRecords::Taken ReceivedRecords::take(ReceiveMode mode) {
    // Whether it succeeds or throws, the comparison is dropped, because it describes the tables as
    // they were before. The next question reads them again.
    const auto used = qScopeGuard([&] {
        mode_.reset();
        changes_.clear();
        persons_.reset();
        units_.reset();
    });
    {
        const ado::Turn::Part preparation(0, 0.8);
        workOut(mode);
    }
    const ado::Turn::Part writing(0.8, 1);
    Taken taken;
    ado::Transaction transaction(cn_, package_.category(),
                                 package_.isLarge() ? ado::Connection::Large : ado::Connection::Everything);
    renew();
    {
        const ado::Turn::Part rows(0, 0.5);
        std::vector<double> counts;
        for (const SetChanges& set : changes_) counts.push_back(set.count());
        for (size_t i = 0; i < changes_.size(); ++i) {
            const auto part = ado::Turn::Part::weighed(counts, i);
            // Rows added to the main set are newcomers, those added to others count as added. If
            // write() gives 3 and 2 for the main set, changed grows by 3 and newcomers by 2.
            const auto [changed, added] = changes_[i].write();
            taken.changed += changed;
            (sets_[qsizetype(i)].table.isMain() ? taken.newcomers : taken.added) += added;
        }
    }
    {
        const ado::Turn::Part media(0.5, 0.8);
        takeMedia(taken);
    }
    // Newcomers can be tested only now that their rows stand. A refusal here comes before the
    // commit, so nothing of the package remains.
    if (persons_) {
        persons_->requireSeen("IsNew=1");
        taken.unplaced = persons_->unplaced();
    }
    ado::asPart(0.8, 1, [&] { transaction.commit(); });
    // Stands after the commit in a transaction of its own: the records stay even if their time
    // can't be noted.
    files::tolerate("time of received records", [this] { noteTime(); });
    return taken;
}

}  // namespace exchange
