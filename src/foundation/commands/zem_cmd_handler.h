#pragma once

#include <QList>
#include <QObject>

class ZemCmd;

/// Handles commands itself, where a subclass overrides Handle, or offers them to its sub-handlers.
class ZemCmdHandler : public QObject
{
    Q_OBJECT

public:
    using QObject::QObject;

    /// Sub-handlers are asked in the order added. They aren't owned.
    void AddHandler(ZemCmdHandler *handler) { handlers.append(handler); }
    bool RemoveHandler(ZemCmdHandler *handler) { return handlers.removeOne(handler); }

    /// Offers the command to one sub-handler after the other until one marks it handled. A command for the
    /// GUI thread runs there, and the caller waits.
    virtual void Handle(ZemCmd *cmd);

private:
    void OfferToHandlers(ZemCmd *cmd);

    QList<ZemCmdHandler *> handlers;
};
