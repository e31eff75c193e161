#pragma once

#include <QtGlobal>

/// Shows the wait cursor from its making to its end, in any thread. Several may be alive at once.
class WaitCursor
{
public:
    WaitCursor();
    ~WaitCursor();
    Q_DISABLE_COPY_MOVE(WaitCursor)
};
