#pragma once

#include <QHash>
#include <QVariant>
#include <functional>
#include <memory>
#include <vector>

#include "common/FieldModel.h"
#include "exchange/ReceivedPackages.h"
#include "standards/gzbz.h"

namespace signoff {

// A value that the unit reported otherwise than the standards or the calculation have it.
struct Difference {
    QString set, field;  // "A058", "E5805"
    QString computed, reported;
    QString changed;      // what the approver made of it meanwhile; null: nothing
    bool isWrong = true;  // False: an empty amount that is the same as 0, or another start than computed
    int row = 0;          // ID of the row
    QString business;     // of a row that others were built on; empty: the current one
};

// What was found about a person.
struct Finding {
    common::PersonKey person;
    QString name;
    QString unchecked;  // why the person couldn't be checked; empty: was checked
    std::vector<Difference> differences;
    QString overtaken = {};   // the office knows a later wage, see business::findOvertaken
    QString allowances = {};  // what the unit changed beside the order: "津贴等增加500"
    QString entered = {};     // a wage that no formula and no standard knows: "合计1415改为1515"
    double growth = 0;        // of such a wage, as a part of the one before
    QStringList undue = {};   // businesses that aren't for him yet by the records of this office
    QString unclear = {};     // why only the approver can judge the wage, and hasn't yet
    bool fails() const;       // whatever the approver decides
    bool passes() const { return !fails() && unclear.isEmpty(); }
    // Other dates and years than computed, which the approver has to judge.
    std::vector<Difference> otherStarts() const;
};

// Fields that the formulas of a reported business ("1,1、正常晋升工资") give: "A058.E5804".
QStringList computedFields(ado::Connection& cn, const QString& business, const QString& category);

// Puts into words what was found.
class Wording {
  public:
    explicit Wording(ado::Connection& cn) : cn_(cn), codes_(cn) {}
    QString of(const Difference& difference);  // "级别工资上报1500，计算为1141"
    // Why somebody fails, short enough for the opinion (M5523) that his unit reads.
    QString reason(const Finding& finding);

  private:
    const common::Field& field(const QString& name);

    ado::Connection& cn_;
    common::CodeBook codes_;
    QHash<QString, common::Field> fields_;
};

// Checks reported wages: their amounts against the standards, and the columns that the business's send scheme
// names against the calculation. Reads the rows as they would be filed, and writes nothing.
class Audit {
  public:
    Audit(ado::Connection& cn, const exchange::ReceivedPackage& package) : cn_(cn), package_(package) {}

    // Those of a key query, in the order of the units; without one everybody. What can't be read throws: then
    // nobody was checked.
    std::vector<Finding> run(const QString& persons = {});

    // Condition on reported wages: a later order brought them onto new standards.
    static QString isRenewed(const exchange::ReceivedPackage& package, const QString& wage);

    // Those of the calculation, for all businesses of the package: "A058.E5805".
    QStringList comparedFields();

  private:
    struct Scheme {
        bool isMissing = true;
        QStringList A055FieldList, A058FieldList;
        QStringList kept;        // of these, what stays as the person had it before
        bool isEntered = false;  // the unit types the new amounts
    };
    const Scheme& LoadComparedFields(const QString& business);
    void findMissingSchemes();
    void findStarts();
    void tell(const QString& keyQuery, const char* reason);
    void compareRows(const QString& set, const common::PersonKeys& persons);
    void CompareGZBZ(const common::PersonKeys& persons);
    void compareCivilServants(const common::PersonKeys& persons);
    void compareOrganWorkers(const common::PersonKeys& persons);
    void compareInstitutionStaff(const common::PersonKeys& persons);
    void compareIncreases(const common::PersonKeys& persons);
    void compareProbation(const common::PersonKeys& persons);
    void eachReported(const QString& fields, const QString& joined, const common::PersonKeys& persons,
                      const std::function<void(const ado::Row& row)>& check,
                      const QString& where = "1=1") const;
    void findRises(const common::PersonKeys& persons);
    void findUndue(const common::PersonKeys& persons);
    void findRenewed(const common::PersonKeys& persons);
    void check(const char* field, double standard, const ado::Row& row);
    void addReported(const common::PersonKeys& persons);
    std::vector<Finding*> those(const common::PersonKeys& persons);
    Finding& of(const QString& person) { return findings_[places_.value(person)]; }

    ado::Connection& cn_;
    const exchange::ReceivedPackage& package_;
    std::unique_ptr<standards::gzbz> standards_;
    QHash<QString, Scheme> schemes_;
    std::vector<Finding> findings_;
    QHash<QString, size_t> places_;
    QHash<QString, bool> renewed_;  // persons with marks of wages; true: this office computed them anew
};

}  // namespace signoff
