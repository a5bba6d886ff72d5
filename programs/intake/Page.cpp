/*
 * Lets a recomputation through without a question while the result has no manual corrections;
 * otherwise only OK in the warning permits it.
 */
#include "intake/Page.h"

#include "desktop/Messages.h"

namespace intake {

bool Page::mayRecompute() {
    return !person().isCorrected() ||
           desktop::MsgBox(
               this,
               {.text = "录入的信息有变化，工资要重新计算，在调入结果中手工修改的内容会丢失。是否继续？",
                .title = {},
                .icon = desktop::Icon::Question,
                .buttons = desktop::Buttons::OkCancel,
                .loses = true}) == desktop::Answer::Ok;
}

}  // namespace intake
