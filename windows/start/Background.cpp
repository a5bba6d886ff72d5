#include "start/Background.h"

#include <optional>

#include "ado/Turn.h"
#include "files/Log.h"

namespace start {

void Background::run(std::function<void()> work, std::function<void(bool isDone)> then) {
    stop();
    round_ = std::make_shared<bool>(true);
    thread_ = std::thread([this, round = round_, work = std::move(work), then = std::move(then)] {
        ado::Turn::giveWay();
        bool isDone = false, hasFailed = false;
        try {
            work();
            isDone = true;
        } catch (const std::exception& error) {
            hasFailed = !ado::Turn::wasStopped();
            if (hasFailed) files::log(QString("Background: ") + error.what());
        }
        QMetaObject::invokeMethod(
            this,
            [this, round, then, isDone, hasFailed] {
                if (!*round) return;
                round_.reset();
                if (!hasFailed) then(isDone);
            },
            Qt::QueuedConnection);
    });
}

void Background::stop() {
    if (!thread_.joinable()) return;
    std::optional<ado::Turn::Claim> claim;  // where the work is done, it would only stop other readers
    if (round_) {
        *std::exchange(round_, nullptr) = false;
        claim.emplace();
    }
    thread_.join();
}

}  // namespace start
