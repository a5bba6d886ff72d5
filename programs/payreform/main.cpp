/*
 * Starts the staff program under the name Payreform with this edition's settings.
 */
#include "payreform/Edition.h"
#include "staff/MainForm.h"
#include "start/Program.h"

int main(int argc, char** argv) {
    return start::runProgram<staff::Session, staff::MainForm>(argc, argv, "Payreform", payreform::edition());
}
