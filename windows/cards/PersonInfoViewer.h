#pragma once

#include <QDialog>
#include <memory>

#include "common/CodeBook.h"
#include "common/FieldModel.h"
#include "common/Viewer.h"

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

    // Modal. A unit is looked at with its own category ("C001").
    void ShowDetails(const common::Viewer& viewer, const common::PersonKey& key);

  private:
    void listSets();
    void showPhoto();
    void showSet();
    ado::Recordset rowsOf(const QString& table) const;

    common::Viewer viewer_;
    common::PersonKey key_;
    std::unique_ptr<common::CodeBook> codes_;
    std::unique_ptr<Ui::PersonInfoViewer> ui_;
};

}  // namespace cards
