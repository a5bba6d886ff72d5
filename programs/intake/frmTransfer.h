#pragma once

#include <functional>
#include <memory>

#include "intake/Page.h"

namespace Ui {
class frmTransfer;
}

namespace intake {

// As what the person enters.
class frmTransfer : public Page {
    Q_OBJECT
  public:
    // mayLeave: asks what becomes of the entries for the present person.
    frmTransfer(Session& session, std::function<bool()> mayLeave);
    ~frmTransfer() override;
    void load() override;
    bool next() override;

  private:
    const newcomers::Kind* chosen() const;
    bool change(const newcomers::Kind& kind);

    const std::function<bool()> mayLeave_;
    std::unique_ptr<Ui::frmTransfer> ui_;
};

}  // namespace intake
