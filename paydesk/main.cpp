/*
 * Runs paydesk if Program says it is first, else returns 0.
 */
#include "components/Program.h"
#include "paydesk/Start.h"

int main(int argc, char** argv) {
    components::Program program(argc, argv, "Paydesk");
    return program.isFirst() ? paydesk::run() : 0;
}
