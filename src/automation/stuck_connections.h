#pragma once

#include <QtGlobal>

/// Breaks the connections that this process has accepted on the port and whose clients haven't taken all that
/// was sent. gRPC gives up neither a call nor a server while a write sticks in the system, as it does once a
/// client's computer has gone to sleep.
void HangUpStuckConnections(quint16 port);
