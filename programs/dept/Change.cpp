/*
 * Runs a step on its own copy of the organisation. Where conditions can't follow, it asks the
 * user, and only a yes runs the step a second time, after leaveConditions.
 */
#include "dept/Change.h"

#include "desktop/Messages.h"
#include "start/dlgProgress.h"

namespace dept {

bool change(QWidget* window, Organisation organisation, const std::function<void(Organisation&)>& step) {
    QStringList left;
    const auto attempt = [&] {
        return desktop::attempt(window, window->windowTitle(), [&] {
            try {
                start::withProgress("正在调整机构和人员...", window, [&] { step(organisation); });
            } catch (const ConditionsStay& stay) {
                // Caught before desktop::attempt sees it, so that the filled list leads to the
                // question and not to an error message.
                left = stay.conditions;
            }
        });
    };
    if (!attempt()) return false;
    if (left.isEmpty()) return true;
    if (desktop::MsgBox(
            window, {.text = "下列条件按编码限定范围，不能随这次调整改变，调整后需要人工修改。\n是否继续？",
                     .title = window->windowTitle(),
                     .icon = desktop::Icon::Warning,
                     .buttons = desktop::Buttons::YesNo,
                     .loses = true,
                     .names = left,
                     .counter = "个条件"}) != desktop::Answer::Yes)
        return false;
    organisation.leaveConditions();
    return attempt();
}

}  // namespace dept
