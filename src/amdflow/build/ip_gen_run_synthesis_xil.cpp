#include "amdflow/build/ip_gen_run_synthesis_xil.h"

#include "config/core_copy.h"
#include "config/dbg_cfg_ini.h"
#include "foundation/files/replace_file.h"
#include "foundation/files/zem_dir.h"
#include "foundation/results/message_code.h"
#include "foundation/system/vivado_features.h"
#include "vendortool/hdl/template_file.h"
#include "vendortool/hdl/template_text.h"
#include "vendortool/links/shell_intf.h"
#include "vendortool/links/synth_log_parser.h"
#include "vendortool/links/tcl_text.h"

static const QString runLogName = "runme.log";

static TagValues ScriptValues(const CoreCopy &cfg, int threads)
{
    const CfgDBCoreInsertion &core = cfg.coreInsertion;
    const CfgDBFpgaType &fpga = *core.LinkSettings()->FpgaType();
    const CfgDBLinkSettingsUpstream &upstream = *core.LinkSettings()->UpstreamSettings();
    const AdvancedTransceiverSettingsUpstream &swing = *upstream.AdvancedSettings();
    const DbgCfgIni switches;
    return {
        {"has_ip_type0", Decimal(core.IpType() == CfgDBCoreInsertion::StandardIp)},
        {"has_ip_type1", Decimal(core.IpType() == CfgDBCoreInsertion::ExtendedWidthIp)},
        {"part", TclWord(fpga.Part())},
        {"family", TclQuoted(fpga.IsUltraScalePlus() ? "ultrascale+" : fpga.DeviceFolder())},
        {"transceiver_type", TclQuoted(upstream.MgtType().toLower())},
        {"gt_pll_type", TclQuoted(upstream.GeneratedPllName().toLower())},
        {"ip_instance_name", TclQuoted(core.RunInsertion()->IpInstanceName())},
        {"insert_mode", TclQuoted(cfg.netlistFlow ? "netlist" : "rtl")},
        {"diagnostic_mode", Decimal(switches.IsOn(DbgCfgIni::DiagnosticMode))},
        {"keep_mark_debug", Decimal(switches.IsOn(DbgCfgIni::KeepMarkDebug))},
        {"txdiffctrl_vio", Decimal(swing.Enabled() && swing.getInsertVio())},
        {"gt_refclk_period",
         QString::number(1e9 / core.LinkSettings()->RefClockSettings()->Frequency(), 'g', 3)},
        {"maxThreads", Decimal(threads)},
    };
}

int IPGenRunSynthesisXil::Run(const QString &outputFolder)
{
    folder = outputFolder;
    synthLogs.clear();
    BeginStep(FlowStep::Synthesize);
    const int code = cancelled ? 0 : Synthesize();
    if (code != 0 || !cancelled)
        return EndStep(code);
    emit ProgressUpdate(runningStep, Failed);
    StopElapsedTimer(Cancelled);
    return 0;
}

int IPGenRunSynthesisXil::Synthesize()
{
    QString script = folder + "/src/generate_ip_x.tcl";
    if (const int code = ConfigGenerateIpScript(script))
        return code;
    QString reply;
    if (const int code = Source(script, reply))
        return code;
    if (reply == "0")
        return cancelled ? 0 : ParseSynthLogFiles();
    DumpRunmeLogerrors();
    EmitLog(reply, LogMessage::Error);
    return MessageCode::IpNotGenerated;
}

/// Takes the template's path and leaves that of the script.
int IPGenRunSynthesisXil::ConfigGenerateIpScript(QString &path)
{
    const std::optional<QByteArray> text = TakeTemplate(path);
    if (!text)
        return Fail(MessageCode::GenerationScriptNotRead, false);
    const int threads = VivadoFeatures().IdealThreadCount();
    EmitLog(tr("Setting maximum threads for synthesis to %1.").arg(threads));
    path = FilledName(path);
    return ReplaceFile(path, ReplaceTemplate(*text, ScriptValues(*cfg, threads)))
               ? 0
               : Fail(MessageCode::GenerationScriptNotWritten, false);
}

/// Follows the tool's output meanwhile, which comes in pieces of any size.
int IPGenRunSynthesisXil::Source(const QString &path, QString &reply)
{
    QString unfinished;
    const QObject listener;
    connect(shell, &ShellIntf::VivadoStdOut, &listener, [&](const QString &text) {
        QStringList lines = QString(unfinished + text).split('\n');
        unfinished = lines.takeLast();
        for (const QString &line : std::as_const(lines))
            ParseForSynthLog(line);
    });
    const int code = shell->SendCmd("source " + TclQuoted(path), &reply, ShellIntf::noLimit);
    ParseForSynthLog(unfinished);
    return code;
}

void IPGenRunSynthesisXil::ParseForSynthLog(const QString &line)
{
    const qsizetype name = line.lastIndexOf(runLogName, -1, Qt::CaseInsensitive);
    if (name < 0)
        return;
    // The tool resolves the links in a path.
    qsizetype start = line.indexOf(QDir(folder).canonicalPath());
    if (start < 0)
        start = line.indexOf(folder);
    if (start < 0 || start > name)
        return;
    const QString path = line.first(name + runLogName.size()).sliced(start);
    if (!synthLogs.contains(path))
        synthLogs += path;
}

int IPGenRunSynthesisXil::ParseSynthLogFiles()
{
    int result = 0;
    QString allErrors;
    for (const QString &path : std::as_const(synthLogs)) {
        SynthLogParser parser;
        QString errors, ignored;
        if (const int code = parser.SetLogfile(path)) {
            result = Fail(code, false, path);
        } else if (parser.HasErrors(errors, ignored)) {
            result = MessageCode::SynthesisFailed;
            if (!allErrors.contains(errors))
                allErrors += errors;
        } else if (!ignored.isEmpty()) {
            EmitLog(ignored, LogMessage::Warning);
        }
    }
    if (!allErrors.isEmpty())
        EmitLog(allErrors, LogMessage::Error);
    return result;
}

/// An error runs on over the following lines, up to one that ends in a full stop.
void IPGenRunSynthesisXil::DumpRunmeLogerrors()
{
    QFileInfoList logs;
    ZemDir(folder).FindFiles(runLogName, folder, logs);
    QString message;
    for (const QFileInfo &log : std::as_const(logs)) {
        QFile file(log.filePath());
        if (!file.open(QIODevice::ReadOnly | QIODevice::Text))
            continue;
        for (const QString &line : QString::fromUtf8(file.readAll()).split('\n', Qt::SkipEmptyParts)) {
            if (message.isEmpty() && !line.startsWith("ERROR:"))
                continue;
            if (!message.isEmpty() && !message.endsWith(' ') && !line.startsWith(' '))
                message += ' ';
            message += line;
            if (line.endsWith('.'))
                EmitLog(std::exchange(message, {}), LogMessage::Error);
        }
    }
    if (!message.isEmpty())
        EmitLog(message, LogMessage::Error);
}
