#include "debugging/settings/run_icons.h"

#include "debugging/panel_parts.h"
#include "foundation/settings/app_volatile_settings.h"
#include "foundation/widgets/clickable_label.h"

RunIcons::RunIcons(QWidget *parent)
    : triggerRun(MakeIcon("triggerRun_label", ":/images/Analyzer/RunWithTrigger.png", 20,
                          QObject::tr("Start capturing with a trigger."), parent)),
      immediateRun(MakeIcon(
          "immediateRun_label", ":/images/Analyzer/RunImmediately.png", 20,
          QObject::tr("Start one single capture without the trigger and the data qualification settings."),
          parent)),
      stopRun(MakeIcon("stopRun_label", ":/images/Analyzer/Stop.png", 20,
                       QObject::tr("Stop the capture unit."), parent))
{
    Update(false, false);
}

void RunIcons::Update(bool validIp, bool running) const
{
    triggerRun->setEnabled(validIp && !running);
    immediateRun->setEnabled(validIp && !running);
    stopRun->setEnabled(running);
}

QList<QWidget *> RunIcons::All() const { return {triggerRun, immediateRun, stopRun}; }

bool ValidIp() { return AppVolatileSettings::GetInstance()->Value(VolatileKeys::IpValidId); }
