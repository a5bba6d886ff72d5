#pragma once

#include <QStringList>
#include <QWidget>

#include "desktop/Programs.h"
#include "start/SuitePrograms.h"
#include "start/SysCommon.h"
#include "start/WageBusinesses.h"

namespace start {

// Starts the programs of the suite, each once: one that runs already comes to the front.
class Launcher {
  public:
    explicit Launcher(SysCommon& services) : services_(services) {}

    bool isThere(const QString& program) const;
    // Whoever works with it: what a former user left open counts too.
    static bool isRunning(const QString& program, const Work& work);
    // False after message 106: the program isn't there.
    bool start(const QString& program, const Work& work, QWidget* parent = nullptr);

    // Businesses that take a person over from elsewhere belong to Intake. It works on one at a time, for all
    // users.
    static bool isIntake(int businessId, int accountId);
    static QString lockOf(int businessId, const QString& item);  // the work table that says so
    bool startIntake(ado::Connection& cn, int businessId, const QString& item, int accountId, Work work,
                     QWidget* parent = nullptr);

    // Hands a wage business with its persons to the program that carries it out, also when that runs already.
    // Nobody chosen: says so.
    bool startBusiness(ado::Connection& cn, const BusinessItem& item,
                       const QVector<common::PersonKey>& persons, Work work, QWidget* parent = nullptr);

    // Programs with the same key are the same program in the same mode, for the same user and installation.
    static desktop::Instance::Key instanceKey(const SuiteProgram& program, const Work& work);
    // The others close their windows, after a question when something isn't saved.
    static void endAll(const ado::Login& login);
    static bool isEnd(const QStringList& arguments);

  private:
    QString path(const QString& program) const;
    SysCommon& services_;
    ado::Connection intakeLock_;  // has the business until Intake takes it over
};

}  // namespace start
