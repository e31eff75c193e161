#include "waveviewer/actions/user_action_handler.h"

void UserActionHandler::Handle(UserAction *action)
{
    for (UserActionHandler *handler : handlers) {
        handler->Handle(action);
        if (action->getHandled())
            return;
    }
}
