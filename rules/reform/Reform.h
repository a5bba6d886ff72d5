#pragma once

#include <QMap>
#include <functional>
#include <memory>
#include <optional>
#include <string_view>

#include "common/Rights.h"

namespace standards {
class Standards;
}

// The wage reform of July 2006: everybody's former wage became a new one, by post, grade, step or scale.
namespace reform {

// What programs do differently with the same run.
struct Options {
    // Rules beside the tables: army cadres, education, placed high or low.
    bool specialRules = true;
    // The reform ends here: result sets are filled, the order gets its officer, the person no longer waits.
    bool settles = true;
    // "0401" is another education than "04".
    bool wholeEducation = false;
    // Somebody comes from elsewhere, whether he was reformed before or not: his years are counted anew, his
    // order has the kind of his main record, and the wage record tells what he gained. An army cadre keeps
    // the post by which he was reformed.
    bool newcomer = false;
    // By whose rules staff of institutions are reformed, as C0128 codes them; "": by none. Nothing: by all.
    std::optional<std::string_view> group = {};
};
inline constexpr Options payreform{};
inline constexpr Options staffbook{.specialRules = false, .settles = false, .wholeEducation = true};
inline constexpr Options intake{.newcomer = true};

struct Request {
    QString category;  // "A001", "A002", "A003", "A021" or "A022"
    QString persons;   // a query of joined keys: those whom the window shows
    common::Rights rights;
    Options options;
    // What the settings say for this category: standard tables and formulas "S12,F7," and the sets that they
    // fill, "A055,A058".
    QString entries, sets;
    QString officer;  // his name goes into the orders
    // Those that the caller has open; nothing: as the installation has them now.
    std::shared_ptr<standards::Standards> standards = {};
    // Told before each step. What it throws stops the run and comes out of it.
    std::function<void(const QString& caption, int done, int steps)> progress = {};
};

struct LeftOut {
    common::PersonKey key;
    QString name, reason;
};

struct Outcome {
    int reformed = 0;
    QVector<LeftOut> leftOut;  // they keep what they had and still wait
};

// Do the settings name something that a run fills? Without it there are no complete orders and wages.
bool fillsResults(const QString& entries, const QString& sets);

// The persons that a run would take now, as a query of joined keys; and how many of which unit, by its code.
QString waitingPersons(ado::Connection& cn, const Request& request);
QMap<QString, int> waiting(ado::Connection& cn, const Request& request);

// Their saved wage businesses that the run gives up, as common::savedOrders names them.
QStringList savedBusinesses(ado::Connection& cn, const Request& request);

// Reforms them in one transaction. A missing standard, an error or a stop leaves everybody as before; an
// error's text names the step. No persons: an empty outcome.
Outcome run(ado::Connection& cn, const Request& request);

}  // namespace reform
