#pragma once

#include <functional>
#include <QHostAddress>
#include <thread>

/// An appliance that freezes, or loses its cable or power, closes no connection. The returned thread asks it
/// for its version now and then, and calls lost, once, when it has been silent for about ten seconds.
std::jthread WatchForSilence(const QHostAddress &address, const std::function<void()> &lost);
