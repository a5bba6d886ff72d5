#pragma once

#include <QWidget>
#include <functional>

namespace testing {

// Runs "act" inside the next modal dialog that is named so, as the user would: set values, click, accept.
// Call before the code that opens the dialog. An empty name takes any but a progress. A dialog that never
// comes fails the test, and so does one that stays open. "When" is for work with several steps: on a slow day
// earlier ones show a progress too.
void onDialog(const QString& name, std::function<void(QWidget&)> act, std::function<bool()> when = {});
// In the next file dialog of this name.
void chooseFile(const QString& name, const QString& file);
void missDialogs();  // at the end of each test

// Handles events until the condition holds; False after the time is up.
bool waitFor(const std::function<bool()>& condition, int milliseconds = 5000);

// Brings the window to the front, as keys and shortcuts need it.
void activate(QWidget& window);

// Types into the box with the focus, and Enter. Chinese texts come from an input method.
void type(const QString& text);

// Saves a picture of a widget when SUITE_PICTURES names a folder, for a look at it.
void picture(QWidget& widget, const QString& name);

}  // namespace testing
