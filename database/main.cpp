#include <termios.h>
#include <unistd.h>

#include <QCoreApplication>
#include <QFile>
#include <QFileInfo>
#include <QTextStream>
#include <cstdio>

#include "ado/Connection.h"
#include "common/Databases.h"
#include "common/Password.h"
#include "common/Procedures.h"
#include "database/Accounts.h"
#include "database/Create.h"
#include "database/Script.h"
#include "forms/Catalogue.h"
#include "postmove/TransferTables.h"
#include "reform/Procedures.h"

namespace {

constexpr auto usage = R"(Usage:
  suitedb create PLACE [--sample] [--persons N] [--staff N] [--year N]
      Makes a new installation in PLACE, a folder or "postgresql://HOST/NAME" on a database server. --sample adds a
      government office and a school with their staff and the users LI and WANG, --persons N generated civil servants,
      --staff N people of institutions who wait for the reform. Their records end with the last year, or with the one
      before --year. Without a password it makes one and prints it.
  suitedb create postgresql://HOST/NAME --from FOLDER
      Moves an office from a folder to a database server. The folder stays as it is. Everybody gets a new password,
      which is printed.
  suitedb upgrade PLACE
      Gives an older installation what a fresh one has beyond it. What the office changed stays. Nobody may work in
      it meanwhile; the former state is kept in a folder inside, or in a database beside.
  suitedb archive PLACE [YEAR]
      Keeps the standard database as it stands today, as that of the last year or another one. Do it each January,
      before the first business.
  suitedb run PLACE DATABASE [FILE]
      Runs statements of the administrator SA from FILE or standard input; a line "go" ends a batch.
      DATABASE is "standard" or "calculation".
  suitedb forms PLACE [FILE]
      Checks the cards, registration forms, rosters and statistics tables in FILE and stores them; without FILE it
      prints those of the installation.

The password comes from the environment variable SUITE_PASSWORD or is asked for. To make, move and upgrade on a
database server one also needs its administrator: run suitedb as the user postgres of that machine, or set PGUSER and
PGPASSWORD.
)";

struct UsageError {
    QString text;
};

// A password typed at the terminal, not shown; nothing without a terminal. The standard input may be a
// script.
std::optional<QString> typedPassword(const QString& prompt) {
    QFile terminal("/dev/tty");
    if (!terminal.open(QFile::ReadWrite | QFile::Unbuffered)) return std::nullopt;
    termios shown{};
    tcgetattr(terminal.handle(), &shown);
    termios hidden = shown;
    hidden.c_lflag &= ~tcflag_t(ECHO);
    terminal.write(prompt.toUtf8());
    tcsetattr(terminal.handle(), TCSAFLUSH, &hidden);
    const QString typed = QString::fromUtf8(terminal.readLine());
    tcsetattr(terminal.handle(), TCSAFLUSH, &shown);
    terminal.write("\n");
    return typed.chopped(typed.endsWith('\n'));
}

std::optional<QString> password(const QString& prompt) {
    if (qEnvironmentVariableIsSet("SUITE_PASSWORD")) return qEnvironmentVariable("SUITE_PASSWORD");
    return typedPassword(prompt);
}

// Takes "--name value" out of the arguments.
std::optional<QString> option(QStringList& arguments, const QString& name) {
    const int at = int(arguments.indexOf(name));
    if (at < 0) return std::nullopt;
    if (at + 1 >= arguments.size()) throw UsageError{name + " needs a value."};
    const QString value = arguments[at + 1];
    arguments.remove(at, 2);
    return value;
}

void refuseUnknown(const QStringList& arguments, int least, int most) {
    for (const QString& argument : arguments)
        if (argument.startsWith("--")) throw UsageError{"Unknown option " + argument + "."};
    if (arguments.size() < least) throw UsageError{"Something is missing."};
    if (arguments.size() > most) throw UsageError{"Too many arguments: " + arguments[most] + "."};
}

int create(QStringList arguments) {
    database::Options options;
    options.sample = arguments.removeAll("--sample") > 0;
    const auto number = [&](const QString& name) {
        const auto text = option(arguments, name);
        bool isNumber = true;
        const int value = text ? text->toInt(&isNumber) : 0;
        if (!isNumber || value < 0) throw UsageError{name + " needs a number."};
        return value;
    };
    options.persons = number("--persons");
    options.staff = number("--staff");
    if (const auto year = option(arguments, "--year")) {
        const QDate begin(year->toInt(), 1, 1);
        if (begin.year() < 2007) throw UsageError{"--year needs a year from 2007 on."};
        ado::setServerTime(begin.startOfDay());
    }
    const std::optional<QString> office = option(arguments, "--from");
    refuseUnknown(arguments, 1, 1);
    const bool onServer = ado::isServerAddress(arguments[0]);
    QTextStream out(stdout);
    if (office) {
        if (!onServer || options.sample || options.persons + options.staff > 0)
            throw UsageError{"--from FOLDER stands alone, with a server to move to."};
        const auto accounts = database::moveToServer(*office, arguments[0]);
        out << "新的密码：\n";
        for (const ado::Account& account : accounts)
            out << "  " << account.user << "  " << account.password << "\n";
        return 0;
    }
    QString chosen =
        password("请为系统管理员 SA 定一个密码（至少 8 个字符，输入时不显示；直接按 Enter，由程序生成）：")
            .value_or("");
    const bool made = chosen.isEmpty();
    if (made) {
        chosen = database::madePassword();
    } else if (!qEnvironmentVariableIsSet("SUITE_PASSWORD")) {
        common::requirePassword(chosen);
        if (typedPassword("请再输入一次：") != chosen)
            throw std::runtime_error("两次输入的密码不同，没有建立数据。请再运行一次。");
    }
    onServer ? database::createOnServer(arguments[0], chosen, options)
             : database::create(arguments[0], chosen, options);
    if (made) out << "密码：" << chosen << "\n";
    // Other machines know this one by its name.
    const QString place =
        onServer ? QString(arguments[0]).replace(":///", "://" + QSysInfo::machineHostName() + "/")
                 : QFileInfo(arguments[0]).absoluteFilePath();
    if (!options.sample) out << "数据已经建立。登录时在“服务器”中填写 " << place << "，用户名填写 SA。\n";
    return 0;
}

void open(QFile& file, const QString& path) {
    file.setFileName(path);
    if (!file.open(QFile::ReadOnly)) throw UsageError{"Can't read " + path + ": " + file.errorString()};
}

void signIn(ado::Connection& cn, const QString& folder, const QString& database) {
    const std::optional<QString> secret = password("SA 的密码（输入时不显示）：");
    if (!secret) throw UsageError{"Set SUITE_PASSWORD, or type the password at a terminal."};
    cn.Open({folder, database, "SA", *secret});
}

int upgrade(const QStringList& arguments) {
    refuseUnknown(arguments, 1, 1);
    const database::Upgrade done = ado::isServerAddress(arguments[0])
                                       ? database::upgradeOnServer(arguments[0])
                                       : database::upgrade(arguments[0]);
    QTextStream out(stdout);
    out << "Version " << done.to << (done.from < done.to ? "" : " already") << ".\n";
    for (const QString& change : common::changesSince(done.from)) out << "  " << change << "\n";
    for (const QString& row : done.replaced)
        out << "Replaced by the amount of the standard database, where standards.sql puts yours: " << row
            << "\n";
    for (const QString& own : done.moved) out << "The number is the suite's now: " << own << "\n";
    for (const QString& view : done.left)
        out << "Left behind, since it is no query: the view " << view << "\n";
    for (const QString& name : done.kept)
        out << "Kept as the office wrote it, though there is a newer one: " << name << "\n";
    if (!done.copy.isEmpty()) out << "The former state is kept in " << done.copy << "\n";
    return 0;
}

int archive(const QStringList& arguments) {
    refuseUnknown(arguments, 1, 2);
    const int last = ado::serverTime().date().year() - 1,
              year = arguments.size() == 2 ? arguments[1].toInt() : last;
    if (year < 2006 || year > last + 1)
        throw UsageError{"YEAR is one from 2006 on, not " + arguments[1] + "."};
    ado::Connection cn;
    signIn(cn, arguments[0], database::standard);
    const QString name = database::archive(cn, year);
    QTextStream(stdout) << "存档数据库“" << name << "”已经建立，在工资管理中用“系统 – 切换数据库”打开。\n";
    return 0;
}

int run(const QStringList& arguments) {
    refuseUnknown(arguments, 2, 3);
    const QString name = arguments[1];
    if (name == "file")
        throw UsageError{
            "salary_standardtable.mdb is written from the standard database. Put the amounts into "
            "database/examples/standards.sql and run that with DATABASE \"standard\"."};
    if (name != "standard" && name != "calculation")
        throw UsageError{"DATABASE is \"standard\" or \"calculation\", not " + name + "."};
    QFile file;
    if (arguments.size() == 3) open(file, arguments[2]);
    common::registerProcedures();
    postmove::registerProcedures();
    reform::registerProcedures();
    database::registerAccountProcedures();
    ado::Connection cn;
    signIn(cn, arguments[0], name == "calculation" ? database::calculation : database::standard);
    if (!file.isOpen() && !file.open(stdin, QFile::ReadOnly))
        throw UsageError{"Can't read the standard input."};
    QTextStream out(stdout);
    return database::runScript(cn, QString::fromUtf8(file.readAll()), out) ? 0 : 1;
}

// Both databases keep the forms. A file with a fault changes nothing.
int storeForms(const QStringList& arguments) {
    refuseUnknown(arguments, 1, 2);
    QFile file;
    if (arguments.size() == 2) open(file, arguments[1]);
    ado::Connection cn;
    signIn(cn, arguments[0], database::standard);
    QTextStream out(stdout);
    if (!file.isOpen()) {
        out << forms::allForms(cn);
        return 0;
    }
    const std::vector<forms::Form> all = forms::parse(QString::fromUtf8(file.readAll()));
    ado::Transaction transaction(cn);
    for (const char* name : {database::standard, database::calculation}) {
        cn.setDefaultDatabase(name);
        for (const forms::Form& form : all) forms::store(cn, form);
    }
    transaction.commit();
    for (const forms::Form& form : all) out << form.code << " " << form.name << "\n";
    return 0;
}

}  // namespace

int main(int argc, char** argv) {
    QCoreApplication application(argc, argv);
    QStringList arguments = application.arguments().mid(1);
    try {
        const QString command = arguments.isEmpty() ? "" : arguments.takeFirst();
        if (command == "create") return create(arguments);
        if (command == "upgrade") return upgrade(arguments);
        if (command == "archive") return archive(arguments);
        if (command == "run") return run(arguments);
        if (command == "forms") return storeForms(arguments);
        throw UsageError{command.isEmpty() ? "No command given." : "Unknown command " + command + "."};
    } catch (const UsageError& error) {
        fprintf(stderr, "%s\n\n%s", qPrintable(error.text), usage);
        return 2;
    } catch (const std::exception& error) {
        fprintf(stderr, "%s\n", error.what());
        return 1;
    }
}
