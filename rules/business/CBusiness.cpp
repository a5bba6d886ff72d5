/*
 * Carries a wage business from the choice of persons to the standard database. choose() copies
 * their rows into the calculation database, InitSelectedPersons() begins the business on them,
 * Calculate() computes, and follow() brings results in line with what was typed since.
 * SaveToBuffers() then stores results for approval, or SetApprovalMark() and File() finish them
 * here. The table named by mark_.serial holds a state for each person who has begun, and the steps
 * select their persons by it. The texts copied_, begun_ and settled_ remember versions of the
 * data, so that unchanged rows needn't be copied, compared or searched again.
 */
#include "business/CBusiness.h"

#include <QScopeGuard>
#include <algorithm>
#include <optional>

#include "ado/Turn.h"
#include "business/OrderMarks.h"
#include "business/SharedTables.h"
#include "business/StartDates.h"
#include "common/FieldModel.h"
#include "common/Refuse.h"
#include "common/SavedOrders.h"
#include "common/Tables.h"
#include "files/Log.h"

namespace business {

using common::PersonKeys;
using common::SetTable;

namespace {

constexpr int few = 500;  // to copy them again costs less than to ask whether somebody wrote

const CBusiness::Place& working(const CBusiness::Place& place) {
    // This runs while place_ is initialised, so an archive is refused before the constructor's
    // body creates or refreshes any table.
    if (ado::isArchive(place.standard, place.standard.DefaultDatabase()))
        throw BusinessRefused("当前打开的是存档数据库，只能查询，不能办理工资业务。");
    return place;
}

QString without(const PersonKeys& persons, const QString& others) {
    // The key query of the others must not give a null, as NOT IN would then match nobody. That of
    // the persons gets its only WHERE here.
    return persons.query() + " where B0110A0100 not in (" + others + ")";
}

// A step looks at each person's own rows, so it is done for some of them after the other. It is a part of
// what the officer waits for.
void each(const PersonKeys& persons, double from, double to, const PersonKeys::Portion& work) {
    const ado::Turn::Part part(from, to);
    persons.inPortions(work);
}

}  // namespace

CBusiness::CBusiness(const Place& place, const BusinessSettings& settings)
    : place_(working(place)),
      cn_(place.calculation),
      settings_(settings),
      lock_(cn_, settings.PersonType),
      mark_{QString::number(settings.BusinessId), settings.BusinessItemName, common::workTable("GZ")},
      copies_(cn_, place.standard, settings_),
      basis_(place.standard, settings.PersonType),
      rows_(cn_, settings_, copies_.sets(), mark_),
      runner_(cn_),
      corrections_(cn_, settings_, mark_.text()),
      outdated_(cn_, "Outdated") {
    // Persons whose old wage isn't on the current standards. findOutdated() fills it and remarks()
    // reads it.
    cn_.Execute("create table " + outdated_ + "(B0110A0100 varchar(50) primary key)");
    // This has to come before the shared tables are refreshed and the copies opened, since another
    // user's running business works with them.
    if (rows_.areInUse()) throw BusinessRefused("有其他用户正在操作，请稍后再试。");
    refreshSharedTables(place.standard, cn_.DefaultDatabase());
    copies_.open();
    // The runner adds persons when it has initialised them.
    lock_.createTable(mark_.serial, QString("B0110 varchar(20),A0100 varchar(30),State int default %1,"
                                            "primary key(B0110,A0100)")
                                        .arg(Initialised));
    runner_.BusinessId = mark_.businessId;
    runner_.BusinessItemName = mark_.itemName;
    runner_.TypeId = settings_.PersonType;
    runner_.PersonTable = mark_.serial;
    runner_.Results = rows_.results();
}

CBusiness::~CBusiness() {
    // An exception that leaves a destructor ends the program, so the clearing up goes through
    // files::tolerate().
    files::tolerate("end of a business", [this] { end(); });
}

void CBusiness::end() {
    // The flag is cleared before the work, so when end() was called explicitly the destructor
    // finds nothing more to do.
    if (!std::exchange(hasCopies_, false) || cn_.isLost()) return;  // the next one clears up
    ado::Turn::settle();                                            // who closes a business means it
    forget();
}

void CBusiness::forget() {
    copies_.empty();
    corrections_.empty();
    // The cached states must go together with the rows that they were read from.
    states_.reset();
    cn_.Execute("delete from " + mark_.serial);
}

// --- persons and their states ---

void CBusiness::choose(const QString& selection, const QString& asked) {
    const ado::Turn::Part whole(0, 1);
    const PersonKeys chosen(cn_, "select distinct B0110+A0100 from " + selection);
    // The version is read before the copying, so that a write during it shows up as a difference
    // later. Below 500 persons it stays empty, and InitSelectedPersons() then copies them again. A
    // caller who has already checked the entry condition passes the version from before that
    // check.
    const QString version = chosen.count() < few ? QString() : !asked.isEmpty() ? asked : copies_.version();
    const auto copy = [&] {
        ado::asPart(0, 0.05, [this] { forget(); });
        each(chosen, 0.05, 0.9, [this](const PersonKeys& some) {
            ado::Transaction transaction(cn_, settings_.PersonType);
            copies_.fetch(some);
            rows_.showBuffered(some);
            transaction.commit();
        });
    };
    // Over an earlier choice one transaction encloses the whole copying, so the old copies are
    // replaced only when all new ones are there. Into an empty table each portion can be committed
    // for itself, because after a stop the guard below just has to empty it again.
    const bool isFirst = !cn_.value("select top 1 A0100 from " + settings_.mainTable().name()).isValid();
    // Set before the first row is copied, so that end() also clears up after a choice that broke
    // off.
    hasCopies_ = true;
    if (isFirst) {
        // Each portion is committed, else all pages of everybody would wait in memory.
        const ado::Turn::Undoable undoable;
        auto asBefore = qScopeGuard([this] { files::tolerate("stopped choice", [this] { forget(); }); });
        copy();
        asBefore.dismiss();
    } else {
        ado::Transaction transaction(cn_, settings_.PersonType);
        copy();
        ado::asPart(0.9, 1, [&] { transaction.commit(); });
    }
    ado::Turn::settle();
    copied_ = version;
    isAsked_ = !asked.isEmpty();
    showsBuffers_ = rows_.areBuffersShown();
    // The query for saved persons runs only when wage records of the buffers are shown at all.
    isSavedShown_ = showsBuffers_ && cn_.value(saved()).isValid();
}

QStringList CBusiness::choose(const QVector<common::PersonKey>& persons, const common::Rights& rights) {
    ado::Connection& cn = place_.standard;
    const bool areFew = persons.size() < few;
    // Taken before the entry condition is evaluated: if the data still has this version later, the
    // answer of LimitExpr holds too and needn't be asked again. Few persons get no version and are
    // simply asked again.
    const QString version = areFew ? QString() : copies_.version(), main = settings_.mainTable().name();
    const common::WorkTable chosen(cn, "Sel");
    const PersonKeys asked(cn, persons);
    BusinessSettings item = settings_;
    // Declared outside the block because item.LimitExpr refers to its table until the select below
    // has run.
    std::optional<PersonKeys> due;
    if (areFew && !item.LimitExpr.isEmpty()) {
        // For few persons the rule is answered for just these, and their keys take its place in
        // the entry condition.
        due.emplace(cn, copies_.found(item.LimitExpr, asked));
        item.LimitExpr = due->query();
    }
    const QString entry = entryCondition(item, rights);
    cn.Execute("select B0110,A0100 into " + chosen + " from " + main + " where " + asked.condition() +
               (entry.isEmpty() ? QString() : " and " + entry));
    // Who was asked for but didn't pass the entry condition is reported by name, in the order of
    // unit and list.
    QStringList others;
    for (const ado::Row row :
         cn.Execute("select A0101 from " + main + " where " + asked.condition() +
                    " and B0110+A0100 not in (select B0110+A0100 from " + chosen + ") order by B0110,ID"))
        others << row.text(0);
    // When nobody may enter, the copies of the earlier choice stay as they are.
    if (cn.value("select top 1 B0110 from " + chosen).isValid()) choose(chosen, version);
    return others;
}

// Rows of the table with the states: those of a query, or all.
QString CBusiness::known(const QString& persons, const QString& condition) const {
    return " from " + mark_.serial + " where " + condition +
           (persons.isEmpty() ? QString() : " and B0110+A0100 in (" + persons + ")");
}

QString CBusiness::scope() const {
    // Once somebody has begun, only those who have are shown. In a list the saved ones disappear
    // while others are unfinished: with Calculated and Saved present only the unsaved remain, with
    // Saved alone all stay.
    const std::set<State> all = states();
    if (all.empty()) return "1=1";
    const bool areSomeSaved = !settings_.isSingle() && all.size() > 1 && all.contains(Saved);
    return isAmong(areSomeSaved ? " and s.State<>" + QString::number(Saved) : QString());
}

QString CBusiness::paperScope() const {
    const std::set<State> all = states();
    const QString main = settings_.mainTable().name();
    // Before anybody has begun, papers can be printed for persons whose result of this item is
    // already in the standard database.
    if (all.empty()) return main + ".B0110+" + main + ".A0100 in (" + saved() + ")";
    // The set is sorted, so its first element is the lowest state. If that is Calculated or above,
    // nobody has to be left out.
    if (*all.begin() >= Calculated) return scope();
    return scope() + " and not " + isAmong(" and s.State<" + QString::number(Calculated));
}

bool CBusiness::havePapers(const QString& persons) const {
    const std::set<State> of = states(persons);
    // Persons who haven't begun have papers only from saved results, and only while nobody else
    // has begun. Otherwise at least one must have a result that isn't saved yet.
    return of.empty()
               ? isSavedShown_ && states().empty()
               : std::ranges::any_of(of, [](State state) { return state >= Calculated && state != Saved; });
}

QString CBusiness::isAmong(const QString& states) const {
    // The text refers to the main set by its table name, so it fits only into statements that
    // select from this set without an alias. The states are either empty or start with " and ".
    return QString("exists(select * from %1 s where s.B0110=%2.B0110 and s.A0100=%2.A0100%3)")
        .arg(mark_.serial, settings_.mainTable().name(), states);
}

QString CBusiness::keysWhere(const QString& condition) const {
    const QString main = settings_.mainTable().name();
    return "select " + main + ".B0110+" + main + ".A0100 from " + main + " where " + condition;
}

QString CBusiness::PersonScopeSql() const {
    return keysWhere(scope());
}

QString CBusiness::paperPersons() const {
    return keysWhere(paperScope());
}

QString CBusiness::saved() const {
    const QString main = settings_.mainTable().name(), key = main + ".B0110+" + main + ".A0100",
                  orders = common::bracketed(place_.standard.DefaultDatabase()) + ".." + rows_.orders();
    // Somebody with an unsaved state is working on new rows, so his earlier result doesn't count.
    // Who hasn't begun at all passes, because he isn't in the table of states.
    return "select " + key + " from " + main + " where " + key + " in (" + rows_.done(orders) + ") and " +
           key + " not in (" + among({}, "State<>" + QString::number(Saved)) + ")";
}

// It is asked after every command, so it must find somebody at once.
bool CBusiness::canReport() const {
    const QString orders = common::bracketed(place_.standard.DefaultDatabase()) + ".." + rows_.orders();
    const auto same = [](const char* alias) {
        return QString("%1.B0110=o.B0110 and %1.A0100=o.A0100").arg(alias);
    };
    // The tests are correlated, so the search can stop at the first person who fits. He has an
    // unreported order of this item, is among the copies, has no unsaved state, and has no order
    // in the buffer that isn't unreported.
    return cn_
        .value("select top 1 o.A0100 from " + orders + " o where " + isUnreported("o.") + " and " +
               rows_.isOwn("o.Status2") + " and exists(select * from " + settings_.mainTable().name() +
               " m where " + same("m") + ") and not exists(select * from " + mark_.serial + " s where " +
               same("s") + " and s.State<>" + QString::number(Saved) + ") and not exists(select * from " +
               orders + " r where " + same("r") + " and not " + isUnreported("r.") + ")")
        .isValid();
}

// A window asks for everybody's after each command, and it would be deaf while all of them are read anew.
std::set<CBusiness::State> CBusiness::states(const QString& persons) const {
    const auto read = [&] {
        std::set<State> out;
        for (const ado::Row row : cn_.Execute("select distinct State" + known(persons, "1=1")))
            out.insert(State(row.value(0).toInt()));
        return out;
    };
    // Only the answer for everybody is cached. Code that changes the table of states must
    // therefore reset states_, as setState(), prepare(), forget() and leaveChanged() do.
    if (!persons.isEmpty()) return read();
    if (!states_) states_ = read();
    return *states_;
}

QStringList CBusiness::withoutResult() const {
    // The cached states answer first, so the names are queried only when somebody has no result.
    if (!states().contains(Lacking) && !states().contains(Spoilt)) return {};
    return rows_.names(among({}, QString("State in (%1,%2)").arg(Lacking).arg(Spoilt)));
}

QString CBusiness::calculated(const QString& persons) const {
    // Such ranges depend on the order of the State values: results start at Calculated, and Saved
    // lies above the states that still have to be stored.
    return among(persons, QString("State>=%1 and State<%2").arg(Calculated).arg(Saved));
}

int CBusiness::unsaved(const QString& persons) const {
    if (cn_.isLost()) return 0;  // nothing is left that could be saved
    return cn_.value("select count(*)" + known(persons, "State<>" + QString::number(Saved))).toInt();
}

QStringList CBusiness::unsavedNames(const QString& persons) const {
    const ado::Turn::Part reading(0, 1, ado::Turn::Part::OneStatement);
    return rows_.names(among(persons, "State<>" + QString::number(Saved)));
}

bool CBusiness::haveOthersBegun(const PersonKeys& than) const {
    return cn_.value("select top 1 State" + known({}, "B0110+A0100 not in (" + than.query() + ")")).isValid();
}

bool CBusiness::isTyped() const {
    // An empty settled_ means that it isn't known whether somebody typed, and then the rows have
    // to be searched.
    return settled_.isEmpty() || settled_ != rowsVersion();
}

// Another text once somebody wrote into the sets that the business works on.
QString CBusiness::rowsVersion() const {
    QStringList tables;
    for (const QString& set : settings_.sets) tables << settings_.table(set).name();
    return cn_.versionOf(tables);
}

void CBusiness::setState(const PersonKeys& persons, State state) {
    // Reset before the update, so the cache can't outlive a statement that changed the table.
    states_.reset();
    cn_.Execute("update " + mark_.serial + " set State=? where " + persons.condition(), {int(state)});
}

bool CBusiness::isEditable(const QString& set, const QString& persons) const {
    const std::set<State> all = states(persons);
    // Without datamode the rows are prepared again at each calculation, so they aren't open to
    // editing. One person with an unsaved state is enough; nobody begun, or all saved, is not.
    return settings_.Editstatus && settings_.datamode && settings_.sets.contains(set) &&
           !settings_.table(set).isMain() && !all.empty() && all != std::set{Saved};
}

// --- preparation ---

CBusiness::Earlier CBusiness::earlier(const QString& persons) const {
    const QString orders = common::bracketed(place_.standard.DefaultDatabase()) + ".." + rows_.orders();
    const QString waiting = rows_.reported(orders);
    // Who waits for an approval is set aside first, so the lists of saved and of rebuilt
    // businesses name only persons who are free to begin.
    const PersonKeys all(cn_, persons), free(cn_, without(all, waiting));
    const auto names = [&](const PersonKeys& of, const QString& keys) {
        return rows_.names(of.query() + " where B0110A0100 in (" + keys + ")");
    };
    // Saved results are split by their basis: those computed from data that has changed since
    // can't simply be continued. That query belongs to the standard database, hence the other
    // connection.
    const PersonKeys saved(cn_, free.query() + " where B0110A0100 in (" + rows_.saved(orders) + ")"),
        outdated(place_.standard, basis_.changed(saved));
    const PersonKeys building(cn_, free.query() + " where B0110A0100 in (" + rows_.builtUpon(orders) + ")");
    const QStringList going = building.isEmpty()
                                  ? QStringList()
                                  : common::savedOrders(place_.standard, settings_.PersonType,
                                                        rows_.isTakenBack(orders, building.condition()));
    return {names(all, waiting), rows_.names(building.query()), going,
            rows_.names(without(saved, outdated.query())), rows_.names(outdated.query())};
}

// Whose copies aren't what the standard database has: a business worked on them, they were repaired, or
// somebody wrote there.
PersonKeys CBusiness::outdated(const PersonKeys& persons, bool isSameVersion) const {
    const QStringList changed = QStringList{among({}), copies_.repaired()} + rows_.buffered();
    // If the version differs or is unknown, nothing can be said about a single copy, and everybody
    // is copied again.
    return {cn_,
            persons.query() +
                (isSameVersion ? " where B0110A0100 in (" + changed.join(" union all ") + ")" : QString())};
}

CBusiness::LeftOut CBusiness::InitSelectedPersons(const QString& persons, Result saved) {
    const PersonKeys chosen(cn_, persons);
    // Read before the transaction copies anything. Without a version from choose() it isn't worth
    // asking, and isSameVersion stays false.
    const QString version = copied_.isEmpty() ? QString() : copies_.version();
    const bool isSameVersion = !version.isEmpty() && copied_ == version;
    const PersonKeys anew = outdated(chosen, isSameVersion);
    // To copy somebody takes as long as all the rest.
    const double copied = 0.5 * anew.count() / std::max(1, chosen.count());
    ado::Transaction transaction(cn_, settings_.PersonType);
    // Where nobody else's copies stay, they go at once and not person by person.
    const QString others = "select top 1 A0100 from " + settings_.mainTable().name() + " where not ";
    if (!cn_.value(others + anew.condition()).isValid()) ado::asPart(0, 0.02, [this] { forget(); });
    each(anew, 0.02, std::max(0.02, copied), [this](const PersonKeys& some) { copies_.begin(some); });
    const ado::Turn::Part rest(copied, 1);
    LeftOut out;
    // leaveOut() takes these persons out of chosen as well, so all queries on chosen from here on
    // are without them.
    out.reported = rows_.leaveOut(chosen, rows_.reported(rows_.orders()));
    // A result goes on while what it was computed from is still true.
    const PersonKeys changed(place_.standard,
                             saved == Continue ? basis_.changed(chosen) : chosen.query() + " where 1=0");
    // Continued are persons with a saved result of this item whose basis is unchanged. For a new
    // start the condition 1=0 leaves this list empty, and everybody is fresh.
    const PersonKeys going(cn_, saved == Continue ? chosen.query() + " where B0110A0100 in (" +
                                                        rows_.saved(rows_.orders()) +
                                                        ") and B0110A0100 not in (" + changed.query() + ")"
                                                  : chosen.query() + " where 1=0");
    const PersonKeys fresh(cn_, without(chosen, going.query()));
    // Rejected changes and earlier ones of this item have to leave the buffers before
    // showBuffered() puts the buffered changes after the settled rows, or the business would build
    // on them.
    each(fresh, 0, 0.05, [this](const PersonKeys& some) { rows_.takeBack(some); });
    // anew was made before leaveOut(), so it is narrowed to the persons who are still chosen.
    each(PersonKeys(cn_, anew.query() + " where B0110A0100 in (" + chosen.query() + ")"), 0.05, 0.1,
         [this](const PersonKeys& some) { rows_.showBuffered(some); });
    if (!settings_.LimitExpr.isEmpty()) {
        // When choose() has already applied the rule and nothing was written since, only persons
        // whose copies were made anew have to be asked.
        const PersonKeys unasked(cn_, isSameVersion && isAsked_
                                          ? fresh.query() + " where B0110A0100 in (" + anew.query() + ")"
                                          : fresh.query());
        const ado::Turn::Part rule(0.1, 0.15, ado::Turn::Part::OneStatement);
        if (!unasked.isEmpty()) {
            std::optional<PersonKeys> due;
            // For a single person the rule is answered for him alone. In a list LimitExpr goes
            // into the query as it is.
            if (settings_.isSingle()) due.emplace(findDue(cn_, settings_.LimitExpr, unasked));
            out.settled = rows_.leaveOut(fresh, without(unasked, due ? due->query() : settings_.LimitExpr));
        }
    }
    if (fresh.isEmpty() && going.isEmpty())
        throw std::runtime_error(out.settled.isEmpty()
                                     ? "所选人员都有未审批的业务，请重新选择人员。"
                                     : "所选人员办过本业务或者其他业务，不再符合本业务的条件。");
    corrections_.forget(chosen);
    findOutdated(chosen, fresh);
    // The progress is shared out by the number of persons: 30 fresh and 10 going give 0.15 + 0.65
    // * 30 / 40 = 0.6375. The check above rules out a division by zero.
    const double prepared = 0.15 + 0.65 * fresh.count() / (fresh.count() + going.count());
    each(fresh, 0.15, prepared, [this](const PersonKeys& some) {
        prepare(some);
        corrections_.settle(some);
    });
    // These persons skip prepare(), so they must be added to the table of states here. setState()
    // only updates rows that exist.
    each(going, prepared, 0.8, [this](const PersonKeys& some) {
        if (some.isEmpty()) return;
        rows_.takeOver(some);
        runner_.addPersons(some);
        setState(some, Calculated);
        corrections_.findSaved(some);
        corrections_.settle(some);
    });
    // Asked before the commit, while the transaction still covers the table of states.
    const bool areAll = !haveOthersBegun(chosen);
    ado::asPart(0.8, 1, [&] { transaction.commit(); });
    // One version stands for everybody who has begun. It is kept if nobody else has, or if the
    // others began at the same one; otherwise it is emptied and store() compares the persons
    // themselves.
    begun_ = areAll || begun_ == version ? version : QString();
    // Read after the commit, so that the rows written here don't look like something typed.
    settled_ = areAll ? rowsVersion() : QString();
    showsBuffers_ = hasCopies_ = true;
    return out;
}

// A yearly rise would mix old amounts with new ones.
void CBusiness::findOutdated(const PersonKeys& chosen, const PersonKeys& fresh) {
    // Old entries go even when the item has no such check. This also keeps the insert below free
    // of duplicate keys.
    cn_.Execute("delete from " + outdated_ + " where B0110A0100 in (" + chosen.query() + ")");
    if (settings_.BusinessId != 1 || fresh.isEmpty()) return;
    QString rule = newStandardsRule(place_.standard, settings_.PersonType);
    if (rule.isEmpty()) return;
    std::optional<PersonKeys> some;
    // The new rule text refers to the table of some, which therefore has to live until the insert.
    if (settings_.isSingle()) rule = some.emplace(findDue(cn_, rule, fresh)).query();
    cn_.Execute("insert into " + outdated_ + " " + fresh.query() + " where B0110A0100 in (" + rule + ")");
}

void CBusiness::prepare(const PersonKeys& persons) {
    // The runner adds the persons to the table of states, so the cached ones are no longer true.
    states_.reset();
    QString tables;
    for (const QString& set : settings_.sets)
        if (!settings_.table(set).isMain()) tables += settings_.table(set).name() + "|";
    runner_.PrepareBusinessData(persons.query(), tables);
}

// --- calculation ---

QStringList CBusiness::corrected(const QString& persons) {
    ado::Transaction transaction(cn_, settings_.PersonType);
    const PersonKeys all(cn_, among(persons));
    // If nothing was typed since the last settling, the corrections collected earlier already give
    // the answer.
    if (isTyped()) each(all, 0, 0.8, [this](const PersonKeys& some) { corrections_.collect(some); });
    transaction.commit();
    const ado::Turn::Part names(0.8, 1, ado::Turn::Part::OneStatement);
    return rows_.names(all.query() + " where B0110A0100 in (" + corrections_.persons() + ")");
}

// Who can't be computed has no result, and what was typed for him is no change any more.
QVector<standards::Lack> CBusiness::compute(const PersonKeys& persons, State without, const QString& kept) {
    if (!settings_.datamode) {
        if (!persons.isEmpty())
            runner_.RunStandardsAndFormulas(settings_.SF_List, settings_.PersonType, persons.table(), kept);
        return {};
    }
    QVector<standards::Lack> lacking =
        standards::runForMost(cn_, settings_.SF_List, settings_.PersonType, persons, kept);
    const auto refuse = [&](const PersonKeys& refused) {
        setState(refused, without);
        corrections_.settle(refused);
    };
    for (const standards::Lack& lack : std::as_const(lacking)) refuse({cn_, lack.persons});
    // A start date can be checked only now, as the computed current rows may contain it too. These
    // persons are refused like those without a result.
    const PersonKeys early(cn_, "select B0110+A0100 from " + settings_.table("A058").name() +
                                    " where left(Status,1)='1' and E5845>'" +
                                    common::latestStart().toString("yyyy-MM-dd") + "' and " +
                                    persons.condition());
    if (const QStringList names = rows_.names(early.query()); !names.isEmpty()) {
        refuse(early);
        // The callers go on with whoever is left in persons, so it must hold only those with a
        // result.
        cn_.Execute("delete from " + persons.table() + " where B0110A0100 in (" + early.query() + ")");
        // The message carries at most three names and the full number: of five persons, three are
        // named and 5 is given.
        lacking << standards::Lack{"", "的起薪时间在三年以后，请检查填写的日期。", names.mid(0, 3),
                                   int(names.size())};
    }
    return lacking;
}

// The officer enters the wages then: where?
QString CBusiness::withoutFormula() const {
    QStringList amounts;
    for (const common::Field& field :
         common::readFields(cn_, settings_.table("A058"), common::Rights::everything()))
        if (field.isNumber()) amounts << field.caption;
    return "未关联标准表和公式！请在“工资”中直接填写变动后的金额（" + amounts.join("、") + "），然后保存。";
}

QStringList CBusiness::Calculate(const QString& persons, Corrected corrected) {
    if (settings_.SF_List.isEmpty()) throw std::runtime_error(withoutFormula().toStdString());
    ado::Transaction transaction(cn_, settings_.PersonType);
    QVector<standards::Lack> lacking;
    bool isComputed = false;
    const bool areTyped = isTyped();
    // With datamode only persons who have begun can be computed. Without it calculate() prepares
    // them itself, so they needn't have begun.
    const PersonKeys all(cn_, settings_.datamode ? among(persons) : persons);
    each(all, 0, 0.9, [&](const PersonKeys& some) {
        lacking += calculate(some, corrected, areTyped);
        // calculate() has taken those without a result out of the portion, so one person left
        // means that something was computed.
        isComputed |= !some.isEmpty();
    });
    const bool areAll = lacking.isEmpty() && !haveOthersBegun(all);
    ado::asPart(0.9, 1, [&] { transaction.commit(); });
    // The refusal follows the commit, so the states of those without a result are kept and
    // withoutResult() can name them.
    if (!isComputed) common::refuse(texts(lacking).join("\n"));
    settled_ = areAll ? rowsVersion() : QString();
    showsBuffers_ = hasCopies_ = true;
    return texts(lacking);
}

QVector<standards::Lack> CBusiness::calculate(const PersonKeys& persons, Corrected corrected, bool areTyped) {
    if (!settings_.datamode) {
        copies_.begin(persons);
        prepare(persons);
        corrections_.settle(persons);
    }
    if (areTyped) {
        const ado::Turn::Part part(0, 0.2);
        corrections_.collect(persons);
    }
    // Forgetting comes after collecting, so that values typed just before the calculation are
    // dropped as well.
    if (corrected == Replace) corrections_.forget(persons);
    // The new result hasn't been approved by anybody, so a mark from an earlier one must not stay
    // on it.
    rows_.SetApprovalMark({}, persons);
    if (settings_.overstate) rows_.sign(place_.user, persons);
    QVector<standards::Lack> lacking = computeAround(persons, Lacking);
    // computeAround() left only persons with a result in the list; the others already have the
    // state Lacking or Spoilt.
    setState(persons, Calculated);
    return lacking;
}

// The calculation buffer gets what the standards give, so that an approval sees what was corrected.
QVector<standards::Lack> CBusiness::computeAround(const PersonKeys& persons, State without) {
    // Two passes: first everybody without corrections, then the corrected persons with theirs put
    // back. Take P, Q and R, with Q and R corrected, and Q without a result in the second pass.
    // typed shrinks from Q, R to R, failed from Q, R to Q, and persons ends as P, R.
    const PersonKeys typed(cn_, persons.query() + " where B0110A0100 in (" + corrections_.persons() + ")");
    corrections_.settle(typed);
    QVector<standards::Lack> lacking = compute(persons, without);
    if (persons.isEmpty()) return lacking;
    // Who had no result in the first pass is already refused, and must not come back in the
    // second.
    cn_.Execute("delete from " + typed.table() + " where B0110A0100 not in (" + persons.query() + ")");
    if (settings_.overstate) rows_.copyTo(&SetTable::calculation, persons);
    // A copy of the list from before the second pass, since compute() takes persons out of typed.
    const PersonKeys failed(cn_, typed.query());
    if (!typed.isEmpty()) {
        corrections_.restore(typed);
        lacking += compute(typed, Spoilt, corrections_.table());
        cn_.Execute("delete from " + failed.table() + " where B0110A0100 in (" + typed.query() + ")");
    }
    corrections_.settle(persons);
    cn_.Execute("delete from " + persons.table() + " where B0110A0100 in (" + failed.query() + ")");
    return lacking;
}

CBusiness::Remarks CBusiness::remarks(const QString& persons) const {
    const QString who = calculated(persons);
    Remarks out{findOvertaken(cn_, settings_.PersonType,
                              "left(n.Status,1)='1' and n.Status2=" + common::quoted(mark_.text()) +
                                  " and n.B0110+n.A0100 in (" + who + ")"),
                corrections_.otherStarts(who)};
    // This has to run while doubtful holds only the remarks on start dates. After the lines below,
    // a remark on grades or losses would suppress an overtaken one too.
    std::erase_if(out.overtaken, [&](const Remark& each) {  // by the typed date alone
        return std::ranges::find(out.doubtful, each.person, &Remark::person) != out.doubtful.end();
    });
    std::ranges::move(corrections_.strangeGrades(who), std::back_inserter(out.doubtful));
    std::ranges::move(corrections_.losses(who), std::back_inserter(out.doubtful));
    std::ranges::move(corrections_.leaps(who), std::back_inserter(out.doubtful));
    const QString main = settings_.mainTable().name();
    for (const ado::Row row : cn_.Execute("select B0110+A0100,A0101 from " + main +
                                          " where B0110+A0100 in (select B0110A0100 from " + outdated_ +
                                          ") and B0110+A0100 in (" + who + ") order by B0110,ID,A0100"))
        out.doubtful.push_back(
            {row.text(0), row.text(1).trimmed(), "原工资不是现行标准，请先办理“调整工资标准”"});
    return out;
}

bool CBusiness::follow(const QString& persons) {
    // Without typed changes a call for everybody ends here cheaply. Named persons are looked at in
    // any case.
    if (persons.isEmpty() && !isTyped()) return false;
    ado::Transaction transaction(cn_, settings_.PersonType);
    // Spoilt persons are included, because a corrected entry may give them a result again.
    const PersonKeys computed(cn_, among(persons, QString("State>=%1 and State<%2").arg(Spoilt).arg(Saved)));
    const PersonKeys changed = ado::asPart(0, 0.4, [&] { return corrections_.collect(computed); });
    if (changed.isEmpty()) return false;
    QVector<standards::Lack> lacking;
    each(changed, 0.4, 0.99, [&](const PersonKeys& some) {
        // Posts and the like are no results: the standards give something else for the new ones.
        const PersonKeys entered = corrections_.entered(some);
        // The portion splits in two: entered is computed from the standards first, the rest only
        // around the values that were typed.
        cn_.Execute("delete from " + some.table() + " where B0110A0100 in (" + entered.query() + ")");
        lacking += computeAround(entered, Spoilt);
        lacking += compute(some, Spoilt, corrections_.table());
        corrections_.settle(some);
        // Only those still in the two lists have a result. Spoilt ones among them become
        // Calculated, while other states stay as they are.
        for (const PersonKeys* done : {&entered, &some})
            setState(PersonKeys(cn_, among(done->query(), "State=" + QString::number(Spoilt))), Calculated);
    });
    // Committed before the refusal, so that the typed values and the states of the spoilt persons
    // remain for correcting.
    transaction.commit();
    if (!lacking.isEmpty())
        common::refuse(texts(lacking).join("\n") +
                       "\n\n算不出结果的人员不能保存，也不出现在表格中。请改正。");
    return true;
}

// --- the way into the standard database ---

CBusiness::Stored CBusiness::store(const QString& persons, const PersonKeys::Portion& write) {
    {
        // What was typed last must be in the results before they are stored. A refusal in follow()
        // ends the storing before its transaction begins.
        const ado::Turn::Part typed(0, 0.2);
        follow();
    }
    ado::Transaction transaction(cn_, settings_.PersonType);
    Stored out;
    const PersonKeys all(cn_, persons);
    // If nobody has written since all persons began, a large number is stored without comparing
    // each of them. Below 500, or without a common version, every portion is compared.
    const bool isSameVersion = !begun_.isEmpty() && all.count() >= few && begun_ == copies_.version();
    each(all, 0.2, 0.85, [&](const PersonKeys& some) {
        if (!isSameVersion) out.changed << leaveChanged(some);
        // Counted after leaveChanged(), which takes persons out of the portion.
        const int count = some.count();
        if (count == 0) return;
        out.count += count;
        write(some);
        setState(some, Saved);
    });
    ado::asPart(0.85, 1, [&] { transaction.commit(); });
    // Without the new version the next InitSelectedPersons() would take these writes for somebody
    // else's and copy everybody again.
    if (isSameVersion) copied_ = copies_.version();  // only this has written
    return out;
}

// They leave the persons, and have to begin anew with what the standard database has.
QStringList CBusiness::leaveChanged(const PersonKeys& persons) {
    const PersonKeys changed(cn_,
                             persons.query() + " where B0110A0100 in (" + copies_.changed(persons) + ")");
    if (changed.isEmpty()) return {};
    // The names are read before the copies of these persons are replaced.
    const QStringList names = rows_.names(changed.query());
    cn_.Execute("delete from " + persons.table() + " where B0110A0100 in (" + changed.query() + ")");
    // Without a row in the table of states they count as not begun, and the fresh copies with
    // their buffered changes are ready for a new start.
    states_.reset();
    cn_.Execute("delete from " + mark_.serial + " where " + changed.condition());
    copies_.begin(changed);
    rows_.showBuffered(changed);
    return names;
}

CBusiness::Stored CBusiness::SaveToBuffers(const QString& persons) {
    // Persons in any state but Calculated are left alone, so a second call doesn't store the saved
    // ones again. basis_ notes what the results rest on, which earlier() and InitSelectedPersons()
    // later ask for.
    Stored out = store(among(persons, "State=" + QString::number(Calculated)), [this](const PersonKeys& all) {
        if (settings_.datamode) rows_.copyTo(&SetTable::buffer, all);
        copies_.saveBuffers(all);
        basis_.note(all, mark_.text());
    });
    const std::set<State> all = states();
    // The lowest state tells whether anybody is without a result; only then are the names queried.
    if (!all.empty() && *all.begin() < Calculated)
        out.uncalculated = rows_.names(among(persons, "State<" + QString::number(Calculated)));
    return out;
}

void CBusiness::SetApprovalMark(const QString& persons, bool passes) {
    // Asked before follow() and the marks below write into the same tables, as the answer decides
    // at the end whether settled_ may move on.
    const bool areTyped = isTyped();
    {
        const ado::Turn::Part typed(0, 0.3);
        follow();
    }
    ado::Transaction transaction(cn_, settings_.PersonType);
    // Selected after follow(), so that persons whose result it spoilt get no mark.
    const PersonKeys all(cn_, calculated(persons));
    each(all, 0.3, 0.99, [&](const PersonKeys& some) {
        rows_.SetApprovalMark(passes ? Passed : Failed, some);
        // The mark is now part of the settled rows and won't be collected as a correction.
        corrections_.settle(some);
        setState(some, passes ? Approved : Refused);
    });
    transaction.commit();
    // If nothing was typed, the marks are the change to account for, and the version is brought up
    // to them. Otherwise settled_ stays behind and the rows are searched again.
    if (!areTyped) settled_ = rowsVersion();
}

QString CBusiness::passedKeys(const QString& persons) const {
    return among(persons, "State=" + QString::number(Approved));
}

QStringList CBusiness::passed(const QString& persons) const {
    return rows_.names(passedKeys(persons));
}

CBusiness::Stored CBusiness::File(const QString& persons, Filing filing) {
    // Only approved persons are filed, and store() then sets them to Saved, so a second call finds
    // nobody to file twice.
    return store(passedKeys(persons), [&](const PersonKeys& all) {
        rows_.SetApprovalMark(Passed, all);
        copies_.file(all, mark_.text(), filing);
        copies_.saveBuffers(all);  // without the rejected changes that this took the place of
    });
}

}  // namespace business
