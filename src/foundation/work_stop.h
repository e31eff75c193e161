#pragma once

#include <functional>
#include <stop_token>

// Whoever waits for work may give it up. The calls to other programs that the work is making, and those that
// it would still make, end at once then: whatever may hang registers a std::stop_callback with WorkStop(), in
// the thread that makes the call.

/// Does the work in this thread. It can be given up through the token, or with the work that it is part of.
void DoStoppable(const std::stop_token &stop, const std::function<void()> &work);

/// Of the work that this thread is doing.
std::stop_token WorkStop();
