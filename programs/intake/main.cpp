/*
 * Runs the intake if program.isFirst() holds, and otherwise ends with 0.
 */
#include "intake/Start.h"
#include "start/Program.h"

int main(int argc, char** argv) {
    start::Program program(argc, argv, "Intake");
    return program.isFirst() ? intake::run(program) : 0;
}
