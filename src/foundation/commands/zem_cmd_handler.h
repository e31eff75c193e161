#pragma once

#include <mutex>
#include <QList>
#include <QObject>

class ZemCmd;

/// Handles commands itself, where a subclass overrides Handle, or offers them to its sub-handlers.
class ZemCmdHandler : public QObject
{
    Q_OBJECT

public:
    using QObject::QObject;

    /// Sub-handlers are asked in the order added. They aren't owned, and may come and go during a command.
    void AddHandler(ZemCmdHandler *handler);
    bool RemoveHandler(ZemCmdHandler *handler);

    /// Offers the command to one sub-handler after the other until one marks it handled. A command for the
    /// GUI thread runs there, and the caller waits.
    virtual void Handle(ZemCmd *cmd);

private:
    void OfferToHandlers(ZemCmd *cmd);
    QList<ZemCmdHandler *> Handlers() const;

    mutable std::mutex mutex;
    QList<ZemCmdHandler *> handlers;
};
