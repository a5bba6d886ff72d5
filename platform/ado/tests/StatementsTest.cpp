/*
 * Runs the statements of text files against two kinds of installation, a folder and a server, and
 * compares the answers as text. Each file is one test parameter: casesOf splits it into cases,
 * answer runs them one after the other over a single connection, and shown writes each row the way
 * the files do. Both tests share run, so the same rows are expected from either installation.
 */
#include <gtest/gtest.h>

#include <QDir>
#include <QTemporaryDir>
#include <filesystem>
#include <fstream>
#include <sstream>

#include "ado/Connection.h"
#include "ado/PostgresSetup.h"
#include "testing/DatabaseServer.h"

// Every "*.txt" beside this file holds statements with the rows that they must answer:
//
//   # what is shown
//   select …
//   ----
//   value | value | '' | NULL
//
// The statements above a line "----" run as one text from the sample state; the rows are those of the last
// result. "error 0x80040E07" in place of rows expects that number.
namespace {

struct Case {
    std::string title, sql;
    std::vector<std::string> expected;
    int line = 0;
};

// A small state machine: a title starts a case and the collecting of statements, "----" turns to
// the rows. A title is recognised in both states, so neither a statement line nor a row may begin
// with "# ". The line number kept is that of the title, for the trace of a failure.
std::vector<Case> casesOf(const std::string& file) {
    std::ifstream in(std::filesystem::path(TEST_FOLDER) / file);
    EXPECT_TRUE(in) << file;
    std::vector<Case> out;
    bool rows = true;
    int line = 0;
    for (std::string text; std::getline(in, text);) {
        ++line;
        if (text.starts_with("# ")) {
            out.push_back({text.substr(2), "", {}, line});
            rows = false;
        } else if (out.empty() || (rows && text.empty())) {
            // Skips what stands before the first title and blank lines among the rows; a blank
            // line inside the statements stays part of them.
            continue;
        } else if (text == "----") {
            rows = true;
        } else if (rows) {
            out.back().expected.push_back(text);
        } else {
            out.back().sql += text + "\r\n";
        }
    }
    return out;
}

// NULL and the empty text get signs of their own, as both would otherwise read as nothing: the
// values 7, NULL and an empty text give "7 | NULL | ''".
std::string shown(const ado::Row& row, int columns) {
    std::string out;
    for (int i = 0; i < columns; ++i) {
        if (i) out += " | ";
        out += row.isNull(i) ? "NULL" : row.text(i).isEmpty() ? "''" : row.text(i).toStdString();
    }
    return out;
}

std::string contents(const std::string& file) {
    std::ifstream in(std::filesystem::path(TEST_FOLDER) / file);
    std::stringstream out;
    out << in.rdbuf();
    return out.str();
}

class Statements : public testing::TestWithParam<std::string> {
  protected:
    void run(const QString& server) {
        ado::Connection cn;
        cn.Open({server, "master", "SA", "x"});
        ado::createDatabase(cn, "Wage");
        ado::createDatabase(cn, "Calc");
        // Written otherwise than at its creation, so the name must be found whatever its case.
        cn.setDefaultDatabase("WAGE");
        answer(cn);
    }

  private:
    static void answer(ado::Connection& cn);
};

void Statements::answer(ado::Connection& cn) {
    const QString sample = QString::fromStdString(contents("sample.sql"));
    for (const Case& c : casesOf(GetParam())) {
        SCOPED_TRACE(GetParam() + ":" + std::to_string(c.line) + " " + c.title);
        // Each case leaves the databases as it found them.
        cn.BeginTrans();
        std::vector<std::string> got;
        try {
            // Runs inside the transaction too, so the rollback below takes the sample away and the
            // next case can load it anew.
            cn.Execute(sample);
            const ado::Recordset rows = cn.Execute(QString::fromStdString(c.sql));
            for (const ado::Row row : rows) got.push_back(shown(row, int(rows.columns().size())));
        } catch (const ado::Error& error) {
            std::stringstream number;
            // The mask keeps the low 32 bits. A negative number in a 64-bit long would otherwise
            // print as FFFFFFFF80040E07 instead of 80040E07.
            number << "error 0x" << std::hex << std::uppercase << (error.number() & 0xffffffff);
            // Replaces rows already gathered, so a case that fails midway answers with its error
            // alone.
            got = {number.str()};
            if (c.expected != got) ADD_FAILURE() << error.what();
        }
        // Reached after an error as well, since the catch above doesn't leave the loop.
        cn.RollbackTrans();
        EXPECT_EQ(c.expected, got);
    }
}

TEST_P(Statements, AnswerTheirRowsFromAFolder) {
    const QTemporaryDir folder;
    ado::createInstallation(folder.path(), "x");
    run(folder.path());
}

TEST_P(Statements, AnswerTheirRowsFromAServer) {
    const testing::ServerInstallation installation;
    ado::createServerInstallation(installation.address(), "x");
    run(installation.address());
}

// The last argument names each test after its file without the ending, "types.txt" as "types",
// because GoogleTest allows no dot in these names.
INSTANTIATE_TEST_SUITE_P(Files, Statements,
                         testing::Values("types.txt", "reading.txt", "writing.txt", "functions.txt",
                                         "catalogue.txt"),
                         [](const auto& info) { return info.param.substr(0, info.param.find('.')); });

}  // namespace
