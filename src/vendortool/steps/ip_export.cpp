#include "vendortool/steps/ip_export.h"

#include "config/core_copy.h"
#include "foundation/files/replace_file.h"
#include "foundation/results/message_code.h"
#include "vendortool/steps/ip_constraints.h"

static bool IsVersal(const CoreCopy &core)
{
    return core.coreInsertion.LinkSettings()->FpgaType()->IsVersal();
}

QString IPExport::TopName(const CoreCopy &core)
{
    const CfgDBRunInsertion &run = *core.coreInsertion.RunInsertion();
    return IsVersal(core) ? run.IpInstanceName() + "_core_wrapper" : run.IpWrapperName();
}

int IPExport::Start(const QString &netlist)
{
    const bool beforeInsertion = IsVersal(*cfg) && cfg->netlistFlow;
    BeginStep(beforeInsertion ? FlowStep::ExportForVersal : FlowStep::Export);
    EmitLog(tr("Exporting files..."));
    if (cancelled)
        return EndStep(0, true);

    // The files belong together. The netlist is the one that a full disk refuses, so it goes first, and a
    // cancel doesn't stop the others from following.
    int code = CopyNetlist(netlist);
    if (code == 0)
        code = CopyScripts();
    for (const std::unique_ptr<IPMakeFile> &writer : writers) {
        if (code != 0 || IsVersal(*cfg))
            break;
        writer->SetCfg(cfg);
        code = writer->Start();
        reason = writer->Reason();
    }
    if (code != 0)
        Fail(code, true,
             tr("Output folder: %1").arg(cfg->coreInsertion.RunInsertion()->OutputFolderAbsolute()) +
                 (reason.isEmpty() ? "" : '\n' + reason));
    return EndStep(code);
}

int IPExport::CopyScripts()
{
    const QString pinout = IPConstraints::PinoutFileName(*cfg);
    const bool copied = CopyToOutputFolder(TopName(*cfg) + ".xdc") &&
                        (!QFile::exists(folder + '/' + pinout) || CopyToOutputFolder(pinout));
    return copied ? 0 : MessageCode::ScriptsNotExported;
}

bool IPExport::CopyToOutputFolder(const QString &fileName)
{
    const QString output = cfg->coreInsertion.RunInsertion()->OutputFolderAbsolute();
    QFile source(folder + '/' + fileName);
    return !output.isEmpty() && source.open(QIODevice::ReadOnly) &&
           ReplaceFile(output + '/' + fileName, source.readAll(), &reason);
}
