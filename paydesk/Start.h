#pragma once

namespace paydesk {

// Login and main window, until the user leaves.
int run();

}  // namespace paydesk
