#include "insertion/run/run_implementation.h"

#include "config/core_copy.h"
#include "foundation/results/message_code.h"
#include "foundation/system/vivado_features.h"
#include "vendortool/links/tcl_text.h"
#include "vendortool/links/vivado_intf.h"

#include <QDeadlineTimer>

void RunImplementation::SetCfg(const CoreCopy *core)
{
    cfg = core->coreInsertion.RunInsertion()->Implementation();
}

int RunImplementation::Run()
{
    if (!cfg->Enable())
        return 0;
    BeginStep(FlowStep::Implement);
    const QString reset = "reset_run " + TclWord(cfg->CurrentImplementation());
    QString reply;
    int result = cancelled.IsDone() ? 0 : Send(reset, reply);
    if (result != 0 || cancelled.IsDone())
        return EndStep(result, cancelled.IsDone());

    result = Launch();
    if (result == 0)
        result = WaitImplDone();
    if (result != 0)
        shortfall.clear();
    const bool stopped = cancelled.IsDone();
    if (stopped && vivadoIntf->IsLinked())
        Send(reset, reply);
    return EndStep(result, stopped);
}

int RunImplementation::Launch()
{
    const QString threads = QString::number(VivadoFeatures().IdealThreadCount());
    EmitLog(tr("Setting maximum threads for implementation to %1.").arg(threads));
    QString reply;
    return Send("launch_runs " + TclWord(cfg->CurrentImplementation()) +
                    (cfg->RunBitGen() ? " -to_step write_bitstream" : "") + " -jobs " + threads,
                reply);
}

int RunImplementation::WaitImplDone()
{
    const QString question = "get_property STATUS [get_runs " + TclWord(cfg->CurrentImplementation()) + ']';
    QString known;
    QDeadlineTimer next(QDeadlineTimer::Forever);
    while (!cancelled.WaitFor(std::chrono::seconds(1))) {
        QString status;
        if (const int code = Send(question, status))
            return code;
        if (std::exchange(known, status) == status) {
            if (next.hasExpired())
                break;
            continue;
        }
        const bool error = status.contains("ERROR");
        const bool failed = !error && status.contains("Failed");
        // What follows the routing may still meet the timing.
        if (failed || status.contains("(Post-Route) Complete"))
            shortfall = failed ? status : QString();
        EmitLog(status, failed ? LogMessage::Warning : LogMessage::Info);
        if (error)
            return Fail(MessageCode::ImplementationFailed, false);
        if (IsLastStatus(status) || (failed && !cfg->RunBitGen()))
            break;
        // The bitstream follows all the same, unless the run is set to stop there.
        next = failed ? QDeadlineTimer(std::chrono::minutes(1)) : QDeadlineTimer(QDeadlineTimer::Forever);
    }
    return 0;
}

bool RunImplementation::IsLastStatus(const QString &status) const
{
    if (cfg->RunBitGen())
        return status.contains("write_bitstream Complete") || status.contains("write_device_image Complete");
    return status.contains("route_design Complete") ||
           status.contains("phys_opt_design (Post-Route) Complete");
}

/// Logs what the tool has against the command. A broken link logs itself.
int RunImplementation::Send(const QString &command, QString &reply)
{
    const int code = vivadoIntf->SendCmd(command, &reply, VivadoIntf::noLimit);
    if (code != 0 && !reply.isEmpty())
        EmitLog(tr("%1 returned error:\n%2\n").arg("Vivado", reply), LogMessage::Error);
    return code;
}
