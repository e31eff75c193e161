#include "waveviewer/shell/korvan_uah.h"

#include "waveviewer/shell/korvan.h"

void KorvanUah::Handle(UserAction *action)
{
    static constexpr struct {
        UserAction::Type type;
        void (Korvan::*carryOut)();
    } requests[] = {
        {UserAction::ExportWaves, &Korvan::ExportWaves},
        {UserAction::EditSettings, &Korvan::EditSettings},
        {UserAction::ExportSettings, &Korvan::ExportSettings},
        {UserAction::ImportSettings, &Korvan::ImportSettings},
        {UserAction::ResetSettings, &Korvan::ResetSettings},
        {UserAction::CloseWindow, &Korvan::CloseWindow},
    };
    for (const auto &request : requests) {
        if (request.type != action->getType())
            continue;
        action->setHandled(true);
        (korvan->*request.carryOut)();
        return;
    }
    UserActionHandler::Handle(action);
}
