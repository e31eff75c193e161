#include "insertion/wrapper/generate_wrapper_worker.h"

#include "amdflow/hdl/ip_gen_vhdl_xil.h"
#include "amdflow/output/ip_constraints_xil.h"
#include "config/core_copy.h"
#include "foundation/files/replace_file.h"
#include "foundation/results/return_messages.h"
#include "insertion/progress/wrapper_progress.h"
#include "insertion/wrapper/wrapper_checks.h"
#include "insertion/wrapper/wrapper_templates.h"
#include "vendortool/hdl/core_archive.h"
#include "vendortool/hdl/instantiation_files.h"
#include "vendortool/hdl/template_file.h"

#include <QDir>
#include <QTemporaryDir>

static constexpr int templateNotRead = int(0x8003040f); // has no row among the messages

int GenerateWrapperWorker::Run(bool checkUserClock)
{
    const QTemporaryDir work(QDir::tempPath() + "/ZembrelRuvirClient");
    using enum WrapperProgress::Step;
    const std::pair<WrapperProgress::Step, std::function<int()>> steps[] = {
        {CheckingConfiguration, [&] { return CheckConfiguration(checkUserClock); }},
        {ConfiguringIpWrapper,
         [&] {
             return work.isValid() ? ConfigureSourceFiles(work.path())
                                   : Fail(MessageCode::WorkFolderNotCreated, false);
         }},
        {GeneratingPinoutFile, [&] { return GeneratingPinout(); }},
        {GeneratingBlockDesignScripts, [&] { return GenerateBlockDesignScripts(); }},
        {GeneratingProjectScripts, [&] { return GenerateProjectScripts(); }},
        {GeneratingWrapperFiles, [&] { return GeneratWrapperFiles(); }},
    };
    bool told = false; // in a message box
    const auto listening =
        connect(this, &IpInsertBase::Log, [&](const QString &text, LogMessage::Type type, bool box) {
            if (type == LogMessage::Error) {
                lastError = text;
                told = box;
            }
        });
    int result = 0;
    for (const auto &[step, run] : steps) {
        if (result != 0 || cancelled)
            break;
        BeginStep(step);
        EmitLog(WrapperProgress::Title(step) + "...");
        result = EndStep(run());
    }
    disconnect(listening);
    if (runByInsertion || cancelled)
        return result;
    if (result == 0)
        EmitLog(tr("Successfully created the IP wrapper"), LogMessage::Info, true);
    else if (told || lastError.isEmpty())
        EmitLog(tr("Failed to create the IP wrapper"), LogMessage::Error);
    else
        EmitLog(tr("Failed to create the IP wrapper") + "\n\n" + lastError, LogMessage::Error, true);
    return result;
}

int GenerateWrapperWorker::CheckConfiguration(bool checkUserClock)
{
    if (!cfg->coreInsertion.LinkSettings()->FpgaType()->IsVersal())
        return Complain(MessageCode::SourceFileNotRenamed, tr("Only a Versal part has an IP wrapper."));
    WrapperChecks checks;
    ConnectSignals(&checks, this);
    checks.SetCfg(cfg);
    return checks.CheckCfg(checkUserClock);
}

int GenerateWrapperWorker::ConfigureSourceFiles(const QString &workFolder)
{
    IPGenVhdlXil sources;
    connect(&sources, &IpInsertBase::Log, this, &IpInsertBase::Log, Qt::DirectConnection);
    sources.SetCfg(cfg);
    sources.SetOutputDir(workFolder);
    templates = workFolder + "/src/";
    if (const int code = sources.UnzipIP(CoreArchive::builtIn))
        return code;
    if (const int code = sources.RenameVhdlWrapperFiles())
        return code;

    QList files = {std::pair("_gt_wrapper_x", &ConfigGtWrapperFile),
                   std::pair("_wrapper_x", &ConfigWrapperFile)};
    if (cfg->netlistFlow)
        files += std::pair("_core_dummy_x", &ConfigDummyFile);
    for (const auto &file : std::as_const(files)) {
        for (const Hdl language : {Hdl::Vhdl, Hdl::Verilog}) {
            const QString path = "versal/" + cfg->coreInsertion.RunInsertion()->IpInstanceName() +
                                 file.first + (language == Hdl::Vhdl ? ".vhd" : ".v");
            if (const int code =
                    Export(path, [&](const QByteArray &text) { return file.second(text, *cfg, language); }))
                return code;
        }
    }
    return 0;
}

int GenerateWrapperWorker::GeneratingPinout()
{
    IPConstraintsXil pinout;
    ConnectSignals(&pinout, this);
    pinout.SetCfg(cfg);
    pinout.SetTempDir(OutputFolder());
    int code = pinout.CreatePinoutFile();
    if (code == 0)
        code = pinout.GenerateMGTPinout(true);
    return code != 0 ? code : pinout.ClosePinoutFile();
}

int GenerateWrapperWorker::GenerateBlockDesignScripts()
{
    return Export("generate_gt_link_bd_x.tcl",
                  [this](const QByteArray &text) { return ConfigBlockDesignScript(text, *cfg); });
}

int GenerateWrapperWorker::GenerateProjectScripts()
{
    const Filler fill = [this](const QByteArray &text) { return ConfigProjectScript(text, *cfg); };
    const int code = Export("non_project_mode_read_files_x.tcl", fill);
    return code != 0 ? code : Export("project_mode_add_files_x.tcl", fill);
}

int GenerateWrapperWorker::GeneratWrapperFiles()
{
    QString reason;
    const auto write = [&](IPMakeTemplate &&writer, const char *extension) {
        writer.SetCfg(cfg);
        writer.SetComponentName(cfg->coreInsertion.RunInsertion()->IpInstanceName());
        writer.SetFileExtension(extension);
        const int code = writer.Start();
        reason = writer.Reason();
        return code;
    };
    int code = write(IPMakeVhdlTemplate(), "vho");
    if (code == 0)
        code = write(IPMakeVerilogTemplate(), "vo");
    return code != 0 ? Fail(code, false, tr("Output folder: %1").arg(OutputFolder()) + '\n' + reason) : 0;
}

int GenerateWrapperWorker::Export(const QString &templatePath, const Filler &fill)
{
    const std::optional<QByteArray> text = TakeTemplate(templates + templatePath);
    if (!text)
        return Complain(templateNotRead,
                        tr("Failed to read template file '%1'.").arg(templates + templatePath));
    const QString name = QFileInfo(FilledName(templatePath)).fileName();
    const QString path = OutputFolder() + '/' + name;
    QString reason;
    if (ReplaceFile(path, fill(*text), &reason))
        return 0;
    return name.endsWith(".tcl") ? Complain(MessageCode::WrapperNotCreated,
                                            tr("Failed to write wrapper file '%1'.").arg(path), reason)
                                 : Complain(MessageCode::WrapperNotCopied,
                                            tr("Failed to copy IP wrapper file '%1'.").arg(name), reason);
}

int GenerateWrapperWorker::Complain(int code, const QString &text, const QString &reason)
{
    EmitLog(text + ReturnMessages::GetInstance()->MsgId(code) + (reason.isEmpty() ? "" : "\n\n") + reason,
            LogMessage::Error);
    return code;
}

QString GenerateWrapperWorker::OutputFolder() const
{
    return cfg->coreInsertion.RunInsertion()->OutputFolderAbsolute();
}
