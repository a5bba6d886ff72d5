#pragma once

#include <QDialog>
#include <functional>
#include <memory>
#include <optional>

#include "common/CodeBook.h"
#include "common/Viewer.h"
#include "persons/UnitPersons.h"
#include "transfer/Chosen.h"
#include "transfer/DragView.h"

namespace Ui {
class frmTransfer;
}

namespace transfer {

// What the window is for.
enum class Use {
    Places = 0,     // persons go to other units, departments and posts
    Category = 1,   // or into another category
    Revoke = 2,     // a unit that is merged or revoked loses its persons first, to wherever they are taken
    Selection = 9,  // persons are only chosen, for the caller
};

struct TransferSettings {
    Use UseType = Use::Places;
    QString CurUnit = {};                     // the unit, department or post from which they come; empty: any
    QVector<common::PersonKey> persons = {};  // selected at the beginning
    bool offersFiling = true;                 // of open wage businesses, which else go along to another place
};

// Moves persons: the officer takes them from the left to their new places on the right, by dragging or with
// the keyboard, reads what will happen and confirms it.
//
//   transfer::frmTransfer window(session.viewer("A001"), {.UseType = transfer::Use::Places}, this);
//   window.load();
//   window.exec();
//   if (window.m_ok) …
class frmTransfer : public QDialog {
    Q_OBJECT
  public:
    // Without a category the window begins with the first one.
    frmTransfer(common::Viewer viewer, TransferSettings settings, QWidget* parent = nullptr);
    ~frmTransfer() override;
    void load();
    void reject() override;  // asks when persons stand in places that nobody confirmed

    bool m_ok = false;  // a transfer was carried out, and the user didn't cancel what remained
    QVector<common::PersonKey> selection;  // of Use::Selection; empty unless it was confirmed

  private:
    bool isTo(Use use) const { return settings_.UseType == use; }
    bool toList() const { return isTo(Use::Category) || isTo(Use::Selection); }
    void connectAll();
    void guarded(const std::function<void()>& step);

    void loadCategories();
    void chooseCategory();
    std::vector<persons::Remaining> remaining();
    void locatePersons();
    void loadTrees();
    void reload();  // after other persons have been chosen
    void LoadList();
    void showList(bool isShown);
    void query();
    void enable();

    PersonTree& source() const;
    PersonTree& target() const;
    QString allowed() const;  // condition on those who may be taken
    QString nodeCondition(const tree::TreeNode& node, bool withLower) const;
    QString selectedNodes() const;
    QVector<common::PersonKey> selectedKeys() const;  // on the right
    bool hasDepartments(const QString& unit) const;
    std::optional<QString> refusal(const QModelIndex& node) const;
    Place placeOf(const tree::TreeNode& node) const;

    void take();
    void place(const QVector<common::PersonKey>& keys);
    void takeBack(const QVector<common::PersonKey>& keys);
    void drop(const QWidget* from, const QWidget* to);

    void confirm();
    QString laterWages(const QVector<Chosen::Person>& persons, const QVector<QDate>& retired);
    QString categoryChange();
    std::optional<persons::TraPerson::Settle> settlement();
    // "Retired": when each of them did, where they go to the retired.
    QVector<persons::Moved> DoTransfer(const QVector<Chosen::Person>& persons,
                                       const persons::TraPerson::Settle& settle,
                                       const QVector<QDate>& retired);
    QStringList report(const QVector<Chosen::Person>& persons, const QStringList& lines,
                       const QVector<persons::Moved>& moved);
    void goOnWithOthers(const QStringList& moved);
    QString placeName(const QString& unit, const QString& code) const;
    QString line(const Chosen::Person& person) const;

    common::Viewer viewer_;
    TransferSettings settings_;
    std::unique_ptr<Ui::frmTransfer> ui_;
    common::CodeBook codes_;
    Chosen chosen_;
    Dragging dragging_;
    QVector<common::PersonKey> dragged_;  // persons on the right
    QString ListQuery_;                   // condition on the persons of the list on the left
};

}  // namespace transfer
