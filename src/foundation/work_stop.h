#pragma once

#include <functional>
#include <stop_token>

// Whoever waits for work may give it up. The calls to other programs that the work is making, and those that
// it would still make, end at once then: whatever may hang registers a std::stop_callback with WorkStop(), in
// the thread that makes the call.

enum class AskedBy {
    User,
    Program, // nobody waits: there is no time-out, and nothing is left for others to read as the last error
};

/// Does the work in this thread. It can be given up through the token, or with the work that it is part of.
void DoStoppable(const std::stop_token &stop, AskedBy askedBy, const std::function<void()> &work);

// What holds for the work that this thread is doing.
std::stop_token WorkStop();
AskedBy WorkAskedBy();
