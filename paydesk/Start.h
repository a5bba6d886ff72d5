#pragma once

namespace components {
class Program;
}

namespace paydesk {

// Login and main window, until the user leaves.
int run(components::Program& program);

}  // namespace paydesk
