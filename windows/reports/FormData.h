#pragma once

#include <QHash>
#include <memory>

#include "ado/Connection.h"
#include "common/CodeBook.h"
#include "common/FieldModel.h"
#include "common/FormerWage.h"
#include "common/Names.h"

namespace reports {

// What a user may see, and how names are written.
struct Reading {
    common::Rights rights;
    int unitNames = 0;  // 0 full, 1 short, 2 to 6 the aliases
    bool shortCodes = false;
    bool withBuffers = false;           // also the rows of wage businesses that aren't filed yet
    QDate at = {};                      // of sub-sets the row that held then, not the current one
    QString dates = {};                 // how dates are written: "yyyy年MM月dd日"; empty = 2006-07-01
    ado::Connection* photos = nullptr;  // where they are kept; null: with the rest
    bool allOrders = false;  // of a report texts stand one behind the other: each order has its reason
};

// The values of some persons, or units, in the fields that a form names. Each set is read with one statement,
// however many the persons.
class FormData {
  public:
    FormData(ado::Connection& cn, const QString& category, const Reading& reading);
    FormData(const FormData&) = delete;
    FormData& operator=(const FormData&) = delete;

    bool isForUnits() const { return category_.startsWith('C'); }
    common::SetTable mainSet() const { return {sets_[0].id, category_}; }
    // Before "load": the number of a field; -1 when the category lacks it or the user may not see it.
    int use(const QString& field);
    // Not only the current rows of a set are needed. Answers its number, -1 when the user may not see it.
    int useHistory(const QString& set);
    // Also what a field said before its current record.
    void useFormer(int field);

    // Of a year that was assessed again only what holds; on a card people work on all of them.
    void takeLastAssessments() { lastAssessments_ = true; }

    // Persons whose keys meet a condition, within the user's rights, in the order of units. Every set is
    // asked for it, so it names B0110 and A0100 only.
    void load(const QString& condition, const QVariantList& values);
    int count() const { return int(keys_.size()); }
    int find(const common::PersonKey& key) const { return numbers_.value(key.joined(), -1); }
    const common::PersonKey& key(int person) const { return keys_[size_t(person)]; }

    struct Place {
        int person = 0;
        int set = -1, record = 0;  // a record of a set in place of the current one
    };
    int records(int person, int set) const;
    QVariant value(int field, const Place& place, bool former = false) const;
    int id(int field, const Place& place) const;  // of the row that has the value; 0 = none
    QString text(int field, const QVariant& value) const;
    QString text(int field, const Place& place, bool former = false) const;
    const common::Field& field(int number) const { return fields_[size_t(number)].field; }
    QString nameOf(const QString& codeClass, const QString& code) const;
    QString commonUnit() const;  // name of the lowest one that holds them all

  private:
    struct Set {
        QString id;
        bool history = false;
        QStringList columns = {};
        ado::Recordset rows = {};
        struct Span {
            int first = 0, count = 0, current = -1, former = -1, order = -1;  // the first one of its report
        };
        std::vector<Span> spans = {};  // of the persons
    };
    struct Used {
        common::Field field;
        int set, column;
    };
    int rowOf(const Used& used, const Place& place) const;  // in its set; -1 = none
    int formerOf(const Used& used, const Place& place) const;
    QVariant beforeReform(const common::Field& field, const Place& place) const;
    QString tableOf(const Set& set) const;
    int setOf(const QString& id);
    const QHash<QString, QString>& shortNames(const QString& codeClass) const;
    QString beginOf(const Set& set) const;
    void readPersons(const QString& condition, const QVariantList& values);
    bool hasReportedTransfer(const Set& set) const;
    void read(Set& set, const QString& condition, const QVariantList& values);
    void findPersons(Set& set) const;

    ado::Connection& cn_;
    QString category_;
    Reading reading_;
    common::CodeBook codes_;
    common::FieldValues texts_;
    QHash<QString, QString> built_;  // fields of the category, and their sets
    std::vector<Set> sets_;          // the main set first
    std::vector<Used> fields_;
    bool lastAssessments_ = false;
    struct Reform {
        common::FormerWage wage;
        QStringList basic = {};          // amounts that it set
        QMap<QString, int> former = {};  // fields of the main record
        int paid = -1, basicWage = -1;   // since when a record of wages holds, and its 基本工资
        mutable int person = -1;         // whose amounts these are
        mutable common::Values amounts = {};
    };
    std::optional<Reform> reform_;
    std::vector<common::PersonKey> keys_;
    QHash<QString, int> numbers_;                                 // of the persons, by their joined keys
    mutable QHash<QString, QHash<QString, QString>> shortNames_;  // by class and code
};

}  // namespace reports
