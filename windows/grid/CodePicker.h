#pragma once

#include <QLineEdit>
#include <QTreeWidget>

#include "common/CodeBook.h"

namespace grid {

// A field for a code: its list opens below and finds by code, initials or text. Without a sought text it
// shows the tree of the class.
class CodePicker : public QLineEdit {
    Q_OBJECT

  public:
    CodePicker(const common::CodeBook& codes, const QString& codeClass, QWidget* parent = nullptr);

    // Offers only the departments of this unit, or its posts, as the field takes them.
    void setUnit(const QString& code, const QString& field) { unit_ = code, field_ = field; }
    // Takes every code that the user may see, upper ones too; a record holds only some. Several that are
    // called alike can be taken together: by their name.
    void setForQueries() { isForQueries_ = true; }
    void setCentred(bool on) { isCentred_ = on; }  // the list opens in the middle of the window
    void setCode(const QString& code) { setCode(code, codes_.description(class_, code)); }
    void setCode(const QString& code, const QString& text);
    void open();  // shows the tree with the code selected
    bool isOpen() const { return list_ && list_->isVisible(); }
    // The chosen code, or what was typed when nothing fits it.
    QString code() const;
    QTreeWidget* list();

  signals:
    void picked();  // with the mouse

  protected:
    void keyPressEvent(QKeyEvent* event) override;
    void focusOutEvent(QFocusEvent* event) override;

  private:
    bool copyWithCode() const;  // False: only a part of a text is selected
    void openList();
    void showTree();
    void showMatches(const QString& sought);
    void offerAll(const QString& name);
    QTreeWidgetItem* add(const common::CodeItem& item, QTreeWidgetItem* parent);
    bool isOffered(const common::CodeItem& item) const;
    bool mayTake(const common::CodeItem& item) const {
        return isForQueries_ ? item.isAllowed
                             : item.mayBeEntered && (unit_.isEmpty() || common::isPlaceOf(field_, item));
    }

    const common::CodeBook& codes_;
    QString class_, unit_, field_, code_;
    bool edited_ = false, isForQueries_ = false, isCentred_ = false;
    QTreeWidget* list_ = nullptr;  // made when it's needed: a card has many fields
};

}  // namespace grid
