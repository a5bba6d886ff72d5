#pragma once

#include <QMainWindow>
#include <QSet>
#include <memory>
#include <optional>

#include "dept/OrganModel.h"
#include "dept/Session.h"
#include "start/Commands.h"
#include "start/EmptyHint.h"

class QLabel;
namespace Ui {
class frmOrgan;
}

namespace dept {

// The organisation: its tree on the left, the children of one node on the right, and the commands that change
// it.
class frmOrgan : public QMainWindow {
  public:
    explicit frmOrgan(Session& session, QWidget* parent = nullptr);
    ~frmOrgan() override;
    void load();

    // Opens the tree as far as needed. False: no such node.
    bool select(const QString& code);
    DragOperation operation() const { return operation_; }

  protected:
    bool eventFilter(QObject* watched, QEvent* event) override;
    void closeEvent(QCloseEvent* event) override;

  private:
    void addCommands();
    void placeCommands();
    void showPopup(const QPoint& at);

    void selectNode(const QModelIndex& index);
    void FillNodeChildren(const QModelIndex& index);
    bool chooseInList(const QString& code);
    void openNodes();
    void enableCommands();
    void reload(const QString& code);
    void reloadAt(const QString& code);
    void showState();

    QModelIndex chosen() const;  // on which the commands work
    void createNode(Kind kind);
    void modifyNode();
    void revokeNode();
    Organisation::Persons countPersons(const QString& code);
    bool movePersons(const QString& code);
    void modifyLength();
    void sendCodes();
    void receiveCodes();
    void showLegend();

    void setOperation(DragOperation operation);
    bool checkCodes();
    QString refusalOf(const QModelIndex& source, const QModelIndex& target) const;
    bool confirmTransfer(const Structure& structure, const QString& source, const QString& target);
    bool confirmMerge(const Structure& structure, const QString& source, const QString& target);
    void carryOut(const QString& source, const QString& target);
    // What a step refuses is told, and nothing has changed.
    bool guarded(const std::function<void()>& step);

    Session& session_;
    std::unique_ptr<Ui::frmOrgan> ui_;
    start::Commands commands_;
    OrganModel* nodes_;
    start::EmptyHint* emptyList_ = nullptr;
    QLabel* state_;                 // in the status bar: the chosen node, or what to do next
    QSet<QString> open_{rootCode};  // codes of the nodes that are open in the tree
    bool listActive_ = false;       // the list had the focus last
    DragOperation operation_ = DragOperation::None;
    std::optional<Structure> structure_;  // while an operation is on
};

}  // namespace dept
