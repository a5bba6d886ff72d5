#pragma once

#include <QDate>
#include <QList>
#include <QString>
#include <QVariant>
#include <vector>

#include "ado/Connection.h"
#include "common/Names.h"

namespace postmove {

// Further columns of a category in GT_A055… and GT_A058…: ",JCJTDC,JCJT".
struct StoredColumns {
    const char *order, *wage;
};

// A state of a wage history as it is stored: an order in GT_A055… and the wage that it sets in GT_A058….
struct StoredState {
    QDate from;
    QString reason, kind;      // GZBDYY, RYLB
    QVariantList order, wage;  // of the further columns
    bool current = false;
};

// Replaces the computed history of a person.
void writeHistory(ado::Connection& cn, const QString& category, const common::PersonKey& key,
                  const StoredColumns& columns, const std::vector<StoredState>& states);

// Where the posts of a category stand.
struct PostSet {
    const char *set, *category;
    const char* date;
    const char* code;
    const char* failedYears;      // years assessed below competent
    bool byDay = false;           // two dates are the same on the same day, else in the same month
    const char* probation = "0";  // code of records that are no post yet
};

// Adds posts that the history finds. Records of an earlier history go first; those of users stay, and who has
// one without a date keeps it as the current post.
class PostRecords {
  public:
    PostRecords(ado::Connection& cn, const PostSet& set, const common::PersonKey& key);
    // ID of the new record, or 0 when the post is on record already. A record without date gets this one.
    // since: a post that began from then on is the one that the person still had on the date, and the same
    // post as the next one is this very one.
    int add(const QDate& date, const QString& code, const QDate& since = {});
    // The last record is the current one again and gets the number of failed years.
    void close(int failedYears);

  private:
    // A statement on the table "%1" whose condition goes on with the person's key
    ado::Recordset execute(const QString& sql, const QVariantList& parameters = {}, const QString& more = {});
    void removeEmptyRecords();

    ado::Connection& cn_;
    const PostSet& set_;
    const common::SetTable table_;
    const common::PersonKey key_;
    bool changed_ = false;
};

}  // namespace postmove
