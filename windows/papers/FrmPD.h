#pragma once

#include <QDialog>
#include <functional>
#include <memory>
#include <vector>

#include "common/CodeBook.h"
#include "common/Names.h"

namespace Ui {
class FrmPD;
}

namespace papers {

// Prints the forms of many, in runs of a chosen size: what was printed leaves the list, so the next run goes
// on with the rest.
class FrmPD : public QDialog {
    Q_OBJECT
  public:
    struct Entry {
        common::PersonKey key;
        QString name, unit;
    };
    // Prints these as one job; False: it failed or was stopped, and has told so.
    using Print = std::function<bool(const std::vector<common::PersonKey>& keys)>;

    FrmPD(std::vector<Entry> entries, const QString& secondColumn, Print print, QWidget* parent);
    ~FrmPD() override;

  protected:
    void done(int result) override;

  private:
    void FillPrintList();
    void check(const std::function<bool(bool wasChecked)>& state);
    void showCount();
    void StartBatchPrint();

    std::unique_ptr<Ui::FrmPD> ui_;
    std::vector<Entry> entries_;
    Print print_;
    int printed_ = 0;
    int offered_ = 0;  // for one print; what the officer sets in its place is kept
};

// Lists the persons (units) of a key query and prints those whom the user chooses. When there is nobody, it
// says so.
void printMany(ado::Connection& cn, const common::SetTable& main, const QString& keys,
               const common::CodeBook& codes, QWidget* window, const FrmPD::Print& print);

}  // namespace papers
