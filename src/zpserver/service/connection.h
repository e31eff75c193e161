#pragma once

#include "foundation/results/zem_res.h"
#include "zpserver/service/event_line.h"
#include "zpserver/service/sockets.h"

#include <atomic>
#include <map>
#include <QDeadlineTimer>
#include <QFile>

enum class Port { Control, Director, Capture };

struct Login {
    quint32 id = 0;
    QString userName;
    int longestSilence = 30'000; // in milliseconds
    QDeadlineTimer nextHeartBeat{QDeadlineTimer::Forever};
};

/// A file that a client has opened.
struct OpenFile {
    std::mutex mutex; // guards the file's position
    QFile file;
};

/// One TCP connection of a client. No call carries a login, so it belongs here, with all that comes of it.
struct Connection {
    std::shared_ptr<Socket> socket;
    std::string peer; // as gRPC names it
    Port port = Port::Control;
    quint32 sessionId = 0; // of a capture port

    std::optional<Login> login;
    QList<ZemResErr> errors; // for LastError

    EventLine *messageStream = nullptr; // null without one; its call owns it
    std::function<void()> breakMessageStream;
    std::unique_ptr<EventLine> callBack;

    std::map<quint32, std::shared_ptr<OpenFile>> files;
    // A running transfer ends when its number changes.
    std::atomic<int> downloadAborts = 0;
    std::atomic<int> exportAborts = 0;

    /// Only those who are logged in get events.
    void Tell(const EventLine::Events &events) const
    {
        if (EventLine *line = messageStream ? messageStream : callBack.get(); line && login)
            line->Add(events);
    }
};
