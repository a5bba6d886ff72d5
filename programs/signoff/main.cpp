/*
 * Starts the program by handing its session and main window types to the shared start-up template.
 */
#include "signoff/frmMain.h"
#include "start/Program.h"

int main(int argc, char** argv) {
    return start::runProgram<signoff::Session, signoff::frmMain>(argc, argv, "Signoff");
}
