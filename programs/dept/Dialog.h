#pragma once

#include <QDialog>
#include <memory>

#include "dept/Organisation.h"

namespace Ui {
class Dialog;
}

namespace dept {

// Makes or changes a unit, department or post. It stays open until the node is stored.
class Dialog : public QDialog {
  public:
    Dialog(Organisation organisation, QWidget* parent);
    ~Dialog() override;

    void create(Kind kind, const Node& under);
    void modify(const Node& node);
    bool bCreateOk() const { return !code_.isEmpty(); }
    QString code() const { return code_; }  // of the stored node
    void reject() override;                 // asks first when something was typed

  private:
    void prepare(const QString& action, Kind kind);
    QStringList aliases() const;  // as they stand in the boxes
    bool mayHaveNamesakes(const Node& node);
    bool mayReplace(const Node& typed);
    Node changed(Node now, const Node& typed) const;
    void save();

    Organisation organisation_;
    std::unique_ptr<Ui::Dialog> ui_;
    QString parent_, code_;
    Node node_;  // before the change; without a code when a new one is made
    QStringList aliases_;
};

}  // namespace dept
