#pragma once

#include <QString>
#include <exception>

namespace files {

// One line in the user's log file. Never a password or a connection text.
void log(const QString& line);

// Runs a step that may fail without harm, and writes down when it did. Not for steps inside a transaction.
template <typename Step>
bool tolerate(const char* what, Step&& step) {
    try {
        step();
        return true;
    } catch (const std::exception& error) {
        log(QString("%1: %2").arg(QString::fromUtf8(what), QString::fromUtf8(error.what())));
        return false;
    }
}

}  // namespace files
