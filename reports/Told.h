#pragma once

#include <exception>

#include "platform/desktop/Messages.h"

namespace reports {

// Runs a step. False: it failed, and the user was told what couldn't be done and why.
template <typename Step>
bool told(QWidget* parent, const QString& what, Step&& step) {
    try {
        step();
        return true;
    } catch (const std::exception& error) {
        desktop::MsgBox(parent, what + "\n" + QString::fromUtf8(error.what()), "报表",
                        desktop::Icon::Warning);
        return false;
    }
}

}  // namespace reports
