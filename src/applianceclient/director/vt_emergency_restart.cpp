#include "applianceclient/director/vt_emergency_restart.h"

#include "applianceclient/director/director_channel.h"
#include "foundation/hand_over.h"

#include <QCoreApplication>

ZemRes VtEmergencyRestart::Run(std::stop_token cancel)
{
    ZemRes result;
    RunBesideGuiThread([&] { result = RunThread(cancel); }, WaitEvents::All);
    // The last lines of the report are still on their way; they belong before the outcome.
    QCoreApplication::sendPostedEvents(nullptr, QEvent::MetaCall);
    return result;
}

ZemRes VtEmergencyRestart::RunThread(std::stop_token cancel)
{
    DirectorChannel director(address, cancel);
    if (const ZemRes pinged = director.Ping(); pinged.HasError())
        return pinged;
    return director.Restart(restartType, delay, userName, password,
                            [this](const QString &line, ZemLog::MessageType type) { emit Log(line, type); });
}
