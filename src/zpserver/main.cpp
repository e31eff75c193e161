#include "foundation/system/probe_server.h"
#include "zpserver/capture/capture_files.h"
#include "zpserver/service/main_loop.h"
#include "zpserver/service/rpc_server.h"
#include "zpserver/service/simulator.h"

#include <QCoreApplication>

#include <malloc.h>

namespace
{

enum ExitCode { Ended = 0, CannotServe = 1, WrongOptions = 2 };

int Fail(ExitCode code, const QString &text)
{
    std::fprintf(stderr, "%s\n", qPrintable(text));
    return code;
}

void FillInDefaults(Options &options)
{
    const std::pair<QString &, QString> defaults[] = {
        {options.folder, ProbeServer::Folder()},
        {options.name, options.appliance ? "Simulated Vantel" : "Simulated probe server"},
        {options.serial, "SIM-" + options.address},
        {options.version, AppVersion()},
    };
    for (const auto &[option, value] : defaults)
        if (option.isEmpty())
            option = value;
    options.news = {};
}

} // namespace

int main(int argc, char *argv[])
{
    mallopt(M_ARENA_MAX, 1); // else each capture's threads leave their freed blocks in heaps of their own
    MainLoop::TakeOverSignals();
    const QCoreApplication application(argc, argv);
    const QStringList arguments = QCoreApplication::arguments().mid(1);

    Options options;
    options.address = ProbeServer::Address();
    options.served = RpcServer::Calls();
    if (const QString fault = options.Apply(arguments, false); !fault.isEmpty())
        return Fail(WrongOptions, fault);
    if (options.help) {
        Print(Options::Help().chopped(1));
        return Ended;
    }
    FillInDefaults(options);
    const QHostAddress address(options.address);
    if (!IsLoopback(address))
        return Fail(WrongOptions, QString("'%1' is no address of 127.0.0.0/8.").arg(options.address));

    // The ports come first: a server that finds them taken leaves the folder of the other alone.
    std::optional<Nic> nic = Nic::Open(address);
    if (!nic)
        return Fail(CannotServe, QString("The ports of %1 are taken.").arg(options.address));
    Storage storage;
    if (!storage.Open(options.folder))
        return Fail(CannotServe, QString("Failed to create folder %1.").arg(options.folder));
    CaptureFiles::RemoveAbandoned(ProbeServer::HomeFolder(storage.getFolder()));

    Simulator simulator(options, storage, std::move(*nic));
    RpcServer rpc(simulator);
    simulator.log.Add(QString("%1 %2 started on %3.").arg(options.name, options.version, options.address));
    Print("ready");

    const qint64 owner = qEnvironmentVariable(ProbeServer::ownerVariable).toLongLong();
    // Started by the program, its standard input may be the terminal in which the user types.
    MainLoop(simulator, rpc, owner, owner == 0 || !arguments.isEmpty()).Run();
    return Ended;
}
