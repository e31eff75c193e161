#pragma once

#include <functional>
#include <optional>
#include <QtGlobal>

/// For whom a thread works, and so what becomes of a question that it has.
///
/// Whoever has clicked is there to be asked, whatever scripts and clients have set. For all others boxes can
/// be switched off (runs without a window, automation): then a script goes on as after Yes, and the rest is
/// refused, since nobody has wanted it.
///
/// The cause goes along with work for other threads: with PostWork, DoJob, and the queues of commands and of
/// a viewer's actions. A timer loses it.
class WorkFor
{
public:
    enum Cause {
        Unknown,
        Itself, // the program wants to know something, and nobody waits for the answer (OwnQuestion)
        Script, // or a client, or a signal that ends the program
        Click,  // or a key
    };

    /// For as long as it lives. Nested ones count from the inside out.
    explicit WorkFor(Cause cause);
    ~WorkFor();
    WorkFor(const WorkFor &) = delete;
    WorkFor &operator=(const WorkFor &) = delete;

    static Cause Now();

    /// Whether somebody can be asked.
    static bool CanAsk() { return !AnswerUnasked(); }
    /// Whether to go on, when nobody can be asked.
    static std::optional<bool> AnswerUnasked();

    static void SetBoxes(bool on);
    static bool HasBoxes();

    /// Grows with each key and each click, and with nothing that a script or client does. As long as it
    /// stays, nobody has edited anything by hand.
    static quint64 Clicks();
    static void CountClick();

private:
    const Cause before;
};

/// The work, to be done for whom this thread works now.
std::function<void()> ForSameCause(std::function<void()> work);
