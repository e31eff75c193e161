#pragma once

#include "zpserver/capture/capture_unit.h"

#include <QHostAddress>
#include <QSet>
#include <QUuid>

/// What the command line and the lines on standard input ask of the server.
struct Options {
    static QString Help();
    /// Empty, or what is wrong with the words. A running server takes only some options.
    QString Apply(const QStringList &words, bool running);

    bool help = false;
    QString address;
    QString folder;
    QString name;
    QString serial;
    QString version;
    bool appliance = false;
    QHostAddress spareNic;
    bool legacy = false;
    bool trace = false;

    // By the names of calls.
    QSet<QString> served; // no others can be named
    static constexpr int always = -1;
    QHash<QString, int> refusals; // how many are left
    QSet<QString> hanging;
    QSet<QString> breaking;

    int delay = 0; // in milliseconds
    CaptureQuirks captures;
    bool probeAttached = true;
    struct Core {
        QUuid uuid;
        quint32 ecoId = 0;
    };
    std::optional<Core> core; // else that of the project
    bool coreStays = true;    // also when a client sends its project

    /// What the clients have yet to be told.
    struct News {
        bool probe = false;
        std::optional<bool> linkUp;
        bool core = false;
    } news;
};
