/*
 * Carries out plans on one PostgreSQL session and saves trips by letting commands wait for the
 * next one. Both run and read lead to send, which puts the queue of waiting_ in front and, in a
 * transaction, a savepoint around the statement. Beginning a transaction only queues its words:
 * unsent_ tells that they haven't left yet, and lost_ that nothing but a rollback of the outermost
 * level helps. What time_, patience_ and seen_ remember mirrors the server's state, so they are
 * set back where the server may have undone it. Plans rest on remembered table shapes, which the
 * server checks behind the statement.
 */
#include "ado/PostgresServer.h"

#include <QDir>
#include <QRandomGenerator>
#include <QRegularExpression>
#include <QScopeGuard>
#include <QStandardPaths>
#include <algorithm>

#include "ado/PostgresSetup.h"
#include "ado/Turn.h"
#include "files/NewFile.h"
#include "tsql/PostgresNames.h"

namespace ado {

using tsql::Plan;

namespace {

// Programs read, compute and write back: who writes the databases holds this lock from the start.
const std::string officeLock = std::string(Postgres::lock) + "(1)",
                  sharedLock = std::string(Postgres::lock) + "_shared(1)";

// Who writes one category shares the office's lock and takes the category's own, always in this order.
std::vector<std::string> locksOf(const QString& category) {
    // The lock's number is a hash of the name. Should two categories share one, their writers
    // merely wait for each other.
    const std::string name = tsql::literal("category " + category.toStdString());
    // The shared lock lets writers of different categories work side by side but conflicts with
    // officeLock, so whoever writes everything waits for all of them, and they for him.
    return {sharedLock, std::string(Postgres::lock) + "(hashtext(" + name + "))"};
}

// The category whose persons stand in a table: "A058A001", "GZ_A058A001", "AmediaA001" …
QString categoryOf(const std::string& table) {
    // The second group is the category: "GZ_A058A001" gives "A001". Other names don't match and
    // give an empty text, which callers take as "no category".
    static const QRegularExpression name("^([A-Z]+_)*[AB](?:\\d{3}|media)([A-Z]\\d{3})$",
                                         QRegularExpression::CaseInsensitiveOption);
    return name.match(QString::fromStdString(table)).captured(2).toUpper();
}

// Written beside the work on any category: each row has one owner, or one statement does it all.
bool isOfAllCategories(const std::string& table) {
    static const QRegularExpression name(
        "^(KEPT_.*|GZ_INITPD|GZ_(SENT|RECEIVED)(PACKAGE|PERSON)|SR_(PNO|RECEIVEDRECORD|TKP_CHANGE)|SM_OPERATIONLOG)$",
        QRegularExpression::CaseInsensitiveOption);
    return name.match(QString::fromStdString(table)).hasMatch();
}

bool writesWorkTable(const Plan& plan) {
    return tsql::isOfWork(plan.writes);
}

// Relies on the order of the values in Plan: Makes and what follows it change tables, what stands
// before it only rows. The check in run uses the same border from the other side.
bool changesTables(const Plan& plan) {
    return plan.change >= Plan::Makes;
}

std::string quotedText(const QString& text) {
    return tsql::literal(text.toStdString());
}

// Fails unless the tables still are as their plans think. Behind the statements, which hold them.
std::string checkOf(const std::map<Oid, int>& tables) {
    // The ids 16400 and 16412 with widths 5 and 9 become '{16400,16412}' and '{5,9}'. Both lists
    // come from one pass over the map, so their places correspond.
    std::string ids, widths;
    for (const auto& [id, width] : tables) {
        ids += (ids.empty() ? "" : ",") + std::to_string(id);
        widths += (widths.empty() ? "" : ",") + std::to_string(width);
    }
    // A plan without tables has nothing to check, and the callers leave out an empty command.
    return ids.empty() ? "" : "select suite.same('{" + ids + "}','{" + widths + "}')";
}

// All rows in one statement; bytes would be longer as lists.
bool goesInLists(const Plan& plan) {
    return !plan.lists.empty() &&
           std::ranges::find(plan.parameters, tsql::Code::VarBinary) == plan.parameters.end();
}

// With two parameters the text ends in " from unnest($1,$2) as r(p1,p2)": each parameter is a
// whole column, and unnest puts the columns side by side as rows again.
std::string textWithLists(const Plan& plan) {
    std::string lists, names;
    for (size_t i = 1; i <= plan.parameters.size(); ++i) {
        lists += (i > 1 ? ",$" : "$") + std::to_string(i);
        names += (i > 1 ? ",p" : "p") + std::to_string(i);
    }
    return plan.lists + " from unnest(" + lists + ") as r(" + names + ")";
}

// Lets the planner look at the table that a plan writes.
std::string countingOf(const Plan& plan) {
    return std::string("select suite.") + (plan.writes == "temp" ? "analyze_own(" : "analyze_table(") +
           tsql::literal(tsql::storedTable(plan.writes, plan.target)) + ")";
}

// The cast isn't checked at run time: plans that come here must have been made with tables of this
// server.
Oid idOf(const tsql::TablePtr& table) {
    return static_cast<const PostgresTable&>(*table).id;
}

// Between two trips; on the way a session looks itself.
void endIfStopped() {
    if (Turn::takeStop()) throw stopped();
}

// Keyed by id, so a table that a plan uses twice is checked once.
std::map<Oid, int> shapesOf(const Plan& plan) {
    std::map<Oid, int> out;
    for (const PostgresTable* table : tablesOf(plan)) out[table->id] = table->width;
    return out;
}

// Under this name they are prepared already.
void addSteps(const Plan& plan, const Rows& parameters, int rows, const std::string& name,
              std::vector<Postgres::Command>& commands) {
    using Command = Postgres::Command;
    // Row by row, and within a row step by step; answersOf counts on this order. Under a name the
    // text stays empty, which suits only plans of one step, the only ones that prepare names.
    for (int row = 0; row < rows; ++row)
        for (const std::string& step : plan.steps)
            commands.push_back({name.empty() ? step : std::string(), &plan.parameters, &parameters, row,
                                name.empty() ? Command::Once : Command::Prepared, name});
}

long countOfWritten(const std::vector<Postgres::Result>& results) {
    long out = 0;
    // Commands that don't count rows give an empty text here, which atol reads as 0.
    for (const Postgres::Result& result : results)
        if (PQntuples(result.get()) == 0)  // a function answers itself
            out += std::atol(PQcmdTuples(result.get()));
    return out;
}

// The last step of each run answers.
Server::Answers answersOf(const Plan& plan, const std::vector<Postgres::Result>& results) {
    Server::Answers out;
    // With two steps and two rows there are four results, and those at 1 and 3 answer. Each row of
    // parameters thus gets its own set of rows, even an empty one.
    for (size_t end = plan.steps.size(); plan.answers && end <= results.size(); end += plan.steps.size()) {
        const PGresult* result = results[end - 1].get();
        const auto rows = std::make_shared<Rows>(plan.columns);
        for (int row = 0; row < PQntuples(result); ++row) readRow(result, row, *rows);
        out.push_back(rows);
    }
    return out;
}

}  // namespace

// What the caller keeps for a plan between runs. Its end sends nothing: the name goes into a list
// that the next send turns into "deallocate". The list is shared, so it is still there when this
// outlives the server object.
struct PostgresServer::Prepared : Kept {
    explicit Prepared(std::shared_ptr<std::vector<std::string>> unused) : unused(std::move(unused)) {}
    ~Prepared() override {
        if (!name.empty()) unused->push_back(name);
    }
    std::shared_ptr<std::vector<std::string>> unused;
    std::string name;  // once it is prepared
    std::string check;
    bool hasRun = false;
};

// The tables ask their questions through send as well, so these obey the same queue, savepoints
// and locks as statements do.
PostgresServer::PostgresServer(const QString& address, const QString& user, const QString& password)
    : address_(address),
      user_(user),
      password_(password),
      session_(address, roleOf(installationName(address), user), password),
      tables_([this](const std::string& query) { return std::move(send({{query}}, 1).front()); }) {
    if (textOf(session_.run(comeIn).get(), 0, 0) != "t")
        throw Error(tsql::TimedOut, "此安装正在维护，请稍后再试。");
    const auto now = session_.run("select (extract(epoch from localtimestamp)*1000)::bigint");
    // The server's wall clock comes as if it were UTC, and then only the label changes, not the
    // digits. If the server shows 09:00 and this machine 08:58, the clock is 120000 ms ahead,
    // whatever the server's time zone.
    QDateTime clock = QDateTime::fromMSecsSinceEpoch(std::atoll(PQgetvalue(now.get(), 0, 0)), Qt::UTC);
    clock.setTimeSpec(Qt::LocalTime);
    setClockAhead(QDateTime::currentDateTime().msecsTo(clock));
}

PostgresServer::~PostgresServer() = default;

// Throws before anything is sent, so a refused plan leaves the transaction usable. Work tables
// pass the first two conditions, which apply only inside a transaction.
void PostgresServer::requireWritable(const Plan& plan) {
    const auto named = [](const std::string& name) { return "“" + QString::fromStdString(name) + "”"; };
    if (plan.writes.empty()) return;
    if (level_ > 0 && onlyWorkTables_ && !writesWorkTable(plan))
        throw Error(tsql::Refused, "此事务只能写工作表，不能写" + named(plan.target) + "。");
    if (level_ > 0 && !category_.isEmpty() && !writesWorkTable(plan) &&
        categoryOf(plan.target) != category_ && !isOfAllCategories(plan.target))
        throw Error(tsql::Refused,
                    "此事务只能写类别 " + category_ + " 的表，不能写" + named(plan.target) + "。");
    // Making a new table is the one change that an archive still takes.
    if (tables_.isArchive(plan.writes) && plan.change != Plan::Makes)
        throw Error(tsql::PermissionDenied, named(plan.writes) + "是存档数据库，只能查询，不能修改。");
}

// A transaction looks once. Work tables come and go with programs.
tsql::TablePtr PostgresServer::table(const std::vector<std::string>& path) {
    const auto [schema, name] = tables_.placeOf(path);
    if (schema == "tempdb") later(sweeping());
    tsql::TablePtr known = tables_.inSchema(schema, name);
    if (!known) return nullptr;
    Plan asked;
    asked.tables = {known};
    // Within a transaction the first look is enough, except for work tables.
    if (level_ > 0 && !tsql::isOfWork(schema) && seen_.contains(idOf(known))) return known;
    tables_.lookAgain(asked);
    if (known->stale) known = tables_.inSchema(schema, name);
    // "false" means looked at, but not yet held by a checked statement; only run sets it to true.
    // As emplace leaves an existing entry alone, a table that is held stays so.
    if (level_ > 0 && known) seen_.emplace(idOf(known), false);
    return known;
}

// Tests set the clock; else it's the server's.
void PostgresServer::tellTime() {
    const std::string time = fixedTime() ? fixedTime()->toString("yyyy-MM-dd HH:mm:ss").toStdString() : "";
    // Sent only when it differs from what the server was told last. After a failure or rollback
    // time_ is "?", which equals no time, so the setting goes out again: PostgreSQL takes back a
    // set_config whose transaction fails.
    if (std::exchange(time_, time) != time) later("select set_config('suite.time','" + time + "',false)");
}

// In a transaction after what undoes a failure, else before the lock.
void PostgresServer::tellPatience() {
    // Who already holds something keeps others waiting, so his own patience is cut to the usual
    // one.
    const int patience = holdsNothing() ? Patience::now() : std::min(Patience::now(), Patience::usual);
    if (std::exchange(patience_, patience) == patience) return;
    // For PostgreSQL a lock_timeout of 0 means no limit.
    const int limit = patience == Patience::endless ? 0 : patience;
    waiting_.insert(holdsNothing() ? waiting_.begin() : waiting_.end(),
                    "select set_config('lock_timeout','" + std::to_string(limit) + "',false)");
}

// "own" commands at the end are the caller's; what waits goes in front. In a transaction a failure undoes the
// statement alone.
std::vector<Postgres::Result> PostgresServer::send(std::vector<Postgres::Command> commands, size_t own) {
    session_.requireOpen();
    if (lost_) throw Error(tsql::Refused, "事务已经中断，必须先回滚。");
    // Must come before waiting_ is emptied below, or the names would stay prepared until a later
    // trip.
    for (const std::string& name : std::exchange(*unused_, {})) later("deallocate " + tsql::quoted(name));
    std::vector<Postgres::Command> all;
    tellPatience();
    const std::vector<std::string> first = std::exchange(waiting_, {});
    for (const std::string& text : first) all.push_back({text});
    // Marks where the queue ends. With three waiting commands, done = 2 means that the third of
    // them failed and done = 3 that the savepoint did; from 4 on the savepoint exists and can be
    // gone back to.
    const size_t front = all.size();
    if (level_ > 0) all.push_back({"savepoint s"});
    std::ranges::move(commands, std::back_inserter(all));
    if (level_ > 0) all.push_back({"release s"});
    size_t done = 0;
    const bool begins = std::exchange(unsent_, false);
    try {
        std::vector<Postgres::Result> results = session_.run(all, &done);
        // Skips the answer to "release s". One waiting command and two own ones in a transaction
        // give five results, of which the third and fourth are returned.
        const auto last = results.end() - (level_ > 0 ? 1 : 0);
        return {std::make_move_iterator(last - long(own)), std::make_move_iterator(last)};
    } catch (const Error& error) {
        // The failure may have undone both settings, so neither is taken as known any more.
        time_ = "?";
        patience_ = 0;
        // A cut session has lost its transaction. If the first trip ran out of patience in the
        // queue, where the locks stand, the transaction can start over. Any other failure up to
        // the savepoint leaves nothing to go back to, so the whole transaction is lost. Behind it,
        // going back to "s" is enough, and that waits for the next trip.
        if (session_.isBroken())
            lost_ = level_ > 0;
        else if (begins && done <= front && error.number() == tsql::TimedOut)
            beginAgain(first);
        else if (level_ > 0 && done <= front)
            lost_ = true;
        else if (level_ > 0)
            later("rollback to s"), later("release s");
        throw;
    }
}

// Another program has the lock: nothing has begun, and the next statement tries anew.
void PostgresServer::beginAgain(const std::vector<std::string>& commands) {
    session_.run("rollback");
    // Keeps "begin" and what followed it, the locks among them. The level stays as it was, so the
    // caller is still in its transaction and may simply repeat the statement.
    waiting_.assign(std::ranges::find(commands, "begin"), commands.end());
    unsent_ = true;
}

// Locks, and names of work tables whose programs have ended.
std::vector<Postgres::Command> PostgresServer::commandsBefore(const Plan& plan, qint64 connection) const {
    std::vector<Postgres::Command> out;
    const auto add = [&](const std::string& text) { out.push_back({text}); };
    // Inside a transaction begin or beginCategory has queued the locks already. Outside, they last
    // as long as the trip, whose commands succeed or fail together.
    if (level_ == 0 && !plan.writes.empty() && !writesWorkTable(plan)) {
        const QString category = categoryOf(plan.target);
        if (isOfAllCategories(plan.target))
            add(sharedLock);
        else if (category.isEmpty())
            add(officeLock);
        else
            for (const std::string& lock : locksOf(category)) add(lock);
    }
    // Such a transaction began without the office's lock, so a plan that locks something has to
    // fetch it now.
    if (level_ > 0 && !plan.locks.empty() && onlyWorkTables_) add(officeLock);
    if (plan.asksWorkTables) add(sweeping());
    if (plan.writes == "tempdb" && changesTables(plan))
        add(std::string(plan.change == Plan::Makes ? "select suite.own(" : "select suite.sweep(") +
            tsql::literal(plan.target) + "," + std::to_string(connection) + ")");
    return out;
}

// What runs a second time, or for several rows.
void PostgresServer::prepare(const Plan& plan, const Rows& parameters, int rows, Prepared& prepared,
                             std::vector<Postgres::Command>& commands) {
    // A single row isn't prepared the first time but is the second; five rows are at once. Without
    // rows nothing would use the name.
    const bool isWorthIt = std::exchange(prepared.hasRun, true) ? rows > 0 : rows > 1;
    if (!isWorthIt || !prepared.name.empty() || plan.steps.size() > 1 || changesTables(plan)) return;
    // The counter only grows, so a new name can't meet an old one that still waits to be
    // deallocated.
    prepared.name = "p" + std::to_string(++prepared_);
    commands.push_back(
        {plan.steps.front(), &plan.parameters, &parameters, 0, Postgres::Command::Prepare, prepared.name});
}

// The keys of a table of persons had none so far. It gets other indexes, which the planner doesn't know yet.
void PostgresServer::takeCapitals(const Plan& plan) {
    send({{"select suite.take_capitals(" + tsql::literal(plan.writes) + "," + tsql::literal(plan.target) +
           ")"},
          {countingOf(plan)}},
         2);
}

// What a transaction has used stays as it is: others wait with their changes.
bool PostgresServer::isHeld(const Plan& plan) const {
    return level_ > 0 && std::ranges::all_of(tablesOf(plan), [this](const PostgresTable* table) {
               // An entry that is still false isn't enough: table() has looked, but no checked
               // statement has used the table in this transaction.
               const auto seen = seen_.find(table->id);
               return tsql::isOfWork(table->schema) || (seen != seen_.end() && seen->second);
           });
}

// Did a plan fail because another program has changed its tables?
void PostgresServer::throwIfOutdated(const Plan& plan) {
    // PostgreSQL reports 0A000 when a prepared statement would now give other columns. For plans
    // that change tables only these two states lead to a new look; any other failure is their own.
    const bool isTold = session_.state() == Postgres::outdated || session_.state() == "0A000";
    if (changesTables(plan) && !isTold) return;
    tables_.lookAgain(plan);
    if (std::ranges::any_of(plan.tables, [](const auto& table) { return table->stale; })) throw Outdated();
}

Server::Answers PostgresServer::run(const Plan& plan, std::unique_ptr<Kept>& kept, const Rows& parameters,
                                    qint64 connection) {
    endIfStopped();
    requireWritable(plan);
    tellTime();
    // The caller has to hand back the same object with the same plan, since the prepared name and
    // the check in it belong to that plan.
    if (!kept) kept = std::make_unique<Prepared>(unused_);
    auto& prepared = static_cast<Prepared&>(*kept);

    // All of this is one trip.
    std::vector<Postgres::Command> commands = commandsBefore(plan, connection);
    // A plan without parameters runs once. One that has parameters but got no rows runs no step at
    // all, though the commands before it still go out.
    const int rows = parameters.columns().empty() ? 1 : parameters.count();
    const bool together = rows > 1 && goesInLists(plan);
    if (!together) {
        // Filling one table row by row would otherwise have it analyzed again and again between
        // the inserts.
        countFilled(plan.change == Plan::Inserts ? countingOf(plan) : "");
        prepare(plan, parameters, rows, prepared, commands);
    }
    // Counted after locks and preparation, so that the results which come back start with the
    // first step.
    const size_t before = commands.size();
    if (together)
        commands.push_back({textWithLists(plan), &plan.parameters, &parameters, 0, Postgres::Command::Lists});
    else
        addSteps(plan, parameters, rows, prepared.name, commands);
    const size_t steps = commands.size() - before;
    // Plans beyond Makes go without the check, and so do tables that this transaction holds
    // already.
    const bool isChecked = plan.change <= Plan::Makes && !isHeld(plan);
    if (isChecked) {
        if (prepared.check.empty()) prepared.check = checkOf(shapesOf(plan));
        if (!prepared.check.empty()) commands.push_back({prepared.check});
    }

    const size_t own = commands.size() - before;
    std::vector<Postgres::Result> results;
    try {
        results = send(std::move(commands), own);
    } catch (const Error& error) {
        // Has to happen before the reset: the destructor would queue a "deallocate" for the name,
        // and that fails when the statement doesn't exist.
        prepared.name.clear();  // perhaps it never came into being
        kept.reset();
        // Impatience says nothing about the tables, and a lost or cut session can't be asked about
        // them.
        if (error.number() == tsql::TimedOut || lost_ || session_.isBroken()) throw;
        // The statement isn't repeated here. If the tables now count as stale, Outdated replaces
        // the error; else the first error goes on to the caller.
        if (session_.state() == Postgres::firstCapital) takeCapitals(plan);
        throwIfOutdated(plan);
        throw;
    }
    // Drops the answer of the check, which would otherwise be taken for one of a step.
    results.resize(steps);
    // The check has passed and the transaction holds the tables until its end, so later plans on
    // them need none.
    if (isChecked && level_ > 0)
        for (const PostgresTable* table : tablesOf(plan)) seen_[table->id] = true;
    noteTables(plan, results);
    const long written = plan.writes.empty() ? 0 : countOfWritten(results);
    written_ += written;
    // A table that was made without rows still counts, since its former numbers must go.
    if (written > 0 || plan.change == Plan::Makes) noteFilling(plan, written);
    return answersOf(plan, results);
}

void PostgresServer::noteTables(const Plan& plan, const std::vector<Postgres::Result>& results) {
    if (!changesTables(plan)) return;
    tables_.forget(plan.writes, plan.target);
    // An answer with two columns describes the new table, which saves asking for it.
    if (plan.change == Plan::Makes && PQnfields(results.front().get()) == 2)
        tables_.know(plan.writes, plan.target, results.front().get());
    // In a transaction the change isn't final yet: commit keeps it, rollback forgets it.
    if (level_ == 0) tables_.keepChanged();
}

// A table that was just filled counts as empty until somebody looks, and joins go row by row.
void PostgresServer::noteFilling(const Plan& plan, long rows) {
    constexpr long least = 500;
    const std::string table = tsql::storedTable(plan.writes, plan.target);
    const auto known = std::ranges::find(plan.tables, plan.target, [](const auto& t) { return t->name; });
    const long before = known == plan.tables.end() ? 0 : static_cast<const PostgresTable&>(**known).rows;
    // Only the first time does the planner's number serve as the start; afterwards the sums kept
    // here go on. "counted" is the number at the last analyze that was asked for.
    Filling& filling = fillings_.try_emplace(table, Filling{before, before}).first->second;
    if (plan.change == Plan::Makes) filling = {};
    // Deleting asks for no analyze by itself, but the lower number counts at the next insert or
    // update.
    if (plan.change == Plan::Deletes) {
        filling.rows = std::max(0L, filling.rows - rows);
        return;
    }
    // An update leaves as many rows as there were, but to the planner the former ones count until the commit.
    filling.rows += plan.change == Plan::Updates ? rows / 10 : rows;
    // For a few persons in a new work table it would read everybody's rows. What was emptied and filled again
    // is as the planner knows it.
    const bool isNew = writesWorkTable(plan) && filling.counted <= 0;
    // With 100 counted rows, 25 to 599 are alike; with 2000 it is 500 to 3999. Small tables thus
    // need 500 more rows, large ones have to double.
    const bool isAlike = filling.rows < filling.counted + std::max(least, filling.counted) &&
                         filling.rows >= filling.counted / 4;
    if (!isNew && isAlike) return;
    // The next analyze is measured from here, so a growing table is analyzed more and more rarely.
    filling.counted = filling.rows;
    uncounted_.insert(countingOf(plan));
}

// While rows go on coming in, nobody reads them.
void PostgresServer::countFilled(const std::string& growing) {
    // Takes out the command for the table that is being filled, queues the others for the next
    // trip and puts this one back for later.
    const bool isWaiting = uncounted_.erase(growing) > 0;
    for (const std::string& command : std::exchange(uncounted_, {})) later(command);
    if (isWaiting) uncounted_.insert(growing);
}

void PostgresServer::read(const Plan& plan, const Rows& parameters,
                          const std::function<void(const Rows&)>& portion) {
    tellTime();
    countFilled();
    static int number = 0;
    const std::string cursor = "c" + std::to_string(++number);
    // Each fetch is a trip of its own. Outside a transaction a cursor would end with the trip that
    // declares it, unless it is declared "with hold".
    const std::string open = "declare " + cursor + " cursor " + (level_ > 0 ? "" : "with hold ") + "for ";
    send({{open + plan.steps.back(), &plan.parameters, &parameters, 0}}, 1);
    // A table in use can't be changed, and what was found takes room until then.
    const auto closed = qScopeGuard([&] { later("close " + cursor); });
    // 4500 rows come as 2000, 2000 and 500, and the short portion ends the loop. With exactly 4000
    // a third fetch finds nothing, and "portion" isn't called for it.
    for (bool more = true; more;) {
        endIfStopped();
        const auto result = std::move(send({{"fetch 2000 from " + cursor}}, 1).front());
        Rows rows(plan.columns);
        for (int row = 0; row < PQntuples(result.get()); ++row) readRow(result.get(), row, rows);
        more = rows.count() == 2000;
        if (rows.count() > 0) portion(rows);
    }
}

// A view changes with its tables.
QString PostgresServer::versionOf(const std::string& schema, const QStringList& tables) {
    // Names that aren't known are asked about all the same. The set sorts them and drops
    // duplicates, so the order in "tables" makes no difference.
    Plan known;
    std::set<std::string> asked;
    for (const QString& table : tables)
        if (const auto found = tables_.inSchema(schema, table.toStdString()))
            known.tables.push_back(found);
        else
            asked.insert(table.toStdString());
    // A view is left out itself; the tables that the plan lists with it stand for it.
    for (const PostgresTable* each : tablesOf(known))
        if (!each->view) asked.insert(each->name);
    std::string names;
    for (const std::string& name : asked) names += (names.empty() ? "" : ",") + tsql::literal(name);
    const auto version = std::move(
        send({{"select suite.version_of(" + tsql::literal(schema) + ",array[" + names + "])"}}, 1).front());
    return QString::fromStdString(textOf(version.get(), 0, 0));
}

// --- transactions ---

int PostgresServer::begin(bool onlyWorkTables) {
    if (lost_) throw Error(tsql::Refused, "事务已经中断，必须先回滚。");
    // Inner levels are savepoints named after their depth. They keep the rules of the outermost
    // level, whatever "onlyWorkTables" says here.
    if (++level_ > 1) {
        later("savepoint level" + std::to_string(level_));
        return level_;
    }
    onlyWorkTables_ = onlyWorkTables;
    category_.clear();
    // Nothing is sent yet: a transaction that ends without a statement costs no trip and never
    // waits for a lock.
    later("begin");
    if (!onlyWorkTables) later(officeLock);
    unsent_ = true;
    return level_;
}

int PostgresServer::beginCategory(const QString& category) {
    // At the outermost level "true" keeps begin from queuing the office's lock, and the lines
    // below put the category's locks and rules in its place. Inside another transaction the outer
    // rules stay.
    if (begin(level_ == 0) > 1) return level_;
    onlyWorkTables_ = false;
    category_ = category.toUpper();
    for (const std::string& lock : locksOf(category_)) later(lock);
    return level_;
}

void PostgresServer::commit(int level) {
    session_.requireOpen();
    // A level above the current one was rolled back already, so its work can't be kept.
    if (level > level_ || lost_) throw Error(tsql::Refused, "操作已经中断，数据没有写入。请再做一次。");
    if (level > 1) {
        later("release level" + std::to_string(level));
        // Levels that are still open inside this one end with it, as PostgreSQL releases later
        // savepoints together with an earlier one.
        level_ = level - 1;
        return;
    }
    if (unsent_) return undo();
    // Before the queue is taken, so that the last analyze commands travel in the same trip as
    // "commit".
    countFilled();
    std::vector<Postgres::Command> all;
    for (std::string& text : std::exchange(waiting_, {})) all.push_back({std::move(text)});
    seen_.clear();
    all.push_back({"commit"});
    std::vector<Postgres::Result> results;
    try {
        results = session_.run(all);
    } catch (const Error&) {
        // The level stays, so that the caller still has to roll back, which clears this state.
        lost_ = true;
        throw;
    }
    level_ = 0;
    // PostgreSQL answers the commit of a failed transaction with "ROLLBACK" and no error, so only
    // the answer's words tell whether the data was written.
    if (std::string_view(PQcmdStatus(results.back().get())) != "COMMIT")
        throw Error(tsql::Refused, "操作已经中断，数据没有写入。请再做一次。");
    tables_.keepChanged();
}

// Nothing has reached the server yet.
void PostgresServer::undo() {
    // What was queued before "begin", such as closing a cursor, doesn't belong to the transaction
    // and stays. Call this only while unsent_ holds.
    const auto begin = std::ranges::find(waiting_, "begin");
    waiting_.erase(begin, waiting_.end());
    time_ = "?";
    level_ = 0;
    unsent_ = false;
}

// When the way to the server was cut, it has done by itself what ends something here.
void PostgresServer::unlessBroken(const std::function<void()>& step) {
    try {
        step();
    } catch (const Error&) {
        if (!session_.isBroken()) throw;
    }
}

void PostgresServer::rollback(int level) {
    if (level > level_) return;  // an outer level went back already
    time_ = "?";
    patience_ = 0;
    // Also for an inner level: going back to a savepoint frees the locks taken since, so tables
    // must be checked anew.
    seen_.clear();
    uncounted_.clear();
    // In a lost transaction an inner level sends nothing; lost_ remains until the outermost level
    // rolls back.
    if (level > 1 && !lost_) {
        later("rollback to level" + std::to_string(level));
        later("release level" + std::to_string(level));
    } else if (level == 1 && unsent_) {
        undo();
    } else if (level == 1) {
        // The queue belongs to the failed transaction. All state is set before the trip, so it is
        // right even if the rollback throws.
        waiting_.clear();
        lost_ = false;
        level_ = 0;
        unlessBroken([&] { session_.run("rollback"); });
    }
    level_ = level - 1;
    tables_.forgetChanged();
    if (level_ == 0) tables_.keepChanged();
}

// --- who is here ---

// Drops the work tables of connections that have ended.
std::string PostgresServer::sweeping() const {
    std::string mine;
    for (const qint64 number : connections_) mine += (mine.empty() ? "" : ",") + std::to_string(number);
    return "select suite.sweep('{" + mine + "}')";
}

qint64 PostgresServer::enter() {
    // Shifting leaves 62 bits, so the number lies between 1 and 2^62: never 0 and never negative
    // as a bigint.
    const qint64 number = qint64(QRandomGenerator::system()->generate64() >> 2) + 1;
    // The lock belongs to the session, so the server frees it by itself when the program dies. The
    // number joins connections_ only once the lock is held.
    send({{"select pg_advisory_lock(" + std::to_string(number) + ")"}, {sweeping()}}, 1);
    connections_.insert(number);
    return number;
}

void PostgresServer::leave(qint64 connection) {
    const std::string unlock = "select pg_advisory_unlock(" + std::to_string(connection) + ")";
    // Before sweeping() builds its list, which must no longer name this connection.
    connections_.erase(connection);
    if (!lost_) unlessBroken([&] { send({{unlock}, {sweeping()}}, 1); });
}

// --- administration ---

// A program reads, and writes, its own copy of a file that belongs to the installation. After a change there
// it takes a new one.
QString PostgresServer::file(const QString& name) {
    const std::string wanted = " from suite.files where name=" + quotedText(name);
    // The folder's name comes from the file's mark and the address, so another installation or a
    // new mark leads to another folder and thus to a fresh copy.
    const auto mark =
        std::move(send({{"select md5(mark||" + quotedText(address_) + ")" + wanted}}, 1).front());
    if (PQntuples(mark.get()) == 0) throw Error(tsql::NotReached, "找不到文件：" + name);
    const QString path = QStandardPaths::writableLocation(QStandardPaths::GenericCacheLocation) +
                         "/wagesuite/" + QString::fromStdString(textOf(mark.get(), 0, 0)) + "/" + name;
    // An existing copy isn't compared with the server's content, so what the program wrote into it
    // stays.
    if (QFile::exists(path)) return path;
    QDir().mkpath(path.section('/', 0, -2));
    const auto content = std::move(send({{"select content" + wanted}}, 1).front());
    // Nobody finds half a file.
    files::writeFile(path, bytesOf(content.get(), 0, 0));
    return path;
}

void PostgresServer::createDatabase(const QString& name, Use use) {
    send({{"select suite.make_database(" + quotedText(name) + (use == Use::Working ? ",true)" : ",false)")}},
         1);
}

bool PostgresServer::isArchive(const QString& database) {
    const auto working = std::move(
        send({{"select working from suite.databases where schema=lower(" + quotedText(database) + ")"}}, 1)
            .front());
    // A database that isn't in the list doesn't count as an archive.
    return PQntuples(working.get()) > 0 && textOf(working.get(), 0, 0) == "f";
}

bool PostgresServer::mayWrite(const QString& table) {
    const auto answer = std::move(
        send({{"select suite.may_write(suite.functions_for(" + quotedText(table) + "))"}}, 1).front());
    return textOf(answer.get(), 0, 0) == "t";
}

bool PostgresServer::isAlone() {
    return textOf(send({{"select suite.is_alone()"}}, 1).front().get(), 0, 0) == "t";
}

bool PostgresServer::isPasswordOf(const QString& user, const QString& password) {
    // The password of this session's own user is known, which saves opening another session.
    if (user.compare(user_, Qt::CaseInsensitive) == 0 && password == password_) return true;
    try {
        // Opening a session is the test, and it closes at once. Only a refused login means a wrong
        // password; other failures, such as an unreachable server, go on to the caller.
        const Postgres asked(address_, roleOf(installationName(address_), user), password);
        return true;
    } catch (const Error& error) {
        if (error.number() != tsql::LoginFailed) throw;
        return false;
    }
}

bool PostgresServer::hasLogin(const QString& user) {
    const auto found = std::move(send({{"select suite.has_login(" + quotedText(user) + ")"}}, 1).front());
    return textOf(found.get(), 0, 0) == "t";
}

void PostgresServer::storePassword(const QString& user, const QString& password) {
    const std::string verifier = session_.encrypted(password, roleOf(installationName(address_), user));
    send({{"select suite.store_login(" + quotedText(user) + "," + tsql::literal(verifier) + ")"}}, 1);
    // Else isPasswordOf would go on accepting the former password for this user.
    if (user.compare(user_, Qt::CaseInsensitive) == 0) password_ = password;
}

void PostgresServer::removeLogin(const QString& user) {
    send({{"select suite.remove_login(" + quotedText(user) + ")"}}, 1);
}

}  // namespace ado
