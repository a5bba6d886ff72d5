#pragma once

#include <QMainWindow>
#include <memory>
#include <vector>

#include "reportkit/DataFile.h"
#include "reportkit/Order.h"
#include "start/Session.h"

class QCheckBox;
class QLabel;
class QLineEdit;
class QProgressBar;
class QPushButton;
class QToolButton;
namespace Ui {
class TForm1;
}
namespace start {
class EmptyHint;
}

namespace reportkit {

class Correction;

// The one window of the tool: a page for each report, shown once the user is connected. The unit and the year
// that are chosen on the first one count for all.
class TForm1 : public QMainWindow {
    Q_OBJECT
  public:
    TForm1(const start::SuiteProgram& program, const ado::Login& handedOver, QWidget* parent = nullptr);
    ~TForm1() override;
    void load();

    QString UnitCode;

  private:
    // Persons of a report whose number its page tells.
    struct Part {
        QLabel* label;
        QString caption, gauge;  // in front of the number, and of the progress
    };
    struct Report {
        QLineEdit* path;
        QToolButton* choose;
        QPushButton* make;
        QCheckBox* preview;
        QProgressBar* gauge;  // may be missing
        QString name;         // "{Y}" stands for the year
        std::vector<Part> parts;
        QStringList categories;
        std::function<void(const Order& order, const QString& path)> write;
        QString done;  // empty: nothing is said
        bool hasWages = true;
    };
    void addReports();
    void connectDatabase();
    void logIn(const ado::Login& login);
    void showPages();
    void showYears();
    void showScope();
    void tell(const QString& text, const QStringList& names = {});
    QString isUnit();
    void findUnits();
    void takeUnit(int row);
    void requireUnit(const QString& code);  // throws for one that the user may not see
    QString realName(const QString& code);
    bool isMeant(const QString& code, const QString& name);
    bool hasUnit();
    void saveUnit();

    Order order();
    int year() const;
    QString nameOf(const Report& report) const;
    QString pathOf(const Report& report) const;
    void choosePath(const Report& report);
    void makeReport(const Report& report);
    // Who isn't in a report: names with the reason, and how many the user may not see.
    struct Missing {
        QStringList persons = {};
        int unseen = 0;
    };
    Missing write(const Report& report, const QString& path);
    void showPart(const Report& report, int part, int done, int persons);
    QString leftOut(const QStringList& categories);
    void correctWages();
    void showLog(const Correction& correction);

    const start::SuiteProgram& program_;
    ado::Login handedOver_;
    std::unique_ptr<Ui::TForm1> ui_;
    std::unique_ptr<start::Session> session_;  // nothing before the user is connected
    DataFile data_;
    QString unitName_;  // as saved with its code
    QString agreed_;    // code and name of which the user said that they belong together
    start::EmptyHint* emptyList_;
    std::vector<Report> reports_;
};

}  // namespace reportkit
