/*
 * Holds the table of the suite's programs and turns work into a command line and back. commandLine
 * and reads walk the same fields of a row in the same order, so a changed row changes both sides,
 * and the starting and the started program must have the same table. suiteProgram finds a row by
 * its name, or by the program file and the arguments that fit it; programOf does the latter for a
 * running process.
 */
#include "start/SuitePrograms.h"

#include <QFile>
#include <algorithm>
#include <stdexcept>

namespace start {

namespace {

constexpr const char *staff = "人事管理", *wages = "工资管理", *data = "报表与数据";

}  // namespace

// In a command line "login" stands for server, database and user, "statistics" for the kind of user.
const std::vector<SuiteProgram>& suitePrograms() {
    // Made at the first call and never changed, so pointers to its rows, such as the one Program
    // keeps, stay valid.
    static const std::vector<SuiteProgram> programs{
        {"", "工资管理", "wage", "Paydesk", "", "1 login", "gzgl_hlp"},
        {staff, "人员管理", "staff", "Staffbook", "FUNC_WORK", "personType 1 login", "rygl_hlp"},
        {staff, "机构/岗位管理", "unit", "Staffbook 0", "FUNC_UNITCARD", "unitType 0 login", "dwgl_hlp"},
        {staff, "机构/岗位设置", "structure", "dept", "FUNC_DEPT_", "2 login", "jgsz_hlp"},
        {staff, "单位信息", "unit", "Unitcard", "FUNC_UNITCARD", "unitType 0 login"},
        {wages, "工资预警", "reminder", "Duewatch", "FUNC_SALY", "unitCode personType 1 login",
         "gzyj_hlp"},
        {wages, "工资业务审批", "approval", "Signoff", "FUNC_SALY", "1 login", "gzsp_hlp"},
        {wages, "工资套改", "reform", "Payreform", "FUNC_PAYREFORM", "personType 1 login", "gztg_hlp"},
        {"", "机构/岗位管理", "unit", "Payreform 0", "FUNC_UNITCARD", "unitType 0 login"},
        // Who may use it is for the business to say.
        {"", "工作调动人员工资确定", "transfer", "Intake", "", "personType 1 login", "gzlr_hlp"},
        {wages, "业务设置", "program", "Ruledesk", "FUNC_SALY", "personType 1 login"},
        {wages, "业务处理", "program", "Tallyhall", "FUNC_SALY", "personType 1 login"},
        {wages, "工资发放", "program", "Coinrun", "FUNC_SALY", "personType 1 login"},
        {data, "报表工具", "roster", "Reportkit", "FUNC_WORK", "login"},
        {data, "统计报表", "program", "VqxStatis", "FUNC_REPT", "statistics login"},
        {data, "模板管理", "program", "Formsmith", "SYST_TMPT", "login"},
        // a new report about persons
        {data, "报表设计", "program", "vqxreport", "SYST_REPT", "FUNC_WORK -1 1 0 login"},
        {data, "采集表", "program", "Fieldsheet", "FUNC_WORK_INPUT", "personType 1 login"},
        {data, "数据导出", "program", "Dumpyard", "FUNC_WORK_SEND", "login"},
        {data, "数据导入", "program", "Loadyard", "FUNC_WORK_RECV", "login"},
        {data, "整体收发", "program", "Swapcrate", "FUNC_WORK_SEND", "login"},
    };
    return programs;
}

const SuiteProgram& suiteProgram(const QString& name) {
    for (const SuiteProgram& program : suitePrograms())
        if (name == program.name) return program;
    throw std::invalid_argument("no such program: " + name.toStdString());
}

// The first row of the file that can read the arguments wins. Fixed words tell rows apart: "C001 0
// …" fails on "personType 1 login" and fits "unitType 0 login". Without a fitting row the work is
// emptied and the row named like the file is taken, or an exception thrown if there is none.
const SuiteProgram& suiteProgram(const QString& file, const QStringList& fields, Work& work) {
    for (const SuiteProgram& program : suitePrograms())
        if (program.file() == file && program.reads(fields, work)) return program;
    work = {};
    return suiteProgram(file);
}

QString programOf(int process) {
    QFile file(QString("/proc/%1/cmdline").arg(process));
    // 0 stands for no process; one that has ended has no file to open.
    if (process == 0 || !file.open(QFile::ReadOnly)) return {};
    // Linux puts a null byte behind each argument. split gives at least one word even for empty
    // content, so the first can be read unchecked.
    const QStringList words = QString::fromUtf8(file.readAll()).split(QChar('\0'));
    const QString name = words[0].section('/', -1);
    // Asked beforehand, as suiteProgram would throw for a program that isn't of the suite.
    if (std::ranges::find(suitePrograms(), name, &SuiteProgram::file) == suitePrograms().end()) return {};
    Work work;
    const QString caption = suiteProgram(name, words.mid(1), work).caption, user = work.login.user;
    return "“" + caption + "”" + (user.isEmpty() ? QString() : "（" + user + "）");
}

bool SuiteProgram::isAllowed(const common::Rights& rights) const {
    const QString function = right;
    // An empty right lets everybody in. "FUNC_DEPT_" with its underscore at the end asks hasAny,
    // "FUNC_WORK" asks has.
    return function.isEmpty() ||
           (function.endsWith('_') ? rights.OperPriv.hasAny(function) : rights.OperPriv.has(function));
}

// For "unitCode personType 1 login", the unit 0101 and the type A001 this gives 0101, A001, 1,
// server, database and user. The password isn't among them; Program takes it separately.
QStringList SuiteProgram::commandLine(const Work& work) const {
    const bool isAdministrator = work.login.user.compare("SA", Qt::CaseInsensitive) == 0;
    QStringList out;
    for (const QString& field : QString(fields).split(' ', Qt::SkipEmptyParts)) {
        if (field == "login")
            out << work.login.server << work.login.database << work.login.user;
        else if (field == "personType")
            out << work.personType;
        else if (field == "unitType")
            out << work.unitType;
        else if (field == "unitCode")
            out << work.unitCode;
        else if (field == "statistics")
            out << (isAdministrator ? "00" : "FUNC_REPT");
        else
            out << field;
    }
    return out + work.more;
}

// Reads into a work of its own and hands it over only at the end, so a row that doesn't fit leaves
// the caller's untouched for the next try.
bool SuiteProgram::reads(const QStringList& given, Work& work) const {
    Work read;
    qsizetype next = 0;
    for (const QString& field : QString(fields).split(' ', Qt::SkipEmptyParts)) {
        // Arguments that are missing read as empty, which fails only where a fixed word is
        // expected.
        const QString value = given.value(next++).trimmed();
        if (field == "login") {
            // next already stands behind the server here, so database and user are the two that
            // follow. The password stays empty.
            read.login = {value, given.value(next).trimmed(), given.value(next + 1).trimmed(), {}};
            next += 2;
        } else if (field == "personType") {
            read.personType = value;
        } else if (field == "unitType") {
            read.unitType = value;
        } else if (field == "unitCode") {
            read.unitCode = value;
        } else if (field != "statistics" && field != value) {
            return false;
        }
    }
    // Whatever follows the row's fields, in the order given; commandLine puts it there.
    read.more = given.mid(next);
    work = read;
    return true;
}

}  // namespace start
