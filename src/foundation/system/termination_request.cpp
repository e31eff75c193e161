#include "foundation/system/termination_request.h"

#include <csignal>
#include <fcntl.h>
#include <QSocketNotifier>
#include <unistd.h>

// A signal handler may do little more than write to a pipe.
static int pipeEnds[2];

static void HandleSignal(int)
{
    const char byte = 0;
    [[maybe_unused]] const ssize_t written = write(pipeEnds[1], &byte, 1);
}

/// Who starts the program with nohup wants it to outlive the terminal.
static bool HangupIsIgnored()
{
    struct sigaction action = {};
    sigaction(SIGHUP, nullptr, &action);
    return action.sa_handler == SIG_IGN;
}

/// For one signal of each kind.
static void Listen()
{
    struct sigaction action = {};
    action.sa_handler = HandleSignal;
    action.sa_flags = int(SA_RESTART | SA_RESETHAND);
    for (const int number : {SIGINT, SIGTERM, SIGHUP}) {
        if (number != SIGHUP || !HangupIsIgnored())
            sigaction(number, &action, nullptr);
    }
}

TerminationRequest::TerminationRequest(QObject *parent) : QObject(parent)
{
    if (pipe2(pipeEnds, O_CLOEXEC | O_NONBLOCK) != 0)
        return; // the requests keep their usual effect
    auto *notifier = new QSocketNotifier(pipeEnds[0], QSocketNotifier::Read, this);
    connect(notifier, &QSocketNotifier::activated, this, [this] {
        char byte;
        [[maybe_unused]] const ssize_t count = read(pipeEnds[0], &byte, 1);
        Listen();
        emit Received();
    });
    Listen();
}
