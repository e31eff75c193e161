#pragma once

#include "foundation/app_version.h"

#include <QStandardPaths>
#include <QString>

/// What this program and the local probe server agree on. A real server ignores the two variables.
namespace ProbeServer
{
inline constexpr char programName[] = "ZpServer";

/// Names another address of 127.0.0.0/8 for the server, so that several can run side by side.
inline constexpr char addressVariable[] = "ZP_SERVER_ADDRESS";
/// The process id of the program that started the server. It ends when that is gone and nobody else uses it.
inline constexpr char ownerVariable[] = "ZP_SERVER_OWNER";

inline QString Address()
{
    const QString named = qEnvironmentVariable(addressVariable);
    return named.isEmpty() ? "127.0.0.1" : named;
}

/// The server's folder, with home, log and cfg in it.
inline QString Folder(
    const QString &dataOfAllPrograms = QStandardPaths::writableLocation(QStandardPaths::GenericDataLocation))
{
    return QString("%1/%2/quendar2/%3").arg(dataOfAllPrograms, programName, AppVersion());
}

/// What "HOME" stands for in the server's paths.
inline QString HomeFolder(const QString &folder = Folder()) { return folder + "/home"; }

/// Where a file of the server lies on this disk.
inline QString FileOnDisk(const QString &path)
{
    const QString home = "HOME";
    return path.startsWith(home + '/') ? HomeFolder() + path.sliced(home.size()) : path;
}

/// For its owner alone. Under the root UserAccounts, one UserAccount an account, with the attributes userName
/// and password (the SHA-512 in hexadecimal), and optionally role, fullName and emailAddress.
inline QString AccountsFile(const QString &folder = Folder()) { return folder + "/cfg/UserAccounts.xml"; }
} // namespace ProbeServer
