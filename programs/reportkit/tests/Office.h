/*
 * Sets up an installation with one unit and an Order that points at it, so that a test needs to
 * write only its persons. The constructor opens the connection and stores the unit, whose D0411 of
 * 20 the review table shows as its posts. Persons then go in through add, assess, move and retire;
 * a report is saved to path(), and row reads it back as one line of text.
 */
#pragma once

#include <QCoreApplication>
#include <QTemporaryDir>

#include "common/Names.h"
#include "persons/RetiredPersons.h"
#include "persons/TraPerson.h"
#include "reportkit/Order.h"
#include "testing/Installation.h"
#include "testing/Print.h"

// A unit of its own, "09", beside the sample: a test writes its persons and computes by hand what comes out.
class Office {
  public:
    Office() {
        installation.open(cn);
        cn.Execute(
            "insert into B001C001(B0110,ID,Status,B0105,B0160) values('09',100,'1000000000','测试局','03')");
        cn.Execute("insert into B004C001(B0110,ID,Status,D0411) values('09',100,'1000000000',20)");
        order.viewer = {&cn, "SA", common::Rights::everything(), {}};
        order.AppPath = QCoreApplication::applicationDirPath() + "/bin";
        order.UnitCode = "09";
        order.UnitName = "测试局";
        order.year = 2025;
    }

    // "A0107=1 A0111=1970-05-01": a record of a person, who is known by his name. The main set comes first.
    void add(const QString& table, const QString& name, const QString& values = {}, bool isCurrent = true) {
        // The counter runs on through all tables and persons (100, 200, 300), so of two records
        // with the same date the later one has the higher ID.
        id_ += 100;
        QString columns = "B0110,A0100,ID,Status", marks = "?,?,?,?";
        QVariantList fields{"09", name, id_, isCurrent ? "1000000000" : "0000000000"};
        if (table.startsWith("A001")) columns += ",A0101", marks += ",?", fields << name;
        for (const QString& value : values.split(' ', Qt::SkipEmptyParts)) {
            // "A0107=1" gives the column A0107 and the bound value 1. Spaces part the pairs, so no
            // value may contain one.
            columns += "," + value.section('=', 0, 0), marks += ",?";
            fields << value.section('=', 1);
        }
        cn.Execute("insert into " + table + "(" + columns + ") values(" + marks + ")", fields);
    }
    // "2025:22 2024:23"
    void assess(const QString& category, const QString& name, const QString& results) {
        // "2025:22" becomes A2510=2025-12-01 and A2520=22 in a record that isn't current.
        for (const QString& each : results.split(' ', Qt::SkipEmptyParts))
            add("A025" + category, name,
                "A2510=" + each.section(':', 0, 0) + "-12-01 A2520=" + each.section(':', 1), false);
    }

    void move(const QString& category, const QString& name, const QString& to) {
        persons::TraPerson(cn, category).TransferTo(to, {{"09", name}}, persons::TraPerson::Delete);
    }
    void retire(const QString& category, const QString& name, const QDate& date) {
        move(category, name, "A003");
        persons::noteRetirements(cn, {{{"09", name}, date}});
    }

    QString path() const { return folder.filePath("report.xlsx"); }
    // The cells of a row as they read, with "|" between them.
    QString row(int number, int columns) const {
        const workbook::Workbook book(path());
        QStringList out;
        for (int column = 1; column <= columns; ++column) {
            const QVariant value = book.cell(number, column);
            // The apostrophe tells text from numbers: a text 1 reads '1, a number reads 1. An
            // empty cell leaves nothing between its bars.
            out << (value.typeId() == QMetaType::QString ? "'" + value.toString() : value.toString());
        }
        return out.join('|');
    }

    // Members are destroyed from the last to the first: order, which holds the address of cn, goes
    // before cn, and cn before its installation.
    testing::Installation installation;
    ado::Connection cn;
    QTemporaryDir folder;
    reportkit::Order order;

  private:
    int id_ = 0;
};
