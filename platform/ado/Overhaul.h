#pragma once

#include <QString>
#include <QStringList>
#include <memory>

namespace ado {

class Presence;

// A change of a whole installation, all or nothing. Nobody works in it meanwhile. All databases are copied
// first, and unless commit() is reached the copy is put back: at the end of this object, or after a crash by
// the next one who opens the installation.
class Overhaul {
  public:
    // "others" are files beside the databases that may be changed too.
    explicit Overhaul(const QString& folder, const QStringList& others = {});
    ~Overhaul();
    Overhaul(const Overhaul&) = delete;
    Overhaul& operator=(const Overhaul&) = delete;

    // Files of the installation's databases, all but master.db.
    const QStringList& databases() const { return databases_; }
    // The copy stays as this folder; without a name it goes.
    void commit(const QString& copy = {});

  private:
    QString folder_;
    QStringList databases_;
    std::unique_ptr<Presence> presence_;
};

// Puts the copy of an unfinished change back.
void undoOverhaul(const QString& folder);

// Gives a database file what a newer fresh one has beyond it: tables, columns, indexes, views and rows. A row
// that is there stays as its owner made it; only values that still are those of "former", the fresh file of
// its own version, take the new ones. What was in "former" and is gone now was deleted on purpose. "former"
// may be missing.
void bringUpToDate(const QString& file, const QString& fresh, const QString& former);

}  // namespace ado
