#include "commands.h"

#include <csignal>
#include <cstdio>
#include <limits>
#include <QCoreApplication>

namespace
{
struct Command {
    const char *name;
    const char *usage;
    int fewestArguments;
    int mostArguments;
    int (*run)(const QStringList &arguments);
};

constexpr Command commands[] = {
    {"import", "IN.vcd OUT.sdf", 2, 2, Import},
    {"dump", "IN.sdf [LEVEL]", 1, 2, Dump},
    {"bus", "FILE.sdf NAME SIGNAL...", 3, std::numeric_limits<int>::max(), Bus},
    {"info", "IN.sdf", 1, 1, Info},
};
} // namespace

int main(int argc, char *argv[])
{
    std::signal(SIGXFSZ, SIG_IGN); // a file that may not grow is a failed write, not the end of the program
    const QCoreApplication app(argc, argv);
    const QStringList arguments = app.arguments().mid(1);
    for (const Command &command : commands) {
        const qsizetype count = arguments.size() - 1;
        if (arguments.value(0) == QLatin1String(command.name) && count >= command.fewestArguments &&
            count <= command.mostArguments)
            return command.run(arguments.mid(1));
    }
    for (const Command &command : commands)
        std::fprintf(stderr, "sdb %s %s\n", command.name, command.usage);
    return 1;
}
