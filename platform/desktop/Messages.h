#pragma once

#include <QString>
#include <QStringList>
#include <QWidget>
#include <exception>
#include <functional>
#include <vector>

namespace desktop {

enum class Icon { None, Information, Question, Warning, Critical };
enum class Buttons { Ok, OkCancel, YesNo, YesNoCancel, Yes };
enum class Answer { Ok = 1, Cancel = 2, Yes = 6, No = 7, Other = 8 };

struct Message {
    QString text, title = {};
    Icon icon = Icon::Information;
    Buttons buttons = Buttons::Ok;
    bool loses = false;  // something would be lost: Enter answers No or Cancel
    QStringList names =
        {};  // whom the text speaks of: shown below it with their number, in a list that scrolls
    QString counter = "人";  // what stands behind that number: "共 12 人"
    QString other = {};      // caption of one more button, which answers Other
};

// The suite's message box. While a Messages object lives, it is told instead of the user.
//
//   MsgBox(this, {.text = "是否删除？", .title = "提示", .buttons = Buttons::YesNo, .loses = true});
Answer MsgBox(QWidget* parent, const Message& message);
Answer MsgBox(QWidget* parent, const QString& text, const QString& title, Icon icon = Icon::Information,
              Buttons buttons = Buttons::Ok);

// May what wasn't saved be given up? "录入的内容": "录入的内容还没有保存。放弃它吗？"
bool mayGiveUp(QWidget* parent, const QString& what);

// How a failure reads in a message box. A program may know plainer words for those that only help its makers;
// these stand in the log then.
QString wordsOf(const std::exception& failure);
void setWords(std::function<QString(const std::exception& failure)> words);

// Runs a step that the user asked for. A failure is written to the log and shown, and answers False.
bool attempt(QWidget* parent, const QString& title, const std::function<void()>& step,
             Icon icon = Icon::Warning);

// Notes the messages of a test and answers them.
class Messages {
  public:
    Messages();
    ~Messages();
    // Given in this order; without one: Ok, or Yes.
    void answer(std::vector<Answer> answers) { answers_ = std::move(answers); }
    const std::vector<Message>& shown() const { return shown_; }
    QStringList texts() const;
    void clear() { shown_.clear(); }

  private:
    friend Answer MsgBox(QWidget*, const Message&);
    std::vector<Answer> answers_;
    std::vector<Message> shown_;
    Messages* before_;
};

// The pointer shows an hourglass as long as this lives.
class BusyPointer {
  public:
    BusyPointer();
    ~BusyPointer();
    BusyPointer(const BusyPointer&) = delete;
    BusyPointer& operator=(const BusyPointer&) = delete;
};

}  // namespace desktop
