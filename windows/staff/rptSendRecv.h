#pragma once

#include <QVector>
#include <QWidget>

namespace staff {

class Session;

// Registration forms and rosters go to another office and come from there.
class rptSendRecv {
  public:
    rptSendRecv(Session& session, QWidget* window) : session_(session), window_(window) {}

    void AddDataForSend(int code) { codes_ << code; }
    void AddDbToSend();  // asks where to, and sends those that were added
    // Asks which file, and before it replaces a form. False: nothing has changed.
    bool ReceiveData();

  private:
    bool LoadDataToDb(const QString& file);
    Session& session_;
    QWidget* window_;
    QVector<int> codes_;
};

}  // namespace staff
