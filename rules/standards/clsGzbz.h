#pragma once

#include <QStringList>
#include <memory>

#include "standards/Standards.h"

namespace standards {

// Single wage standards for other programs. The file opens at the first question. What can't be
// answered counts as a missing row: "0", for the reform the empty text. Why is kept until it is taken.
class clsGzbz {
  public:
    const QString& AppPath() const { return appPath_; }
    void setAppPath(const QString& folder) { appPath_ = folder; }
    // Its installation has the standards, unless AppPath names a folder.
    void setCn(ado::Connection* cn) { cn_ = cn; }

    QString JgGwyJbGzbz(const QString& vLevel, const QString& vDc);
    QString JgGwyZwGzbz(const QString& vZw, const QString& vLdZw);
    QString JgGwyTgb(const QString& vZw, const QString& vTgNx, const QString& vRzNx);
    QString JgJsgrJsdjGzbz(const QString& vJsdj);
    QString JgJsgrGwGzbz(const QString& vJsdj, const QString& vDc);
    QString JgPtgrGwGzbz(const QString& vDc);
    QString SyJsgrGwGzbz(const QString& vGwDj, bool vTeacherOrNurse = false, bool vGeologic = false);
    QString SyJsgrXJGzbz(const QString& vLevel, bool vTeacherOrNurse = false);
    QString SyPtgrXJGzbz(const QString& vLevel, bool vTeacherOrNurse = false);
    QString SyXzglXJGzbz(const QString& vLevel, bool vTeacherOrNurse = false);
    QString SyZyjsXJGzbz(const QString& vLevel, bool vTeacherOrNurse = false);
    QString SyXzglGwGzbz(const QString& vGwDj, bool vTeacherOrNurse = false, bool vGeologic = false);
    QString SyZyjsGwGzbz(const QString& vGwDj, bool vTeacherOrNurse = false, bool vGeologic = false);

    QStringList takeMessages() { return std::exchange(messages_, {}); }

  private:
    template <typename Question>
    QString ask(const QString& missing, Question question);
    QString amount(const Standard& standard, const QStringList& key, int value = 0);

    QString appPath_;
    ado::Connection* cn_ = nullptr;
    QStringList messages_;
    std::shared_ptr<Standards> standards_;
};

}  // namespace standards
