#pragma once

#include <optional>
#include <QByteArray>
#include <QString>

/// The two secrets of a link. Only the account that runs tool and program can read them.
struct LinkKeys {
    QByteArray ofProgram;
    QByteArray ofTool;

    static LinkKeys Random();
    /// Those that the tool's server on this port has written. Else the problem says why there are none.
    static std::optional<LinkKeys> OfServer(qint32 port, QString *problem = nullptr);
    static QString ServerFile(qint32 port);
};
