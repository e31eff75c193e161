#include "insertion/script/ch_ci_capture_cfg.h"

#include "config/main_app_cfg_db.h"
#include "fpga/catalogue/frequency_units.h"
#include "insertion/capture/capture_units.h"
#include "insertion/script/form_answers.h"

static const QStringList ipTypeWords = {"standard_ip", "extended_width_ip"};

chCiCaptureCfg::chCiCaptureCfg(CaptureUnits *step)
    : PanelScriptHandler("capture_configuration"), captureUnit(step), dataGroup(step)
{
    AddHandler(&captureUnit);
    AddHandler(&dataGroup);

    Execute("select", [step](const ScriptCmd &) {
        step->Select();
        return "Selected capture configuration.";
    });
    Get("ip_type", [step] { return ipTypeWords.value(step->GetCfg()->Plan().coreInsertion.IpType()); });
    Set("ip_type", [step](const QString &word) -> ScriptAnswer {
        const int type = KnownWord(word, ipTypeWords);
        if (type < 0)
            return ScriptAnswer::Refusal(QString("IP type \"%1\" is not valid.\n"
                                                 "Please select \"standard_ip\" or \"extended_width_ip\".")
                                             .arg(word));
        step->SelectIpType(CfgDBCoreInsertion::IpTypes(type));
        return QString("Selected %1.").arg(ipTypeWords[type]);
    });
    AddCrossTriggering(step);
}

void chCiCaptureCfg::AddCrossTriggering(CaptureUnits *step)
{
    Get("capture_units.cross_triggering",
        [step] { return ScriptAnswer::Flag(Read(step, &CaptureUnits::GetCrossTriggerEnable)); });
    Set("capture_units.cross_triggering",
        CheckBoxSetter(step, &CaptureUnits::SetCrossTriggerEnable, "Set cross-triggering to %1."));

    Get("capture_units.cross_triggering_counter",
        [step] { return HzUInt2MHzStr(Read(step, &CaptureUnits::GetCrossTriggerCounterFreq)); });
    Set("capture_units.cross_triggering_counter", [step](const QString &megahertz) -> ScriptAnswer {
        const quint64 hertz = MHzStr2HzUInt(megahertz); // 0 also for what it can't read
        bool isNumber = false;
        const bool meansZero = megahertz.toDouble(&isNumber) == 0 && isNumber;
        if ((hertz == 0 && !meansZero) || step->SetCrossTriggerCounterFreq(hertz) != 0)
            return ScriptAnswer::InvalidParameter(megahertz);
        return QString("Set cross-triggering counter frequency to %1MHz.").arg(megahertz);
    });
}
