#pragma once

#include "foundation/hand_over.h"

#include <QString>

// One way to wait for another program that may be busy or gone. The GUI thread goes on painting and holds
// clicks back; after a second a modal window tells for whom it waits, for how long already, and offers
// "Abort". That goes to the log as given up: nobody else reports it. Other threads just wait.

/// Returns when the work has ended, since it may refer to its caller's variables. "Abort" calls endWork in
/// the GUI thread, which must not wait itself. False after "Abort".
bool WaitForJob(const QString &peer, const HandOver &done, const std::function<void()> &endWork);

/// Does the work beside the GUI thread and waits for it. "Abort" reaches its calls through WorkStop().
bool DoJob(const QString &peer, const std::function<void()> &work);
