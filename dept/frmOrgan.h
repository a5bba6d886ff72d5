#pragma once

#include <QHash>
#include <QMainWindow>
#include <memory>

#include "dept/OrganView.h"
#include "dept/Session.h"
#include "start/Commands.h"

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

    // Opens the tree as far as needed. False: no such node. The code is a copy, as nodes come and go on the
    // way.
    bool select(QString code);
    DragOperation operation() const { return operation_; }

  protected:
    bool eventFilter(QObject* watched, QEvent* event) override;
    void closeEvent(QCloseEvent* event) override;

  private:
    void addCommands();
    void placeCommands();
    void showPopup(const QPoint& at);

    NodeItem* itemOf(const QString& code) const { return items_.value(code); }
    void loadChildren(NodeItem* item);
    void FillNodeChildren(NodeItem* item);
    void fillList(const NodeItem* item);
    void selectNode(NodeItem* item);
    void enableCommands(const NodeItem* item);
    void reload(QString code);
    ado::Recordset childrenOf(const QString& code);

    const NodeItem* chosen() const;  // on which the commands work
    void createNode(Kind kind);
    void modifyNode();
    void revokeNode();
    void modifyLength();
    void sendCodes();
    void receiveCodes();
    void showLegend();
    void setOperation(DragOperation operation);
    bool checkCodes();
    void carryOut(const Node& source, const Node& target);
    // What a step refuses is told, and nothing has changed.
    bool guarded(const std::function<void()>& step);

    Session& session_;
    std::unique_ptr<Ui::frmOrgan> ui_;
    start::Commands commands_;
    QHash<QString, NodeItem*> items_;  // of the tree, by code
    bool listActive_ = false;          // the list had the focus last
    DragOperation operation_ = DragOperation::None;
};

}  // namespace dept
