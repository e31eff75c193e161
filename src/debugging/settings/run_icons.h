#pragma once

#include <QList>

class ClickableLabel;
class QWidget;

/// The three icons that start and stop captures.
struct RunIcons {
    explicit RunIcons(QWidget *parent);

    /// None starts without the right debug core. What runs can always be stopped.
    void Update(bool validIp, bool running) const;
    QList<QWidget *> All() const;

    ClickableLabel *triggerRun;
    ClickableLabel *immediateRun;
    ClickableLabel *stopRun;
};

/// Whether the debug core at the other end of the link is the project's.
bool ValidIp();
