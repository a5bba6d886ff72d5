#pragma once

#include "common/Rights.h"
#include "common/WorkTable.h"

namespace exchange {

// Throws with the names that a query finds in its first column, if there are any. The counter stands behind
// their number.
void refuseThose(ado::Connection& cn, const QString& reason, const QString& query,
                 const QString& counter = "人");

// Units of a query that this office calls otherwise than the package, as "0105 市残联 → 市体育局": the code
// may be that of another one here.
QStringList unitsCalledOtherwise(ado::Connection& cn, ado::Connection& package, const QString& codes);
// What the user is asked about them.
inline constexpr auto otherUnits =
    "下列机构的编码，在本单位是另一个名称。\n如果不是同一个机构，请按“取消”：对方的人员和信息会归到本单位的那个机构。"
    "请先在“机构/岗位设置”中统一编码。是否接收？";

// The same about newcomers who seem to be here already.
inline constexpr auto samePersons =
    "数据包中有本单位没有的人员，他们的身份证号与下列人员相同。\n如果是同一个人，请按“取消”：接收以后他会有两份信息和工资。"
    "请在本单位办理人员变动，或者删除自己增加的人员以后再接收。是否接收？";

// Persons of a category whom a package names, in a work table: B0110, A0100, A0101, C0139, department and
// post if they were sent, and IsNew for those whom this office doesn't have. Each question throws with the
// names of those who mustn't be taken in.
class Arrivals {
  public:
    // "Persons": their table in the package. The name and the identity number may be missing there.
    Arrivals(ado::Connection& cn, const QString& category, const common::Rights& rights,
             ado::Connection& package, const QString& persons);
    const common::WorkTable& table() const { return table_; }
    QString keys(const QString& where = "1=1") const {
        return "select B0110+A0100 from " + table_ + " where " + where;
    }
    void refuse(const QString& reason, const QString& where) const;  // on the columns above

    void requireNames() const;    // a number alone doesn't tell who somebody is
    void requireNumbers() const;  // new ones are like those that are given out here
    // A package that was made before persons moved, or their unit got another code, names the former one:
    // they are where they are now, and newcomers where their unit is. True: somebody stands elsewhere than
    // the package says, and its rows have to follow.
    bool follow(ado::Connection& package) const;
    void carryInto(ado::Connection& package, const QStringList& tables) const;  // these rows
    QStringList newUnits(ado::Connection& package) const {  // of newcomers: see unitsCalledOtherwise
        return unitsCalledOtherwise(cn_, package, "select B0110 from " + table_ + " where IsNew=1");
    }
    // Names of those whose department or post isn't here. Asked after they were taken in: they have kept
    // their own one.
    QStringList unplaced() const;
    // Who has the identity number of a newcomer here, by his name and place.
    QStringList others(const common::Rights& rights) const;
    void requireOwn() const;   // their units are known here, and their numbers aren't somebody else's
    void requireHere() const;  // nobody new stands here in another unit
    // Nor in another category. Who retires still stands where he worked.
    void requireCategory() const;
    void requireSettled() const;  // nobody has a wage business that isn't finished
    void requireSeen(const QString& where = "1=1") const;

  private:
    bool followUnits(ado::Connection& package) const;
    ado::Connection& cn_;
    common::SetTable main_;
    QString seen_;  // condition on the main set; empty: everybody
    common::WorkTable table_;
};

}  // namespace exchange
