#pragma once

namespace start {
class Program;
}

namespace intake {

// The life of the program: a login, unless the command line has one, and the wizard.
int run(start::Program& program);

}  // namespace intake
