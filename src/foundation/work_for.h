#pragma once

#include <functional>

/// For as long as one lives, this thread works for somebody who has clicked or typed; or again for the program:
/// a script, a client, or a signal that ends it. Nested ones count from the inside out.
///
/// Whoever has clicked is there to be asked, whatever scripts and clients have set. That goes along with work
/// for other threads: with PostWork, DoJob, and the queues of commands and of a viewer's actions.
class WorkFor
{
public:
    enum Cause { Program, Click };

    explicit WorkFor(Cause cause);
    ~WorkFor();
    WorkFor(const WorkFor &) = delete;
    WorkFor &operator=(const WorkFor &) = delete;

    /// For whom this thread works now.
    static Cause Now();

private:
    const Cause before;
};

/// The work, to be done for whom this thread works now.
std::function<void()> ForSameCause(std::function<void()> work);
