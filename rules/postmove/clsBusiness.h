#pragma once

#include <QString>
#include <QStringList>
#include <memory>

#include "ado/Connection.h"
#include "standards/Standards.h"

namespace common {
struct PersonKey;
}

namespace postmove {

class WageHistory;

// Transfers persons into staff categories: what each would have earned there since the reform of 2006
// replaces the computed rows of GT_A055… and GT_A058…, and the posts that follow from it get their records.
//
//   clsBusiness transfer;
//   transfer.setCn(&MainCn);  // its installation has the standards, unless AppPath names another folder
//   transfer.doConnectToMDB();
//   transfer.doConnectToSQL();
//   transfer.doTransferJgGwyBusiness(B0110, A0100, "A001");  // once for each person
//
// The methods always answer False: ask Succeeded. An error leaves the person as he was; one message names
// him. Messages are kept until the caller takes them, to show them. Many persons go much faster inside one
// ado::Transaction, while other programs wait; nobody should have to answer a message then:
//
//   ado::Transaction all(MainCn);
//   for (…) transfer.doTransferJgGwyBusiness(…);
//   all.commit();
//   … transfer.takeMessages() …
//
// Trace=name in the section Postmove of suite.ini keeps the states of the last person in a file of the user's
// folder.
class clsBusiness {
  public:
    const QString& AppPath() const { return appPath_; }
    void setAppPath(const QString& folder) { appPath_ = folder; }
    ado::Connection* Cn() const { return cn_; }
    void setCn(ado::Connection* cn) { cn_ = cn; }
    // Up to which year histories go: the server's, unless one from 2006 on is set.
    int CurrentYear() const;
    void setCurrentYear(int year) { currentYear_ = year; }

    void doConnectToMDB();
    void doConnectToSQL();

    bool doTransferJgGwyBusiness(const QString& vB0110, const QString& vA0100, const QString& vTypeId);
    bool doTransferJgJsGrBusiness(const QString& vB0110, const QString& vA0100, const QString& vTypeId);
    bool doTransferJgPtGrBusiness(const QString& vB0110, const QString& vA0100, const QString& vTypeId);
    bool doTransferSyXzglBusiness(const QString& vB0110, const QString& vA0100, const QString& vTypeId);
    bool doTransferSyZyjsBusiness(const QString& vB0110, const QString& vA0100, const QString& vTypeId);
    bool doTransferSyJsgrBusiness(const QString& vB0110, const QString& vA0100, const QString& vTypeId);
    bool doTransferSyPtgrBusiness(const QString& vB0110, const QString& vA0100, const QString& vTypeId);
    bool doTransferYDYBusiness(const QString& vB0110, const QString& vA0100, const QString& vTypeId);

    // Has the last method written the history of its person? Not for who has no reform result.
    bool Succeeded() const { return succeeded_; }
    QStringList takeMessages() { return std::exchange(messages_, {}); }

    // Computes a fixed example up to 2015 for the trace: JGGWY, JGGR, SYPTGR, SYJSGR, SYZYJS or SYXZGL.
    void doDebug(const QString& vTypeId);

  private:
    template <typename Engine, typename... Kind>
    bool transfer(const char* category, const common::PersonKey& key, const Kind&... kind);
    bool hasStandards();
    // Who has a message: the name, or the person code without one.
    QString nameOf(const QString& category, const common::PersonKey& key) const;
    template <typename Step>
    bool tellErrors(Step step);
    void writeTrace(const WageHistory& history) const;

    QString appPath_, traceFile_;
    ado::Connection* cn_ = nullptr;
    std::shared_ptr<standards::Standards> standards_;
    bool told_ = false;  // that there are none
    bool succeeded_ = false;
    QStringList messages_;
    int currentYear_ = 0;
};

}  // namespace postmove
