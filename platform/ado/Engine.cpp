/*
 * Turns SQL texts into results: a text is parsed into units, a unit is translated into a plan when
 * it is first needed, and the server runs that plan with the packed parameters. Parsed texts stay
 * in a list ordered by last use together with their plans, so a repeated text skips both steps
 * until one of its tables turns stale. Public work goes through asOwn, which puts the connection's
 * schema in place for its duration. Blocks, conditions, calls and nested texts are resolved here,
 * and a nested text comes back in through run. Cache and current schema belong to all connections
 * of an engine, which therefore have to take turns.
 */
#include "ado/Engine.h"

#include <unistd.h>

#include <QDir>
#include <algorithm>
#include <array>
#include <map>
#include <span>

#include "ado/Parameters.h"
#include "ado/Patience.h"
#include "ado/PostgresServer.h"
#include "ado/Rows.h"
#include "ado/SqliteServer.h"

namespace ado {

using tsql::Code;
using tsql::Plan;
using tsql::Statement;

namespace {

// Once a 601st batch is kept, the one unused for longest goes.
constexpr size_t keptBatches = 600;
constexpr size_t longestKept = 8000;  // bytes; longer texts carry lists of keys and hardly come again

bool isStale(const Plan& plan) {
    return std::ranges::any_of(plan.tables, [](const tsql::TablePtr& table) { return table->stale; });
}

// Finds the twin of a statement in a newly parsed tree by kind and position, going depth first
// through bodies and else branches. This works because the same text parses to the same positions;
// null when there is no twin.
tsql::StatementPtr statementAt(const std::vector<tsql::StatementPtr>& statements, const Statement& wanted) {
    for (const tsql::StatementPtr& statement : statements) {
        if (statement->kind == wanted.kind && statement->position == wanted.position) return statement;
        if (const auto found = statementAt(statement->body, wanted)) return found;
        if (const auto found = statementAt(statement->otherwise, wanted)) return found;
    }
    return nullptr;
}

}  // namespace

// One statement with its plan and what the server keeps for it between runs. The units of a block
// or an "if" mirror the nesting of the statements, so an inner statement is translated when
// control first reaches it.
struct Engine::Unit {
    explicit Unit(tsql::StatementPtr statement) : statement(std::move(statement)) {
        // The parameter of the same name has been moved from by now, hence "this".
        for (const auto& inner : this->statement->body) body.emplace_back(inner);
        for (const auto& inner : this->statement->otherwise) otherwise.emplace_back(inner);
    }

    tsql::StatementPtr statement;
    bool translated = false;
    Plan plan;
    std::unique_ptr<Server::Kept> kept;
    std::vector<Unit> body, otherwise;
};

// A parsed text for one combination of parameter types. The text is kept because a new translation
// has to parse it again.
struct Engine::Batch {
    std::string text;
    std::vector<Code> codes;
    std::vector<Unit> units;
};

// What one run carries through the units. It mostly holds references, so the batch and the rows
// must outlive it.
struct Engine::Running {
    Connection& connection;
    Batch& batch;
    const Rows& parameters;     // a row, or many for a single write
    const QVariantList& given;  // the row as it came
    std::vector<Recordset> results;
};

Engine::Engine(std::unique_ptr<Server> server) : server_(std::move(server)) {}

// The map holds weak pointers: an engine ends with its last connection, and the next one to come
// makes a new one. The canonical path lets two spellings of a folder, or a link to it, share an
// engine.
std::shared_ptr<Engine> Engine::ofInstallation(const QString& folder) {
    static std::map<QString, std::weak_ptr<Engine>> open;
    const QString path = QDir(folder).canonicalPath();
    // The path is empty when the folder doesn't exist. An empty name needs its own test, because
    // QDir takes it for the current directory.
    if (path.isEmpty() || folder.isEmpty()) throw Error(tsql::NotReached, "找不到服务器文件夹：" + folder);
    std::shared_ptr<Engine> engine = open[path].lock();
    if (!engine)
        open[path] = engine = std::shared_ptr<Engine>(new Engine(std::make_unique<SqliteServer>(path)));
    return engine;
}

std::shared_ptr<Engine> Engine::ofLogin(const Login& login) {
    if (!isServerAddress(login.server)) return ofInstallation(login.server);
    static std::map<QStringList, std::weak_ptr<Engine>> open;
    // A process that was forked has no part in the sessions of the first one.
    std::weak_ptr<Engine>& known = open[{login.server, login.user.toLower(), QString::number(getpid())}];
    std::shared_ptr<Engine> engine = known.lock();
    // A dead session is replaced in the map for newcomers; connections that still hold the old
    // engine keep it.
    if (!engine || !engine->server().isAlive())
        known = engine = std::shared_ptr<Engine>(
            new Engine(std::make_unique<PostgresServer>(login.server, login.user, login.password)));
    return engine;
}

// Not entered in any map: opening the same file twice gives two engines.
std::shared_ptr<Engine> Engine::ofFile(const QString& path, Connection::Access access) {
    return std::shared_ptr<Engine>(new Engine(std::make_unique<SqliteServer>(path, access)));
}

std::shared_ptr<Engine::Batch> Engine::batch(const std::string& text, const std::vector<Code>& codes) {
    // The key holds whatever changes the meaning of the text: default schema, borrowed and
    // replaced tables, parameter types. The same select asked from two databases, or once with a
    // number and once with a string, thus gets two batches. Anything new that influences a
    // translation must go in here too.
    std::string key = server_->tables().own;
    key += '\0';
    for (const auto& [name, schema] : server_->tables().borrowed) key += name + ">" + schema + ",";
    for (const auto& [name, work] : server_->tables().replaced) key += name + ">" + work + ",";
    for (Code code : codes) key += char(int(code) & 0xff);
    key += '\0';
    key += text;
    const auto found = batches_.find(key);
    if (found != batches_.end()) {
        // Splicing moves the entry to the front without invalidating iterators, so those stored in
        // batches_ stay good.
        recent_.splice(recent_.begin(), recent_, found->second);
        return found->second->second;
    }
    // Shared, because a nested text may push this batch out of the cache while it is still
    // running.
    auto made = std::make_shared<Batch>(Batch{text, codes, {}});
    for (const tsql::StatementPtr& statement : tsql::parse(made->text)) made->units.emplace_back(statement);
    // A long text is parsed anew at each use and doesn't push out shorter ones.
    if (text.size() > longestKept) return made;
    recent_.emplace_front(key, made);
    batches_[key] = recent_.begin();
    if (recent_.size() > keptBatches) {
        batches_.erase(recent_.back().first);
        recent_.pop_back();
    }
    return made;
}

// Names without a database mean that of the connection.
template <typename Work>
auto Engine::asOwn(const Connection& connection, Work work) {
    // After the transaction broke, everything is refused until a rollback, so that no later
    // statement runs as if the earlier ones still counted.
    if (server_->isLost()) throw Error(tsql::Refused, "事务已经中断，必须先回滚。");
    // The destructor puts the former schema back even when the work throws. Nested runs depend on
    // this: a procedure or an inner text returns to the schema of its caller.
    struct Restore {
        std::string& own;
        std::string before;
        ~Restore() { own = before; }
    } restore{server_->tables().own, std::exchange(server_->tables().own, connection.own_)};
    try {
        return work();
    } catch (const tsql::Error& error) {
        // A refused statement is the fault of whoever wrote it; other errors are worded for the
        // user.
        throw Error(error.number, QString::fromStdString(error.text),
                    error.number == tsql::Refused ? Error::Makers : Error::Users);
    }
}

std::vector<Recordset> Engine::run(Connection& connection, const std::string& text,
                                   const QVariantList& parameters) {
    return asOwn(connection, [&] {
        const std::span row(&parameters, 1);
        const std::shared_ptr<Batch> found = batch(text, codesOf(row));
        const Rows values = packed(row);
        Running running{connection, *found, values, parameters, {}};
        runUnits(running, found->units);
        return std::move(running.results);
    });
}

std::optional<Engine::Results> Engine::runForAll(Connection& connection, const std::string& text,
                                                 const std::vector<QVariantList>& rows) {
    const std::vector<Code> codes = codesOf(rows);
    // No common types, no single translation: the caller learns that nothing was done and may go
    // row by row.
    if (codes.empty()) return {};
    return runForAll(connection, text, codes, packed(rows));
}

std::optional<Engine::Results> Engine::runForAll(Connection& connection, const std::string& text,
                                                 const std::vector<Code>& codes, const Rows& rows) {
    return asOwn(connection, [&]() -> std::optional<Results> {
        const std::shared_ptr<Batch> found = batch(text, codes);
        constexpr std::array possible{Statement::Query, Statement::Insert, Statement::Update,
                                      Statement::Delete};
        if (found->units.size() > 1 ||
            std::ranges::find(possible, found->units.front().statement->kind) == possible.end())
            return {};
        // The row as it came can stay empty, since it is read for calls and nested texts, which
        // were turned away above.
        Running running{connection, *found, rows, {}, {}};
        runUnits(running, found->units);
        return std::move(running.results);
    });
}

std::optional<QStringList> Engine::columns(Connection& connection, const std::string& table) {
    return asOwn(connection, [&]() -> std::optional<QStringList> {
        const std::vector<std::string> path = tsql::pathOf(table);
        tsql::TablePtr found;
        try {
            found = server_->table(path);
        } catch (const tsql::Error&) {  // a database that nobody has has no tables
        }
        // Nothing means that there is no such table, unlike an empty list of columns.
        if (!found) return {};
        QStringList out;
        for (const tsql::Column& column : found->columns) out << QString::fromStdString(column.name);
        return out;
    });
}

void Engine::read(Connection& connection, const std::string& query, const QVariantList& parameters,
                  const std::function<void(const Rows&)>& portion) {
    asOwn(connection, [&] {
        const std::span row(&parameters, 1);
        const std::shared_ptr<Batch> found = batch(query, codesOf(row));
        const Rows values = packed(row);
        Running running{connection, *found, values, parameters, {}};
        Unit& unit = found->units.front();
        if (!unit.translated) translate(running, unit);
        // The plan may come from an earlier use, so the server looks at it again before staleness
        // is judged. The order matters: asked first, isStale would go by old knowledge.
        server_->lookAgain(unit.plan);
        if (isStale(unit.plan)) translate(running, unit);
        if (found->units.size() > 1 || !unit.plan.answers) throw Error(tsql::Refused, "这里只能写一个查询。");
        server_->read(unit.plan, values, portion);
    });
}

void Engine::write(Connection& connection, const std::string& text, const Rows& rows) {
    if (const std::vector<Code> codes = codesOf(rows); !codes.empty()) {
        runForAll(connection, text, codes, rows);
        return;
    }
    // Some column has values of several kinds: row by row, each has types of its own.
    for (int row = 0; row < rows.count(); ++row) {
        const Rows one = rows.only(row);
        runForAll(connection, text, codesOf(one), one);
    }
}

void Engine::runUnits(Running& running, std::vector<Unit>& units) {
    for (Unit& unit : units) runUnit(running, unit);
}

void Engine::runUnit(Running& running, Unit& unit) {
    switch (unit.statement->kind) {
        case Statement::Block: return runUnits(running, unit.body);
        case Statement::Call: return call(running, unit);
        // Parameters count from 1 and the list from 0, so parameter 1 is entry 0. The inner text
        // gets no parameters of its own.
        case Statement::ExecuteText: {
            const tsql::Expression& given = *unit.statement->values[0][0];
            const QString text = given.kind == tsql::Expression::Parameter
                                     ? running.given.value(given.number - 1).toString()
                                     : QString::fromStdString(given.text);
            for (Recordset& result : run(running.connection, text.toStdString(), {}))
                running.results.push_back(result);
            return;
        }
        case Statement::If: {
            // The test is run as a plan that answers one cell. A whole number other than 0 takes
            // the body; 0 or a cell of another kind, such as null, takes the else branch.
            const std::shared_ptr<const Rows> answer = runPlan(running, unit).front();
            const Rows::Cell& cell = answer->cell(0, 0);
            return runUnits(running, cell.kind == Rows::Whole && cell.whole ? unit.body : unit.otherwise);
        }
        default:
            for (const std::shared_ptr<const Rows>& rows : runPlan(running, unit))
                running.results.push_back(Recordset(rows));
    }
}

void Engine::translate(Running& running, Unit& unit) {
    const Batch& batch = running.batch;
    if (unit.translated) {
        // Binding has changed the tree: take a fresh one from the same place.
        unit.kept.reset();
        unit.translated = false;
        unit.statement = statementAt(tsql::parse(batch.text), *unit.statement);
    }
    const bool test = unit.statement->kind == Statement::If;
    // Set before the work, not after: if translating throws, the tree may be half bound, and the
    // next attempt must fetch a fresh one. The emptied plan has no steps, which makes runPlan
    // translate again.
    unit.translated = true;
    unit.plan = {};
    unit.plan = test ? tsql::translateTest(batch.text, *unit.statement, server_->tables(), batch.codes,
                                           server_->dialect())
                     : tsql::translate(batch.text, *unit.statement, server_->tables(), batch.codes,
                                       server_->dialect());
}

void Engine::checkRight(const Running& running, const Plan& plan) const {
    const auto& guard = running.connection.guard_;
    // An empty guard allows everything, and plans that don't change rows aren't asked about.
    if (!guard || plan.change < Plan::Inserts || plan.change > Plan::Deletes) return;
    // The distance from Inserts becomes the kind of write: an insert gives 0, which is
    // Connection::Insert. Both enums must therefore keep the same order.
    const auto kind = Connection::Write(plan.change - Plan::Inserts);
    const QString table = QString::fromStdString(plan.target);
    if (!guard(table, kind)) throw Error(tsql::PermissionDenied, "您没有对指标集 " + table + " 的操作权限！");
}

// Translation and the question of rights lie inside the repeated part, so a further try works with
// current tables and asks the guard again.
Server::Answers Engine::runPlan(Running& running, Unit& unit) {
    for (int tries = 0;; ++tries) {
        try {
            return patiently(server_->holdsNothing(), [&] {
                if (!unit.translated || unit.plan.steps.empty() || isStale(unit.plan))
                    translate(running, unit);
                checkRight(running, unit.plan);
                return server_->run(unit.plan, unit.kept, running.parameters, running.connection.number_);
            });
        } catch (const Outdated&) {
            // Tries 0, 1 and 2 may be followed by another; the fourth failure is reported.
            if (tries > 2) throw Error(tsql::TimedOut, "其他程序正在修改表结构，请稍后再试。");
        } catch (const Error& error) {
            // An update can collide halfway though its end result wouldn't, as when 1 becomes 2
            // before the old 2 has become 3. It is then run once more with keysLast set; a second
            // collision is passed on, because the flag is already there.
            const bool keysMet = error.number() == tsql::DuplicateKey && unit.plan.change == Plan::Updates;
            if (!keysMet || server_->isLost() || unit.statement->keysLast) throw;
            // A unit for this one run: the cached one stays unmarked and starts the ordinary way
            // next time.
            Unit again(statementAt(tsql::parse(running.batch.text), *unit.statement));
            again.statement->keysLast = true;
            return runPlan(running, again);
        }
    }
}

// Arguments are constants or parameters: a procedure is called, not computed.
void Engine::call(Running& running, Unit& unit) {
    QVariantList arguments;
    for (const tsql::ExpressionPtr& given : unit.statement->values[0]) {
        const tsql::Expression& value = *given;
        const QString text = QString::fromStdString(value.text);
        switch (value.kind) {
            case tsql::Expression::Null: arguments << QVariant(); break;
            case tsql::Expression::Parameter: arguments << running.given.value(value.number - 1); break;
            case tsql::Expression::Value:
                // Literals arrive as text. Whole numbers become 64-bit integers, other numbers
                // doubles, and the rest stays a string.
                if (value.type.isNumber())
                    arguments << (value.type.family() == tsql::Family::Whole ? QVariant(text.toLongLong())
                                                                             : QVariant(text.toDouble()));
                else
                    arguments << text;
                break;
            default: throw Error(tsql::Refused, "存储过程的参数只能是常量。");
        }
    }
    QStringList path;
    for (const std::string& part : unit.statement->target) path << QString::fromStdString(part);
    const Recordset result = running.connection.Call(path.join('.'), arguments);
    // A procedure without an answer returns a closed recordset, which adds nothing to the results.
    if (result.State()) running.results.push_back(result);
}

}  // namespace ado
