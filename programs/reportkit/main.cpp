#include "reportkit/TForm1.h"
#include "start/Program.h"

// It opens without a login: the user connects in its window.
int main(int argc, char** argv) {
    start::Program program(argc, argv, "Reportkit");
    if (!program.isFirst()) return 0;
    QGuiApplication::setApplicationDisplayName(program.row().caption);
    reportkit::TForm1 window(program.row(), program.work().login);
    window.load();
    window.show();
    return program.exec();
}
