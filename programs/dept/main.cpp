/*
 * Hands the command line to the shared start routine with this program's session and window.
 */
#include "dept/frmOrgan.h"
#include "start/Program.h"

int main(int argc, char** argv) {
    return start::runProgram<dept::Session, dept::frmOrgan>(argc, argv, "dept");
}
