#pragma once

#include <QDialog>
#include <memory>

namespace Ui {
class dlgDatabaseSettings;
}

namespace start {

class SuiteConfig;

// Server, databases and user for the next login.
class dlgDatabaseSettings : public QDialog {
    Q_OBJECT
  public:
    explicit dlgDatabaseSettings(const SuiteConfig& config, QWidget* parent = nullptr);
    ~dlgDatabaseSettings() override;

  private:
    void browse();
    void save();

    const SuiteConfig& config_;
    std::unique_ptr<Ui::dlgDatabaseSettings> ui_;
};

}  // namespace start
