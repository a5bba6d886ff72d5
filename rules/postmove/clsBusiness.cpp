/*
 * Transfers one person at a time and turns what goes wrong into messages instead of letting
 * exceptions out. Each public transfer method names an engine, a category and, where needed, a
 * kind; one private template does the rest, from the checks to the trace. doConnectToMDB has to
 * come first, since it loads the standards and the name of the trace file. Connection, standards,
 * messages and the last success are kept from call to call.
 */
#include "postmove/clsBusiness.h"

#include <QFile>
#include <stdexcept>

#include "common/Names.h"
#include "files/Files.h"
#include "files/Log.h"
#include "files/Profile.h"
#include "postmove/Athlete.h"
#include "postmove/CivilServant.h"
#include "postmove/InstitutionStaff.h"
#include "postmove/OrganWorker.h"

namespace postmove {

using namespace standards;

namespace {

constexpr auto noConnection = "传入连接不能为空值！";

}  // namespace

// The result tells whether the step ran to its end; doConnectToMDB sets told_ by it.
template <typename Step>
bool clsBusiness::tellErrors(Step step) {
    try {
        step();
        return true;
    } catch (const std::exception& error) {
        messages_ << QString::fromUtf8(error.what());
        return false;
    }
}

// The transfer also calls this while it handles an error, where a second exception would escape to
// the caller. A failed query or an empty name therefore gives the person code.
QString clsBusiness::nameOf(const QString& category, const common::PersonKey& key) const {
    try {
        const QVariant name = cn_->value("select A0101 from A001" + category + " where B0110=? and A0100=?",
                                         {key.unit, key.person});
        if (!name.toString().isEmpty()) return name.toString();
    } catch (const ado::Error&) {
        // The same trouble may have stopped the transfer.
    }
    return key.person;
}

int clsBusiness::CurrentYear() const {
    return currentYear_ < 2006 ? ado::serverTime().date().year() : currentYear_;
}

void clsBusiness::doConnectToMDB() {
    const QString trace = files::Profile(files::writableFile("suite.ini")).value("Postmove", "Trace");
    traceFile_ = trace.isEmpty() ? QString() : files::writableFile(trace);
    // Dropped before the new file is opened, so a failed opening leaves no older standards in use.
    standards_.reset();
    // A failed opening has its message already; told_ then keeps hasStandards from adding another.
    // The source is chosen here, so a later setCn or setAppPath changes the standards only with
    // the next call.
    told_ = !tellErrors(
        [&] { standards_ = appPath_.isEmpty() && cn_ ? Standards::open(*cn_) : Standards::open(appPath_); });
}

void clsBusiness::doConnectToSQL() {
    tellErrors([&] {
        if (!cn_) throw std::runtime_error(noConnection);
        if (cn_->State() == 0) cn_->Open(cn_->login());
    });
}

// Without the standards file nobody is transferred, and the user hears of it once, not for every person.
bool clsBusiness::hasStandards() {
    // told_ changes only when the standards are missing. If doConnectToMDB never ran, the first
    // person brings the message and the next ones none.
    if (!standards_ && !std::exchange(told_, true)) messages_ << "工资标准文件没有打开。";
    return standards_ != nullptr;
}

template <typename Engine, typename... Kind>
bool clsBusiness::transfer(const char* category, const common::PersonKey& key, const Kind&... kind) {
    // Reset before the checks, or Succeeded would still answer for the person before when one of
    // them fails.
    succeeded_ = false;
    if (!cn_) {
        messages_ << noConnection;
        return false;
    }
    if (!hasStandards()) return false;
    try {
        Engine engine(*cn_, *standards_, CurrentYear(), kind...);
        succeeded_ = engine.transfer(key);
        // Only engines derived from WageHistory have a trace and gaps; for others this block isn't
        // instantiated. Gaps may come with a success, such as a missing wage on probation stored
        // as 0. After an exception the trace file keeps what it had.
        if constexpr (std::is_base_of_v<WageHistory, Engine>) {
            writeTrace(engine);
            if (!engine.gaps().isEmpty())
                messages_ << nameOf(category, key) + "：" + engine.gaps().join("；");
        }
    } catch (const std::exception& error) {
        messages_ << nameOf(category, key) + "：" + QString::fromUtf8(error.what());
    }
    return false;
}

bool clsBusiness::doTransferJgGwyBusiness(const QString& vB0110, const QString& vA0100, const QString&) {
    return transfer<CivilServant>("A001", {vB0110, vA0100});
}
// Technical and ordinary workers share the category, which names the table for nameOf; the kind
// goes through to the constructor of the engine.
bool clsBusiness::doTransferJgJsGrBusiness(const QString& vB0110, const QString& vA0100, const QString&) {
    return transfer<OrganWorker>("A021", {vB0110, vA0100}, OrganWorker::Technical);
}
bool clsBusiness::doTransferJgPtGrBusiness(const QString& vB0110, const QString& vA0100, const QString&) {
    return transfer<OrganWorker>("A021", {vB0110, vA0100}, OrganWorker::Ordinary);
}
bool clsBusiness::doTransferSyXzglBusiness(const QString& vB0110, const QString& vA0100, const QString&) {
    return transfer<InstitutionStaff>("A002", {vB0110, vA0100}, managementStaff);
}
bool clsBusiness::doTransferSyZyjsBusiness(const QString& vB0110, const QString& vA0100, const QString&) {
    return transfer<InstitutionStaff>("A002", {vB0110, vA0100}, professionalStaff);
}
bool clsBusiness::doTransferSyJsgrBusiness(const QString& vB0110, const QString& vA0100, const QString&) {
    return transfer<InstitutionStaff>("A002", {vB0110, vA0100}, institutionTechnicalWorkers);
}
bool clsBusiness::doTransferSyPtgrBusiness(const QString& vB0110, const QString& vA0100, const QString&) {
    return transfer<InstitutionStaff>("A002", {vB0110, vA0100}, institutionOrdinaryWorkers);
}
bool clsBusiness::doTransferYDYBusiness(const QString& vB0110, const QString& vA0100, const QString&) {
    return transfer<Athlete>("A002", {vB0110, vA0100});
}

// For whoever has to explain a wage: the states of the last person.
void clsBusiness::writeTrace(const WageHistory& history) const {
    if (traceFile_.isEmpty()) return;
    files::tolerate("trace of a transfer", [&] {
        QFile file(traceFile_);
        // WriteOnly empties the file, so it holds one history at a time; a new file gets rights
        // for its owner only.
        if (!file.open(QIODevice::WriteOnly, QFile::ReadOwner | QFile::WriteOwner))
            throw std::runtime_error(file.errorString().toStdString());
        file.write(history.trace().toUtf8());
    });
}

void clsBusiness::doDebug(const QString& vTypeId) {
    if (!hasStandards()) return;
    constexpr int year = 2015;
    ado::Connection nobody;
    const auto run = [&](WageHistory&& history, const State& reformed, const QDate& start, int months,
                         const std::vector<Event>& events = {}) {
        // The year stays set afterwards: transfers with this object then end in 2015 until another
        // year is set.
        setCurrentYear(year);
        history.run(reformed, start, months, events);
        writeTrace(history);
    };
    const auto staff = [&](const InstitutionStaffKind& kind) {
        return InstitutionStaff(nobody, *standards_, year, kind);
    };
    tellErrors([&] {
        // A word matches one branch at most, and an unknown one runs nothing. Here post 10 with
        // grade 24, step 03 changes to post 09 in August 2012; an event names just the fields that
        // change.
        if (vTypeId == "JGGWY")
            run(CivilServant(nobody, *standards_, year),
                {.now = {"10", "24", "03"},
                 .reformGrade = "24",
                 .reformStep = "03",
                 .Tgnx = "12",
                 .Rznx = "02"},
                QDate(1984, 7, 1), 12,
                {{.kind = Event::Post, .date = QDate(2012, 8, 9), .to = {.post = "09"}}});
        if (vTypeId == "JGGR")
            run(OrganWorker(nobody, *standards_, year, OrganWorker::Ordinary),
                {.now = {"", "15", "05"}, .XL = "07"}, QDate(1973, 7, 1), 18,
                {{.kind = Event::Post, .date = QDate(2013, 7, 9), .to = {.grade = "14"}}});
        if (vTypeId == "SYPTGR")
            run(staff(institutionOrdinaryWorkers), {.phase = State::Probation, .XL = "04"}, QDate(2007, 1, 1),
                18);
        if (vTypeId == "SYJSGR")
            run(staff(institutionTechnicalWorkers), {.now = {"15", "15", "16"}}, QDate(1981, 7, 1), 18);
        if (vTypeId == "SYZYJS")
            run(staff(professionalStaff), {.now = {"13", "20", "42"}}, QDate(2004, 7, 1), 12);
        if (vTypeId == "SYXZGL")
            run(staff(managementStaff), {.now = {"16", "16", "41"}}, QDate(2007, 7, 1), 12);
    });
}

}  // namespace postmove
