#pragma once

#include <QStringList>
#include <vector>

#include "ado/Connection.h"
#include "common/Rights.h"

namespace start {

// What one program of the suite hands to another.
struct Work {
    ado::Login login;  // with the standard database: what programs write there stays
    QString personType = {}, unitType = {};
    QString unitCode = {};
    QStringList more = {};  // fields behind the user
};

// A program as its row in the table of the suite tells it. It is offered where it lies beside the others.
struct SuiteProgram {
    const char* group;
    const char* caption;
    const char* icon;
    const char* name;    // of its file; behind a blank a second mode: "Staffbook 0"
    const char* right;   // function that the user needs; with "_" at its end some function that begins so
    const char* fields;  // of its command line, in their order
    const char* help = nullptr;  // file beside the programs, without its ending

    QString file() const { return QString(name).section(' ', 0, 0); }
    bool isAllowed(const common::Rights& rights) const;
    // The command line for some work, and what a command line says.
    QStringList commandLine(const Work& work) const;
    bool reads(const QStringList& fields, Work& work) const;  // False: it's for another mode
};

const std::vector<SuiteProgram>& suitePrograms();
// Throws when there is none: names of programs stand in the code.
const SuiteProgram& suiteProgram(const QString& name);
// The same, in the mode that a command line asks for.
const SuiteProgram& suiteProgram(const QString& file, const QStringList& fields, Work& work);
// What runs as this process, and for whom: "“人员管理”（LI）". Empty when it isn't of the suite.
QString programOf(int process);

}  // namespace start
