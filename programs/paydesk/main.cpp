/*
 * Runs Paydesk if isFirst() agrees, and otherwise ends with exit code 0.
 */
#include "paydesk/Start.h"
#include "start/Program.h"

int main(int argc, char** argv) {
    start::Program program(argc, argv, "Paydesk");
    return program.isFirst() ? paydesk::run(program) : 0;
}
