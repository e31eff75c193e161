#pragma once

#include <QByteArray>

struct Nic;
struct Options;

inline constexpr qsizetype discoveryRequestLength = 35;

/// Who the server is, for a whole discovery request. Empty for other bytes.
QByteArray DiscoveryReply(const QByteArray &request, const Options &options, const Nic &nic);
