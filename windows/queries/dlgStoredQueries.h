#pragma once

#include <QDialog>
#include <memory>

#include "queries/StoredQueries.h"

namespace Ui {
class dlgStoredQueries;
}

namespace queries {

class QueryCenter;

// The queries that the user keeps, to show their results again.
class dlgStoredQueries : public QDialog {
    Q_OBJECT
  public:
    dlgStoredQueries(const QueryCenter& center, QWidget* parent);
    ~dlgStoredQueries() override;
    QString query() const;  // the chosen one; empty when there is none
    QString name() const;

  protected:
    void accept() override;  // only one that finds somebody

  private:
    void list();
    void remove();

    const QueryCenter& center_;
    StoredQueries stored_;
    QVector<NamedQuery> queries_;  // as listed
    std::unique_ptr<Ui::dlgStoredQueries> ui_;
};

// Asks first. False: it stays.
bool askToRemove(StoredQueries& stored, const NamedQuery& query, QWidget* parent);

}  // namespace queries
