// Makes a template workbook while the suite is built: sheettemplate TEXT BOOK.xlsx
#include <cstdio>

#include "workbook/Template.h"

int main(int argc, char** argv) {
    if (argc != 3) return std::fprintf(stderr, "sheettemplate TEXT BOOK.xlsx\n"), 1;
    try {
        workbook::makeTemplate(QString::fromLocal8Bit(argv[1]), QString::fromLocal8Bit(argv[2]));
    } catch (const std::exception& error) {
        std::fprintf(stderr, "%s: %s\n", argv[1], error.what());
        return 1;
    }
    return 0;
}
