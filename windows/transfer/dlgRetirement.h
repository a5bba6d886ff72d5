#pragma once

#include <QDialog>
#include <QVector>

class QTreeWidget;
namespace queries {
class DateBox;
}

namespace transfer {

// Asks when persons retired: one date for all of them, and another one for whom it's different.
class dlgRetirement : public QDialog {
    Q_OBJECT
  public:
    dlgRetirement(const QStringList& persons, QWidget* parent);
    QVector<QDate> dates() const;  // in their order
    void accept() override;

  private:
    queries::DateBox* all_;
    QTreeWidget* persons_;
};

}  // namespace transfer
