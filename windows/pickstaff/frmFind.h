#pragma once

#include <QDialog>
#include <functional>
#include <memory>

namespace Ui {
class frmFind;
}

namespace pickstaff {

// Asks for a name and has it looked up, as often as the user likes.
class frmFind : public QDialog {
    Q_OBJECT
  public:
    enum Next { Stay, Close };
    // position 0: from the present place
    using Search = std::function<Next(const QString& name, int position)>;

    explicit frmFind(QWidget* parent);
    ~frmFind() override;
    void setSearch(Search search) { search_ = std::move(search); }
    void setPositions(bool enabled);  // only lists know positions

  private:
    void find();
    std::unique_ptr<Ui::frmFind> ui_;
    Search search_;
};

}  // namespace pickstaff
