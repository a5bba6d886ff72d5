#include "components/QueryCenter.h"

#include "components/dlgCompoundQuery.h"

namespace components {

bool QueryCenter::ShowCompoundQuery(QWidget* parent) {
    dlgCompoundQuery dialog(*this, parent);
    condition_ = dialog.exec() == QDialog::Accepted ? dialog.Condition() : QString();
    return !condition_.isEmpty();
}

}  // namespace components
