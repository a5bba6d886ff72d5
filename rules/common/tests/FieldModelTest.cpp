/*
 * Tests how typed text becomes the value of a field, and which fields a user may see and edit.
 * Values pass through FieldValues, whose checked() judges input for a record and whose read()
 * judges it for a query, so the two may differ on the same text. Some tests make up a field to
 * vary its type and size; others take real ones from the dictionary, because their limits depend
 * on the field's name.
 */
#include "common/Changes.h"

#include <gtest/gtest.h>

#include <QDateTime>

#include "testing/Installation.h"

using common::Field;
using common::FieldValues;

namespace {

class FieldModelTest : public testing::Test {
  protected:
    // The members below are built before this runs, so the code book and the values get a
    // connection that isn't open yet.
    void SetUp() override { installation.open(cn); }
    // Set, name and caption are the same for each field made here, so cases differ only in type,
    // length, decimals and code class.
    static Field field(Field::Type type, int length = 0, int decimals = 0, const QString& codes = {}) {
        return {"A001", "A0101", "值", type, length, decimals, codes, {}};
    }
    // Declared first and so destroyed last: the connection is gone before the installation is. The
    // code book needs cn, and values needs the code book, so this order must stay.
    testing::Installation installation;
    ado::Connection cn;
    common::CodeBook codes{cn};
    FieldValues values{codes};
};

TEST_F(FieldModelTest, TypedTextsBecomeValuesOrReasons) {
    // Stands for a refusal in the column of shown texts, so no case may expect this text as a real
    // value.
    const QString refused = "-";
    struct Case {
        Field field;
        QString typed, shown;
    };
    // A Chinese character counts two towards a length: 张三 fills 4, and 张三a would need 5. The
    // length of a number includes its decimals, so 6 with 2 leaves four digits before the point
    // and 12345 is one too long. Commas pass only where they part thousands. A date without a day
    // gets the first of its month, but a year alone is too little. Codes may be typed as code,
    // name or the beginning of a name, as long as it leads to one entry.
    for (const Case& c : std::initializer_list<Case>{
             {field(Field::Text, 4), " 张三 ", "张三"},
             {field(Field::Text, 4), "张三a", refused},
             {field(Field::Whole, 3), "0012", "12"},
             {field(Field::Whole, 3), "12.0", "12"},
             {field(Field::Whole, 3), "12.5", refused},
             {field(Field::Whole, 3), "1200", refused},
             {field(Field::Number, 6, 2), "1,234.50", "1234.50"},
             {field(Field::Number, 6, 2), "-0.5", "-0.50"},
             {field(Field::Number, 6, 2), "12345", refused},
             {field(Field::Number, 6, 2), "1.234", refused},
             {field(Field::Number, 6, 2), "1,23", refused},
             {field(Field::Number, 6, 2), ".", refused},
             {field(Field::Date), "2006.7.1", "2006-07-01"},
             {field(Field::Date), "20060701", "2006-07-01"},
             {field(Field::Date), "2006年7月1日", "2006-07-01"},
             {field(Field::Date), "2006-7", "2006-07-01"},
             {field(Field::Date), "1990.12", "1990-12-01"},
             {field(Field::Date), "200607", "2006-07-01"},
             {field(Field::Date), "2006", refused},
             {field(Field::Date), "2006-2-30", refused},
             {field(Field::Date), "1206-2-3", refused},
             {field(Field::Month), "200607", "2006-07"},
             {field(Field::Month), "2006-07-01", "2006-07"},
             {field(Field::Month), "2006-13", refused},
             {field(Field::Text, 0, 0, "AX"), "2", "女"},
             {field(Field::Text, 0, 0, "AX"), "女", "女"},
             {field(Field::Text, 0, 0, "AX"), "9", refused},
             {field(Field::Text, 0, 0, "QJ"), "2", "2档"},  // 02, not 20
             {field(Field::Text, 0, 0, "QJ"), "20", "20档"},
             {field(Field::Text, 0, 0, "CC"), "暂", "暂缓"},
             {field(Field::Text, 0, 0, "CC"), "合格", "合格"},
             {field(Field::Text, 0, 0, "CC"), "不", refused},  // several begin so
             {field(Field::Text, 0, 0, "XL"), "大专", "大学专科"},
             {field(Field::Text, 0, 0, "UM"), "010101", "办公室"},
             {field(Field::Text, 0, 0, "UM"), "0101", refused},  // a unit is no department
             {field(Field::Text, 0, 0, "UM"), "", ""},
         }) {
        // Goes there and back: the text is turned into a value and the value into text again, so a
        // wrong value shows up as well as a wrong refusal.
        const common::Checked checked = values.checked(c.field, c.typed);
        EXPECT_EQ(checked.ok() ? values.text(c.field, checked.value) : refused, c.shown)
            << c.typed.toStdString() << ": " << checked.refusal.toStdString();
    }
    // checked() takes the same text as 2006-07-01 above; read() has to refuse it.
    EXPECT_FALSE(values.read(field(Field::Date), "2006-7").ok())
        << "a query up to July would end on its first";
}

// With 2207 nobody would ever get another step, with 227 he'd get one at once.
TEST_F(FieldModelTest, WagesAndRisesCountFromARealYear) {
    // The empty text must pass, or nobody could clear such a year.
    for (const auto& [typed, isTaken] :
         {std::pair("2026", true), {"2207", false}, {"227", false}, {"26年", false}, {"", true}})
        for (const char* name : {"E5504", "E5507"})
            EXPECT_EQ(values.checked(common::findField(cn, name).value(), typed).ok(), isTaken)
                << name << " " << typed;
    // 2062 is 2026 with two digits exchanged, a slip that still gives a valid date.
    for (const char* name : {"A5545", "E5845"}) {
        const Field start = common::findField(cn, name).value();
        EXPECT_TRUE(values.checked(start, "2026-07-01").ok());
        EXPECT_FALSE(values.checked(start, "2062-07-01").ok()) << "nobody would have another wage before";
    }
}

TEST_F(FieldModelTest, NothingHappensLongAheadOfTime) {
    // The limits move with the server's clock, so the expected days are reckoned from it and not
    // from fixed dates.
    const QDate today = ado::serverTime().date();
    const QDate lastDay(today.year(), 12, 31);
    // Each field has its own last day: today, the end of this year, or three years from now. On
    // 2026-03-10, A0430 takes 2029-03-10 and refuses 2029-03-11.
    for (const auto& [name, last] :
         {std::pair("A0111", today), {"A3603", today}, {"A2510", lastDay}, {"A0430", today.addYears(3)}}) {
        const Field field = common::findField(cn, name).value();
        const QString later = last.addDays(1).toString(Qt::ISODate);
        EXPECT_TRUE(values.checked(field, last.toString(Qt::ISODate)).ok()) << name;
        EXPECT_FALSE(values.checked(field, later).ok()) << name;
        EXPECT_TRUE(values.read(field, later).ok()) << "a query finds such values";
    }
}

TEST_F(FieldModelTest, FieldsFollowTheRights) {
    common::Rights rights = common::Rights::everything();
    // A field may be granted with its set in front or by its name alone; both count here.
    rights.F_Priv = QStringList{"A001.A0101", "A0107"};
    rights.F_Priv2 = QStringList{"A001.A0107"};
    QVector<Field> fields = common::readFields(cn, {"A001", "A001"}, rights);
    // Stops the test on a wrong count, since the lines below reach into the list by index.
    ASSERT_EQ(fields.size(), 2);
    EXPECT_FALSE(fields[0].editable);
    EXPECT_TRUE(fields[1].editable);
    EXPECT_EQ(fields[1].codeClass, "AX");
    // Editing needs the set as well as the field: A0107 is still granted in F_Priv2, but A001 is
    // no longer among the sets that may be changed.
    rights.T_Priv2 = QStringList{"A058"};
    EXPECT_FALSE(common::readFields(cn, {"A001", "A001"}, rights)[1].editable);
    rights.F_Priv = {};
    EXPECT_TRUE(common::readFields(cn, {"A001", "A001"}, rights).isEmpty());
}

// Codes of lower units begin like those above them.
TEST_F(FieldModelTest, ADepartmentBelongsToTheNearestUnit) {
    Field place = field(Field::Text, 0, 0, "UM");
    // E0122 takes only departments whose nearest unit is the person's own. 010101 fits 0101, but
    // neither 01, which is too high, nor 0102, which is beside it. 01010201 begins with 0101 too,
    // yet another unit is nearer. M9021 is less strict and takes it.
    for (const auto& [name, unit, typed, isTaken] : {std::tuple("E0122", "0101", "010101", true),
                                                     {"E0122", "0101", "01010201", false},
                                                     {"M9021", "0101", "01010201", true},
                                                     {"E0122", "01", "010101", false},
                                                     {"E0122", "0102", "010101", false}}) {
        place.name = name;
        common::Change change{{{unit, "1"}, 100}, place, {}, {}};
        // check() returns the reason for a refusal, so an empty text means that the value is
        // taken.
        EXPECT_EQ(common::check(values, typed, change).isEmpty(), isTaken) << unit << " " << typed;
    }
}

TEST_F(FieldModelTest, NamesOfUnitsAreChangedWhereUnitsAreSetUp) {
    // Even unrestricted rights leave B0105 closed here, while the other fields of the set stay
    // open.
    for (const Field& field : common::readFields(cn, {"B001", "C001"}, common::Rights::everything()))
        EXPECT_EQ(field.editable, field.name != "B0105") << field.name.toStdString();
}

}  // namespace
