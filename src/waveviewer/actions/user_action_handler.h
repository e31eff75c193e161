#pragma once

#include "waveviewer/actions/user_action.h"

#include <QObject>

/// Deals with some of the user's requests, and offers the others to the handlers below it, in the order
/// added.
class UserActionHandler : public QObject
{
    Q_OBJECT

public:
    using QObject::QObject;

    /// Handlers are borrowed.
    void AddHandler(UserActionHandler *handler) { handlers.append(handler); }

    /// Override it to deal with actions: mark those as handled, and give all others to this one.
    virtual void Handle(UserAction *action);

private:
    QList<UserActionHandler *> handlers;
};
