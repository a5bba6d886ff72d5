#pragma once

#include <QDialog>
#include <memory>

#include "exchange/SendSchemes.h"

class QTreeWidgetItem;
namespace Ui {
class frmSend;
}

namespace staff {

class Session;

// Sends records of persons or units to another office: which sets and fields, of whom, and whether all rows
// or only the current ones. A choice can be kept as a scheme.
class frmSend : public QDialog {
    Q_OBJECT
  public:
    // Fields of the sets that were sent last; they are chosen when the window opens again.
    frmSend(Session& session, exchange::SetFields& last, QWidget* parent = nullptr);
    ~frmSend() override;
    void load();

  protected:
    bool eventFilter(QObject* watched, QEvent* event) override;

  private:
    void connectAll();
    void addActions();
    void guarded(const std::function<void()>& step);

    // --- sets and fields ---
    void listFields();
    void changed(QTreeWidgetItem* item);
    void tickAll(bool isOn);
    void tickSet(QTreeWidgetItem* set, bool isOn);
    void tickFields(const QStringList& sets, const exchange::SetFields& fields);
    std::optional<exchange::SendScheme> CollectSelection();

    // --- persons ---
    void setPersons(const QString& query);
    void askQuery();
    void pickPersons();
    void showScope();

    // --- schemes ---
    void listSchemes(const QString& chosen = {});
    QString currentScheme() const;  // empty: a new one
    void chooseScheme();
    bool LoadSendScheme(const QString& name);  // false: it's gone
    void saveScheme();
    void deleteScheme();

    void send();
    // Both answer where the package went; empty: the user gave up.
    QString SendCommon(exchange::RecordPackage& package, const QString& name);
    QString SendByFtp(exchange::RecordPackage& package, const QString& name);

    Session& session_;
    exchange::SetFields& last_;
    exchange::RecordSender sender_;
    exchange::SendSchemes schemes_;
    std::unique_ptr<Ui::frmSend> ui_;
    QString persons_;  // key query; empty: everybody
    int count_ = 0;    // of these
    int gone_ = 0;     // persons of the scheme who have left
    bool isSetting_ = false;
    Qt::CheckState pressed_ = Qt::Unchecked;  // of the tree's item, when the mouse went down
};

}  // namespace staff
