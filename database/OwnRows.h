#pragma once

#include <QMap>
#include <QStringList>

namespace ado {
class Connection;
}

namespace database {

// Formulas, standard tables, forms, cards and businesses are known by numbers. Those from here on belong to
// the office; below them a new version may bring its own.
inline constexpr int firstOwnNumber = 9000;

// The next ones of the office's. A row that several databases have gets the same one in each.
class FreeNumbers {
  public:
    explicit FreeNumbers(const QStringList& databases);  // files
    int of(const QString& kind, int number, const QString& caption);

  private:
    QMap<QString, int> next_, given_;
};

// What an office made of such rows, while an upgrade merges a fresh installation into its database. "Former"
// is the fresh one of its own version, of which this changes captions meanwhile.
class OwnRows {
  public:
    // What has a number that the suite now uses for something else gets a free one of the office's, with all
    // that names it. Businesses have the suite's captions until settle(), since rows are compared by them.
    OwnRows(const QString& path, const QString& fresh, const QString& former, FreeNumbers& numbers);
    // Own captions come back, and whoever may use all businesses of a category, or all forms, gets the new
    // ones.
    void settle() const;
    QStringList moved;

  private:
    void open(ado::Connection& cn, ado::Connection& former) const;
    void takeCaptions(ado::Connection& cn, ado::Connection& fresh, ado::Connection& former);

    const QString path_, former_;
    QMap<int, QString> captions_, delivered_, businesses_, forms_;
};

}  // namespace database
