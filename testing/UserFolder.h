#pragma once

#include <QTemporaryDir>

namespace testing {

// The user's own folder for as long as this lives: settings, layouts, logs. Removed at the end.
class UserFolder : public QTemporaryDir {
  public:
    UserFolder() : before_(qgetenv("SUITE_HOME")) { qputenv("SUITE_HOME", path().toUtf8()); }
    ~UserFolder() { qputenv("SUITE_HOME", before_); }

  private:
    QByteArray before_;
};

}  // namespace testing
