#pragma once

#include <QToolBar>

#include "grid/Rowpad.h"
#include "intake/Page.h"
#include "start/Commands.h"

namespace intake {

// The rows of the person in a set, with the commands to edit them.
class PersonGrid : public QWidget {
    Q_OBJECT
  public:
    PersonGrid(Session& session, const QString& title);
    // Fields: those that are shown, "A0405,A0430"; empty: all. Rows: a condition on them.
    void showSet(const QString& set, const QString& fields = {}, const QString& rows = {});
    void refresh();
    bool commit();
    start::Commands& commands() { return commands_; }
    void place(const QStringList& keys) { commands_.placeAlone(bar_, keys); }
    void setEditing(bool on);
    void readAgain() { grid_->ReadAgain(); }

  signals:
    void edited();

  private:
    void update();

    Session& session_;
    start::Commands commands_;
    QToolBar* bar_;
    grid::Rowpad* grid_;
};

// Pages that differ only in their set.
struct SetPageKind {
    const char *name, *caption;
    const char* set;  // empty: that of the posts, by the kind of staff
    const char* hint;
    const char* needed;  // of each record, for the wage; null: nothing
};
inline constexpr SetPageKind resumePage{"frmRzjl", "工作简历信息", "A023",
                                        "参加工作以来的经历，可以以后再补充。", nullptr};
inline constexpr SetPageKind educationPage{
    "FrmXL", "学历变动信息", "A004", "每个学历一条记录。取得新学历的下月起，工资可能提高，所以要填毕业时间。",
    "学历和毕业时间"};
inline constexpr SetPageKind placementPage{"FrmGDd", "高低定情况信息", "A028",
                                           "2006年7月以后的高定、低定；没有的直接进入下一步。",
                                           "类别、时间和级数（档数）"};
inline constexpr SetPageKind postPage{"FrmZWorGW", "职务变动信息", "",
                                      "2006年7月以后每次任职一条记录，工资从任职的下月起变动。",
                                      "职务（等级）和时间"};
inline constexpr SetPageKind athletePage{"FrmYdy", "运动员情况子集", "",
                                         "2006年7月以后的比赛成绩，成绩津贴按最好成绩确定。",
                                         "获奖时间、比赛层次和名次"};

class SetPage : public Page {
    Q_OBJECT
  public:
    SetPage(Session& session, const SetPageKind& kind);
    void load() override;
    bool next() override;
    bool commit() override { return grid_->commit(); }

  private:
    QString set() const;
    bool mayPassOver();
    bool compute();

    const SetPageKind& kind_;
    PersonGrid* grid_;
};

}  // namespace intake
