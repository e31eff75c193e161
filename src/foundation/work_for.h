#pragma once

#include <functional>
#include <QtGlobal>

/// For whom a thread works, and so what becomes of a question that it has:
///
///             boxes on     boxes off
///   Click     is asked     is asked      the user is there
///   Script    is asked     goes on       as after Yes
///   Unknown   is asked     is refused    nobody has wanted it
///   Nobody    is refused   is refused    nobody waits for it
///
/// Boxes are off in runs without a window, and when a script or a client has switched them off. A message
/// that leaves nothing to choose needs no box for a script, which reads it with its answer.
///
/// Each event of the user begins as a Click, and each command of a script as Script. PostWork, DoJob, and the
/// queues of commands and of a viewer's actions take that along to other threads. What else comes later, as a
/// timer, a queued signal or a thread does, is Unknown: it never passes for the script that goes on
/// meanwhile.
///
/// The cause also decides what happens unasked, far from where the work began:
/// - What a Script has logged in to or taken on an appliance stays so until a script leaves it.
/// - When a project goes without a question, a copy keeps what was edited by hand.
/// - A Script that closes a project ends the insertion, ECO or capture that goes on there.
/// - The vendor tool may take its time over what Nobody waits for.
class WorkFor
{
public:
    enum Cause {
        Unknown,
        Nobody, // the program wants to know something for itself (OwnQuestion)
        Script, // or a client, or a signal that ends the program
        Click,  // or a key
    };

    /// For as long as it lives. Nested ones count from the inside out.
    explicit WorkFor(Cause cause);
    ~WorkFor();
    WorkFor(const WorkFor &) = delete;
    WorkFor &operator=(const WorkFor &) = delete;

    static Cause Now();

    static bool CanAsk();
    /// Whether a message waits for a click.
    static bool CanTell() { return CanAsk() && Now() != Script; }
    /// Whether a question that can't be asked counts as answered with Yes.
    static bool GoesOnUnasked() { return Now() == Script; }
    /// Whether somebody waits for what comes of it. Else it raises no box, and its calls count neither for
    /// the command that goes on, nor as a link's last ones.
    static bool IsAwaited() { return Now() != Nobody; }

    static void SetBoxes(bool on);
    static bool HasBoxes();

    /// Grows with all by which the user can edit something, and with nothing that a script or client does.
    static quint64 Clicks();
    static void CountClick();

private:
    const Cause before;
};

/// The work, to be done for whom this thread works now.
std::function<void()> ForSameCause(std::function<void()> work);
