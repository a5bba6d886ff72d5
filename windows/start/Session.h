#pragma once

#include "common/Viewer.h"
#include "start/SuitePrograms.h"
#include "start/SysCommon.h"

namespace start {

// A user at work in a program: login, rights, services. Every program derives its own from it, with what its
// windows share besides.
class Session {
  public:
    Session();
    virtual ~Session();
    Session(const Session&) = delete;
    Session& operator=(const Session&) = delete;

    // 0, or the number of the message that says why this user can't work with the program. Any other failure
    // throws.
    int open(const SuiteProgram& program, const Work& work);
    bool isOpen() const { return StandardCn.State() == 1; }
    const ado::Login& login() const { return login_; }
    const SuiteProgram& program() const { return *program_; }
    bool isOfFormerYear();  // the standard database is an archive: it is only read
    // What a window is called, which says when it shows a former year; that of the program has its caption.
    QString titled(const QString& caption);
    QString caption() { return titled(program_->caption); }

    ado::Connection StandardCn;  // the standard database: all persons, units, users and rights
    start::SysCommon SysCommon;
    QString CurrentUser;  // in capitals
    QString RealName;
    QString AppDir;  // folder of the programs, ends with "/"

    const common::Rights& rights() { return SysCommon.rights(); }
    common::Viewer viewer(const QString& category) { return {&StandardCn, CurrentUser, rights(), category}; }
    // Rights and codes may have changed since, even by a program that was started here.
    virtual void refresh() { SysCommon.LoadPrivileges(); }

  protected:
    // Opens what else the program needs. Answers as open does.
    virtual int enter(const Work&) { return 0; }
    // Who was refused doesn't stay in the databases: an upgrade would wait for his login window.
    virtual void leave() { StandardCn.Close(); }
    ado::Login login_;

  private:
    int admit(const Work& work);
    const SuiteProgram* program_ = nullptr;
};

}  // namespace start
