#include "amdflow/insert/ip_insert_xil.h"

#include "amdflow/hdl/link_clocks.h"
#include "config/core_copy.h"
#include "foundation/files/replace_file.h"
#include "fpga/catalogue/fpga_db.h"
#include "vendortool/cores/design_fit.h"
#include "vendortool/cores/open_design.h"
#include "vendortool/links/tcl_text.h"
#include "vendortool/links/vivado_intf.h"
#include "vendortool/steps/ref_clock_sharing.h"
#include "vendortool/steps/transceiver_pins.h"

int IPInsertXil::CheckCfg()
{
    BeginStep(FlowStep::CheckConfiguration);
    EmitLog(tr("Checking configuration..."));
    if (const int code = IPInsert::CheckCfg())
        return EndStep(code);

    const bool inDesign = cfg->netlistFlow;
    int code = inDesign && !cancelled ? CheckDesign() : 0;
    if (inDesign && code == 0 && !cancelled)
        code = CheckImplementation();
    return EndStep(code, cancelled);
}

int IPInsertXil::CheckDesign()
{
    QString reply;
    int code = CheckLink(reply);
    if (code == 0)
        code = RunScript("CheckRuvir.tcl", CheckScript(), MessageCode::CoreCheckFailed, reply);
    // The script has made one line of its list.
    if (code != 0 && !cancelled)
        EmitLog(MakeErrorMessage(code, reply.replace(" - ", "\n").replace(" -", "\n")), LogMessage::Error,
                true);
    return code != 0 || cancelled ? code : CheckFit();
}

int IPInsertXil::CheckFit()
{
    OpenDesign design(*linkSettings);
    QString reason;
    if (design.Read(*vivadoIntf, reason) == 0) {
        reason = WhyCoreDoesntFit(*linkSettings, design);
    } else if (vivadoIntf->IsLinked()) {
        EmitLog(tr("Whether the debug core fits the open design isn't checked:\n%1").arg(reason),
                LogMessage::Warning);
        return 0;
    }
    const RefClockSharing sharing(linkSettings, runInsertion, FpgaDb::GetInstance(), vivadoIntf);
    const bool placesPorts = !linkSettings->FpgaType()->IsVersal();
    if (reason.isEmpty() && placesPorts && !design.PortOn(sharing.RefClockPin()).isEmpty()) {
        const int ratio = FreeRunningClock(*linkSettings).refClkDivRatio;
        const int code = RunScript("CheckRefClock.tcl", sharing.FindBuffer(ratio) + "return 0",
                                   MessageCode::CoreCheckFailed, reason);
        if (code != 0 && reason.isEmpty())
            return cancelled ? 0 : code; // that failure has been logged
        if (code == 0)
            reason.clear();
    }
    if (!reason.isEmpty())
        return cancelled ? 0 : Fail(MessageCode::CoreCheckFailed, true, reason);
    if (const QString &part = design.Part();
        !part.isEmpty() && !FpgaDb::GetInstance()->FindFamilyByPartName(part))
        EmitLog(
            tr("The device database has no part \"%1\", which the open design is for. Whether its pins fit "
               "isn't checked.")
                .arg(part),
            LogMessage::Warning);
    return 0;
}

int IPInsertXil::CheckImplementation()
{
    const CfgDBImplementation &implementation = *runInsertion->Implementation();
    if (!implementation.Enable())
        return 0;
    if (implementation.CurrentImplementation().isEmpty())
        return Fail(MessageCode::NoImplementationSelected, true);
    const QString run = TclWord(TclListItem(implementation.CurrentImplementation()));
    QString reply;
    const int code = vivadoIntf->SendCmd("get_runs " + run + " -filter {IS_IMPLEMENTATION==1}", &reply);
    if (code == 0 && !reply.isEmpty())
        return 0;
    return cancelled
               ? code
               : Fail(code != 0 && reply.isEmpty() ? code : MessageCode::ImplementationNotFound, true, reply);
}

int IPInsertXil::Start(const QString &netlist)
{
    BeginStep(FlowStep::InsertCore);
    EmitLog(tr("Inserting debug core..."));
    // The name goes into the scripts as it is.
    if (const int code = CheckInstanceName())
        return EndStep(code);
    QString reply;
    int code = cancelled ? 0 : InsertIp(netlist, reply);
    if (Finish(code, reply) != 0 || cancelled)
        return code;

    BeginStep(FlowStep::ConnectProbes);
    EmitLog(tr("Connecting probes..."));
    code = RunScript("ConnectRuvir.tcl", ConnectScript(), MessageCode::CoreNotConnected, reply);
    return Finish(code, reply);
}

bool IPInsertXil::TakeOut()
{
    const QString path = folder + "/scripts/TakeOut.tcl";
    QString reply;
    return !designChanged || (CreateScripteFile(path, TakeOutScript()) == 0 && Source(path, reply) == 0);
}

int IPInsertXil::InsertIp(const QString &netlist, QString &reply)
{
    if (TransceiverPins(*linkSettings).Transmit(0).isEmpty()) {
        reply = tr("The part has no transmit pin for the link's first lane.");
        return MessageCode::CoreNotInserted;
    }
    if (const int code = CheckLink(reply))
        return code;
    designChanged = !cancelled;
    if (const int code =
            RunScript("InsertIp.tcl", InsertScript(netlist), MessageCode::CoreNotInserted, reply))
        return code;
    bool isNumber = false;
    const int index = reply.toInt(&isNumber);
    if (isNumber)
        runInsertion->SetIpInstanceIndex(index);
    return isNumber || cancelled ? 0 : MessageCode::CoreNotInserted;
}

int IPInsertXil::Finish(int code, const QString &toolText)
{
    if (code != 0 && !cancelled)
        EmitLog(MakeErrorMessage(code, toolText), LogMessage::Error, true);
    return EndStep(code, cancelled);
}

/// A question with a time limit before a script without one. The scripts always join levels by "/".
int IPInsertXil::CheckLink(QString &reply)
{
    QString separator;
    const int code = vivadoIntf->GetSeparator(separator);
    if (code != 0)
        reply = vivadoIntf->GetLastErrorMessage();
    return code;
}

int IPInsertXil::CreateScripteFile(const QString &path, const QString &script)
{
    return ReplaceFile(path, script.toUtf8()) ? 0 : Fail(MessageCode::ToolScriptNotCreated, true);
}

int IPInsertXil::RunScript(const QString &name, const QString &script, int failure, QString &reply)
{
    reply.clear();
    const QString path = folder + "/scripts/" + name;
    if (const int code = CreateScripteFile(path, script))
        return code;
    return cancelled || Source(path, reply) == 0 ? 0 : failure;
}

int IPInsertXil::Source(const QString &path, QString &reply)
{
    const int code = vivadoIntf->SourceScript(path, reply);
    if (code != 0 && reply.isEmpty())
        reply = vivadoIntf->GetLastErrorMessage();
    return code;
}

IPInsertXil::ProbeConnections IPInsertXil::ProbesByKind() const
{
    ProbeConnections probes;
    for (const RuvirConnection &probe : SelectedProbes()) {
        const bool isTrigger = !probe.triggerPin.isEmpty();
        Connections &kind = isTrigger ? probes.trigger : probes.data;
        kind.nets += probe.net;
        kind.pins += isTrigger ? probe.triggerPin : probe.dataPin;
    }
    return probes;
}

IPInsertXil::Connections IPInsertXil::Clocks() const
{
    Connections clocks;
    for (int unit = 0; unit < captureUnits->NrOfCaptureUnits(); ++unit) {
        clocks.nets += captureUnits->CaptureUnitByIndex(unit)->SamplingClock();
        clocks.pins += runInsertion->IndexedIpInstanceName() + QString("/cu%1_Clk").arg(unit);
    }
    return clocks;
}

QString IPInsertXil::ListItems(const QStringList &items)
{
    return items.isEmpty() ? QString(" ") : ' ' + TclListItems(items) + ' ';
}
