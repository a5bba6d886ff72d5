#pragma once

#include <QDate>
#include <QList>
#include <QString>
#include <QVariant>
#include <vector>

#include "common/Names.h"
#include "platform/ado/Connection.h"

namespace postmove {

struct Columns {
    QString names;  // ",XJ,XJGZ"
    QVariantList values;
};

// A state of a wage history as it is stored: an order in GT_A055… and the wage that it sets in GT_A058….
struct StoredState {
    QDate from;
    QString reason, kind;  // GZBDYY, RYLB
    Columns order, wage;
    bool current = false;
};

// Replaces the computed history of a person.
void writeHistory(ado::Connection& cn, const QString& category, const common::PersonKey& key,
                  const std::vector<StoredState>& states);

// Where the posts of a category stand.
struct PostSet {
    const char* table;
    const char* date;
    const char* code;
    const char* failedYears;  // years assessed below competent
    int usualId = 0;          // a new record prefers this ID; 0: the place that its date gives it
    bool byDay = false;       // two dates are the same on the same day, else in the same month
};

// Adds posts that the history finds. Records of an earlier history go first; those of users stay.
class PostRecords {
  public:
    PostRecords(ado::Connection& cn, const PostSet& set, const common::PersonKey& key);
    // ID of the new record, or 0 when the post is on record already. A record without date gets this one.
    int add(const QDate& date, const QString& code);
    // The last record becomes the current one when posts were added, and gets the number of failed years.
    void close(int failedYears);

  private:
    struct Post {
        int id;
        QDate date;
        QString code;
    };
    void read();
    int freeId(int before, int after) const;
    // A statement whose condition goes on with the person's key
    void execute(const QString& sql, const QVariantList& parameters = {});

    ado::Connection& cn_;
    const PostSet& set_;
    const common::PersonKey key_;
    std::vector<Post> posts_;  // by date
    bool read_ = false;
};

}  // namespace postmove
