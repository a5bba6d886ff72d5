#pragma once

namespace start {
class Program;
}

namespace paydesk {

// Login and main window, until the user leaves.
int run(start::Program& program);

}  // namespace paydesk
