#include "main_app_arg_parser.h"

#include <cstdio>

int main(int argc, char *argv[])
{
    QStringList words;
    for (int i = 0; i < argc; ++i)
        words += QString::fromLocal8Bit(argv[i]);
    const MainAppArgParser arguments(words);
    fputs(qPrintable(arguments.Output()), stdout);
    return 0;
}
