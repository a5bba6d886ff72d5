/*
 * Shows that there is nothing to set and, while a business is open, lists the captions of the
 * fields it is compared by.
 */
#include "signoff/ApprovalSetup.h"

#include "common/FieldModel.h"
#include "desktop/Messages.h"

namespace signoff {

void ApprovalSetup::ShowSetup(QWidget* parent) const {
    QString text = "工资业务审批没有需要设置的选项。";
    if (session_.CurrentBusiness->isOpen()) {
        QStringList compared;
        // A058.E5803 is looked up as E5803; a field that isn't found is left out.
        for (const QString& field :
             Audit(session_.MainCn, session_.CurrentBusiness->package()).comparedFields())
            if (const auto found = common::findField(session_.MainCn, field.section('.', 1)))
                compared << found->caption;
        text += "\n\n当前业务除了对照工资标准，还审核这些指标：\n" + compared.join("、");
    }
    desktop::MsgBox(parent, text, "设置");
}

}  // namespace signoff
