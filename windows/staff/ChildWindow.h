#pragma once

#include <QCloseEvent>
#include <QHash>
#include <QWidget>
#include <functional>

#include "common/Names.h"
#include "queries/QueryResult.h"
#include "start/Commands.h"

namespace staff {

class MainForm;
class Session;

// Switches of the main menu that every window follows.
struct ViewOptions {
    bool undomodel = true;        // changes can be taken back
    bool contract = false;        // changes of linked fields are recorded
    bool autofieldcheck = false;  // a card checks all its values before it's saved
    bool dephavechild = true;     // a node shows what lies below it too
    bool showstation = false;     // the tree shows posts
};

// A window inside the main window: list, view, template, registration form. It answers commands of the main
// menu, which go to the active one.
class ChildWindow : public QWidget {
    Q_OBJECT
  public:
    explicit ChildWindow(MainForm& main);

    bool isPossible(const QString& command) const;  // False also when it doesn't answer it
    bool isOn(const QString& command) const;        // for those that switch something
    virtual void run(const QString& command);

    // Condition on the main set for the node that is chosen in its tree; "1=1": everybody.
    virtual QString treelocal() const { return "1=1"; }
    queries::QueryResult result;   // of the last query
    queries::Scope scope() const;  // whom a query can find
    // Key query of exactly those who are shown. What a command does for all of them is for these and nobody
    // else; common::PersonKeys keeps them while it changes what the query asks for.
    QString shown() const { return shownOf(cxstring()); }
    // Those of a query who are shown at the chosen place.
    virtual QString shownOf(const QString& query) const { return scope().keyQuery(query); }
    // The answer as another tree, or none, has to show it: it names exactly those who stand here.
    virtual queries::QueryResult found() const;
    virtual QString cxstring() const { return result.cxstring(); }

    // An open cell is written. False: its value was refused and waits for the user, so nothing may change
    // below it.
    virtual bool commit() { return true; }
    virtual void dropEmpty() {}  // rows that were added and hold nothing
    // Others come in place of those shown. False: a refused value waits, or the user keeps what he would
    // lose.
    virtual bool mayLeave() { return commit(); }
    virtual bool mayClose() { return mayLeave(); }
    virtual void ShowQuery() = 0;  // the answer of a query is new, or given up
    enum Refresh { List, Tree, All };
    virtual void RefreshView(Refresh what = List) = 0;
    virtual void forgetEdits() {}     // a command built upon what was typed, so it can't be undone alone
    virtual void showCategory() = 0;  // another one, maybe with other rights
    virtual bool mayFollow(const ViewOptions&) { return true; }  // False: the user would lose something
    virtual void follow(const ViewOptions&) {}
    virtual bool isEditable() const { return false; }  // has it cells that may be opened for changes?
    virtual void setEditing(bool) {}
    virtual common::PersonKey current() const { return {}; }
    // For the status bar.
    virtual QString state() const { return "就绪"; }
    virtual QString place() const { return {}; }  // "行:1/28"

  signals:
    void stateChanged();  // commands may have become possible or impossible

  protected:
    void closeEvent(QCloseEvent* event) override;
    // Names a command of the main menu, such as "DeleteRec".
    void answer(
        const QString& command, std::function<void()> step,
        std::function<bool()> isPossible = [] { return true; },
        std::function<bool()> isOn = [] { return false; });

    // The main menu does here what the window's tool bar does, by the same states and rights.
    void answerLike(const QHash<QString, QString>& keys, const start::Commands& commands);

    MainForm& main_;
    Session& session_;

  private:
    struct Answer {
        std::function<void()> step;
        std::function<bool()> isPossible, isOn;
    };
    QHash<QString, Answer> answers_;
};

}  // namespace staff
