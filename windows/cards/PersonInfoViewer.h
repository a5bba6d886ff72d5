#pragma once

#include <QDialog>
#include <memory>

#include "common/CodeBook.h"
#include "common/FieldModel.h"

namespace Ui {
class PersonInfoViewer;
}

namespace cards {

// All that is recorded of one person or unit, to read: the built sets of the category that the user may see.
class PersonInfoViewer : public QDialog {
    Q_OBJECT
  public:
    explicit PersonInfoViewer(QWidget* parent = nullptr);
    ~PersonInfoViewer() override;

    // Tables that are read in place of those of sets, as in grid::RowpadSettings.
    QHash<QString, QString> Instead;

    // Modal. A unit itself: its own category ("C001") and the person code "UUUUUUUUUU".
    void ShowDetails(ado::Connection& cn, const QString& category, const QString& user, const QString& unit,
                     const QString& person);

  private:
    void listSets(const QString& user);
    void showPhoto();
    void showSet();
    bool isUnit() const { return category_.startsWith('C'); }
    ado::Recordset rowsOf(const QString& table) const;

    ado::Connection* cn_ = nullptr;
    QString category_;
    common::PersonKey key_;
    common::Rights rights_;
    std::unique_ptr<common::CodeBook> codes_;
    std::unique_ptr<Ui::PersonInfoViewer> ui_;
};

}  // namespace cards
