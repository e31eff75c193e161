#include "zpserver/service/main_loop.h"

#include "zpserver/service/discovery.h"
#include "zpserver/service/rpc_server.h"
#include "zpserver/service/simulator.h"

#include <csignal>
#include <poll.h>
#include <sys/eventfd.h>
#include <sys/signalfd.h>
#include <sys/socket.h>
#include <unistd.h>

namespace
{

const sigset_t *Terminations()
{
    static sigset_t set;
    sigemptyset(&set);
    sigaddset(&set, SIGTERM);
    sigaddset(&set, SIGINT);
    return &set;
}

/// A process that has ended is gone, also while its parent hasn't noticed.
bool IsAlive(qint64 process)
{
    QFile status(QString("/proc/%1/status").arg(process));
    return status.open(QIODevice::ReadOnly) && !status.readAll().contains("\nState:\tZ");
}

} // namespace

void MainLoop::TakeOverSignals()
{
    pthread_sigmask(SIG_BLOCK, Terminations(), nullptr);
    std::signal(SIGPIPE, SIG_IGN);
    std::signal(SIGXFSZ, SIG_IGN); // a limit for the size of files counts as a full disk
}

MainLoop::MainLoop(Simulator &simulator, RpcServer &rpc, qint64 owner, bool readsInput)
    : simulator(simulator), rpc(rpc), owner(owner), readsInput(readsInput),
      terminations(signalfd(-1, Terminations(), SFD_CLOEXEC)), wakeUps(eventfd(0, EFD_CLOEXEC))
{
    simulator.wakeMainLoop = [this] { eventfd_write(wakeUps, 1); };
}

MainLoop::~MainLoop()
{
    const std::lock_guard lock(simulator.mutex);
    simulator.DropClients();
    simulator.wakeMainLoop = [] {};
    simulator.nic = {}; // a successor may start at once
    close(terminations);
    close(wakeUps);
}

void MainLoop::Run()
{
    std::unique_lock lock(simulator.mutex);
    while (!simulator.shutDown && !IsUnused()) {
        const std::vector<Watch> watches = Watches();
        std::vector<pollfd> polled;
        for (const Watch &watch : watches)
            polled.push_back({watch.descriptor, watch.events, 0});
        const qint64 limit = std::min(simulator.moveTime, QDeadlineTimer(100)).remainingTime();
        lock.unlock();
        poll(polled.data(), polled.size(), int(limit));
        lock.lock();
        // An open stream counts as a call, so that a client whose stream breaks has a second to come back.
        if (std::ranges::any_of(simulator.connections, [](const auto &each) { return each->messageStream; }))
            simulator.sinceLastCall.start();

        for (size_t i = 0; i < polled.size(); ++i)
            if (polled[i].revents != 0)
                watches[i].handle();
        std::erase_if(askers, [](const Asker &asker) { return !asker.socket || asker.limit.hasExpired(); });
        simulator.EndLateLogins();
        if (simulator.moveTime.hasExpired())
            simulator.MoveToNextNic();
    }
}

/// Each keeps its socket open, whatever the calls do meanwhile.
std::vector<MainLoop::Watch> MainLoop::Watches()
{
    std::vector<Watch> watches;
    for (const auto &connection : simulator.connections)
        watches.push_back(
            {connection->socket->getDescriptor(), POLLRDHUP, [=, this] { Forget(connection); }});
    const auto listen = [&](const std::shared_ptr<Socket> &listener, Port port, quint32 sessionId) {
        watches.push_back(
            {listener->getDescriptor(), POLLIN, [=, this] { Accept(*listener, port, sessionId); }});
    };
    listen(simulator.nic.control, Port::Control, 0);
    listen(simulator.nic.director, Port::Director, 0);
    for (const Session &session : simulator.sessions)
        if (session.use)
            listen(session.use->capturePort, Port::Capture, session.Id());

    for (Asker &asker : askers)
        watches.push_back({asker.socket->getDescriptor(), POLLIN, [this, &asker] { Answer(asker); }});
    watches.push_back({simulator.nic.discovery->getDescriptor(), POLLIN, [this] {
                           if (const auto socket = simulator.nic.discovery->Accept())
                               askers.push_back({socket});
                       }});
    watches.push_back({terminations, POLLIN, [this] { simulator.shutDown = true; }});
    watches.push_back({wakeUps, POLLIN, [this] {
                           eventfd_t count;
                           eventfd_read(wakeUps, &count);
                       }});
    if (readsInput)
        watches.push_back({STDIN_FILENO, POLLIN, [this] { ReadInput(); }});
    return watches;
}

void MainLoop::Accept(const Socket &listener, Port port, quint32 sessionId)
{
    const auto connection = std::make_shared<Connection>();
    connection->socket = listener.Accept();
    if (!connection->socket)
        return;
    connection->port = port;
    connection->sessionId = sessionId;
    connection->peer = rpc.Serve(*connection->socket);
    // In front: a connection that has just ended may still stand in the list under the same name.
    simulator.connections.push_front(connection);
}

void MainLoop::Forget(const std::shared_ptr<Connection> &connection)
{
    simulator.EndLogin(*connection, true);
    simulator.connections.remove(connection);
}

void MainLoop::Answer(Asker &asker)
{
    char bytes[discoveryRequestLength];
    const ssize_t length = recv(asker.socket->getDescriptor(), bytes, sizeof bytes, 0);
    if (length > 0 && asker.request.append(bytes, length).size() < discoveryRequestLength)
        return;
    if (length > 0) {
        const QByteArray reply = DiscoveryReply(asker.request, simulator.options, simulator.nic);
        send(asker.socket->getDescriptor(), reply.data(), size_t(reply.size()), 0);
        simulator.sinceLastCall.start();
    }
    asker.socket.reset();
}

void MainLoop::ReadInput()
{
    char bytes[1024];
    const ssize_t length = read(STDIN_FILENO, bytes, sizeof bytes);
    readsInput = length > 0;
    if (readsInput)
        input.append(bytes, length);
    for (qsizetype end; (end = input.indexOf('\n')) >= 0; input.remove(0, end + 1)) {
        const QString line = QString(input.first(end)).simplified();
        const QString fault = simulator.options.Apply(line.split(' ', Qt::SkipEmptyParts), true);
        simulator.FollowOptions();
        Print(fault.isEmpty() ? "ok" : fault);
    }
}

bool MainLoop::IsUnused() const
{
    return owner != 0 && simulator.sinceLastCall.hasExpired(1000) && !IsAlive(owner);
}
