/*
 * Starts the program with its own session and window types.
 */
#include "duewatch/frmMain.h"
#include "start/Program.h"

int main(int argc, char** argv) {
    return start::runProgram<duewatch::Session, duewatch::frmMain>(argc, argv, "Duewatch");
}
