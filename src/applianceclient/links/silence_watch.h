#pragma once

#include <chrono>
#include <functional>
#include <QHostAddress>
#include <thread>

/// An appliance that freezes, or loses its cable or power, closes no connection. The returned thread asks it
/// something now and then, and calls lost, once, when nothing has been heard of it for fifteen seconds. Any
/// answer counts, however late it is; lastAnswer tells when others got one.
std::jthread WatchForSilence(const QHostAddress &address,
                             const std::function<std::chrono::steady_clock::time_point()> &lastAnswer,
                             const std::function<void()> &lost);
