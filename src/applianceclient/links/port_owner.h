#pragma once

#include "foundation/results/zem_res.h"

#include <optional>
#include <QHostAddress>

/// The account of this machine whose program listens there, as far as the system tells. The tables are those
/// of /proc/net.
std::optional<uint> ListeningAccount(const QHostAddress &address, quint16 port,
                                     const QString &tables = "/proc/net");

/// Another account that holds a port of this machine would get the login, and then all that follows it.
ZemRes RefuseForeignServer(const QHostAddress &address, quint16 port);
