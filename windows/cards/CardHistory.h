#pragma once

#include "cards/CardStore.h"

namespace cards {

// "指标项职务的值由 科员 修改为： 科长"
QString stepText(const common::FieldValues& texts, const common::Field& field, const QVariant& before,
                 const QVariant& after);

// What the user has done on a card, and can take back.
class CardHistory {
  public:
    struct Step {
        QString text;
        std::optional<CardAct> act = {};  // written to the database
        int entry = -1;                   // else typed into this box
        QVariant before = {}, after = {};
    };
    static constexpr int most = 21;

    const QVector<Step>& done() const { return done_; }  // the last one last
    const QVector<Step>& undone() const { return undone_; }
    void add(const Step& step);  // a save takes what was typed before it along
    void undo();                 // the last one has been taken back
    void redo();
    void forgetTyped();  // the boxes hold other values now
    void clear();

  private:
    QVector<Step> done_, undone_;
};

}  // namespace cards
