/*
 * Repeats the reform for three categories of the sample and expects the same wages as before. For
 * each one it puts the persons with A0160 '2' into a table, notes their wages, sets A0160 to '1'
 * throughout, empties A055 and A058, runs the reform and compares count and wages.
 */
#include <gtest/gtest.h>

#include "Office.h"

// Whoever is reformed again gets the wage with which his history in the sample begins.
TEST(ReformOfTheSample, EverybodyKeepsHisWage) {
    for (const auto& [category, wages] : {std::pair("A001", "E0106,E0104,E0105,E0175"),
                                          {"A002", "I0106,I0107,I0108,I0109"},
                                          {"A021", "C0110,E0108,G0141,E0175"}}) {
        testing::Office office(category);
        const QString main = office.main();
        const auto results = [&] {
            QStringList out;
            for (const ado::Row row :
                 office.cn.Execute(QString("select A0101,") + wages + " from " + main +
                                   " where B0110+A0100 in (" + office.request.persons + ") order by ID"))
                for (int i = 0; i < 5; ++i) out << row.text(i).trimmed() + (i < 4 ? " " : "\n");
            return out.join("").toStdString();
        };
        // Held in a table because the update below overwrites the A0160 by which they are chosen.
        office.cn.Execute("select B0110+A0100 B0110A0100 into Reformed from " + main + " where A0160='2'");
        // Has to precede the first results(), which reads request.persons when it is called.
        office.request.persons = "select B0110A0100 from Reformed";
        const std::string before = results();
        office.cn.Execute("update " + main + " set A0160='1'");
        for (const char* set : {"A055", "A058"}) office.cn.Execute(QString("delete from ") + set + category);
        EXPECT_EQ(reform::run(office.cn, office.request).reformed,
                  office.cn.value("select count(*) from Reformed").toInt());
        EXPECT_EQ(results(), before);
    }
}
