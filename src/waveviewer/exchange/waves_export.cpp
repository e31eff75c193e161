#include "waveviewer/exchange/waves_export.h"

#include "foundation/files/replace_file.h"
#include "foundation/widgets/zem_msg_box.h"
#include "waveviewer/exchange/copy_vantel_files.h"
#include "waveviewer/exchange/ex_im_file_intf_vcd.h"
#include "waveviewer/exchange/sdf_export_progress_dialog.h"
#include "waveviewer/model/sdf_intf.h"

#include <QCoreApplication>
#include <QFileInfo>
#include <QPointer>

void WavesExport::Abort()
{
    for (ExchangeJob *job : jobs)
        job->Abort();
}

void WavesExport::Abandon()
{
    isAbandoned = true;
    Abort();
    for (const ExchangeJob *job : jobs)
        job->WaitDone();
}

QString WavesExport::Noted(const QString &text)
{
    told += text;
    return text;
}

/// Somebody else may hold it for long, such as the user's export while a script begins one. The window stays
/// alive meanwhile. False when this export is given up.
bool WavesExport::WaitForDatabase()
{
    if (SdfAccess::IsFree(sdfIntf))
        return true; // events could open a window, for which the export would have to wait
    struct Wait : ExchangeJob {
        void Exec(SdfIntf *sdfIntf)
        {
            Run([=] { const SdfAccess held(sdfIntf); });
        }
    } wait;
    jobs.push_back(&wait);
    wait.Exec(sdfIntf);
    std::erase(jobs, &wait);
    if (wait.AbortRequested())
        Noted(tr("Data export aborted."));
    return !isAbandoned && !wait.AbortRequested();
}

bool WavesExport::Run(const std::function<ExportCfg()> &choose)
{
    const std::shared_ptr<WavesExport> held = shared_from_this();
    ++running;
    std::function<void()> showResult;
    const bool written = WaitForDatabase() && Export(choose, showResult);
    if (--running == 0)
        emit Over();
    if (showResult) // only now: the next debug core needn't wait until somebody clicks
        showResult();
    return written;
}

bool WavesExport::Export(const std::function<ExportCfg()> &choose, std::function<void()> &showResult)
{
    ExportCfg cfg;
    std::unique_ptr<ExportSdf> job;
    {
        const SdfAccess held(sdfIntf); // the choices and the signals are those of one database
        cfg = choose();
        if (exportFormats[int(cfg.fileFormat)].waves)
            job = ExportSdf::New(sdfIntf, wavesCfg, cfg);
    }
    return job ? ExportWaves(*job, cfg, showResult) : CopyFiles(cfg);
}

/// Shows how far the job is and lets the user abort it. False when somebody closed the viewer meanwhile.
bool WavesExport::RunWithProgress(ExchangeJob &job, const std::function<void()> &exec)
{
    QPointer<SdfExportProgressDialog> progress; // goes with the viewer
    if (WorkFor::CanAsk()) {
        progress = new SdfExportProgressDialog(window);
        connect(&job, &ExchangeJob::Progress, progress, &SdfExportProgressDialog::setPos);
        connect(&job, &ExchangeJob::Ended, progress, &SdfExportProgressDialog::End);
        connect(progress, &SdfExportProgressDialog::Abort, &job, &ExchangeJob::Abort);
    }
    emit Started();
    jobs.push_back(&job);
    exec();
    std::erase(jobs, &job);
    delete progress;
    // A short job is over before its progress arrives here, and a script listens only until the export
    // returns.
    QCoreApplication::sendPostedEvents(this, QEvent::MetaCall);
    return !isAbandoned;
}

bool WavesExport::IsSource(const QString &path) const
{
    const QFileInfo database(sdfIntf->GetFileName());
    const QString name = database.path() + '/' + database.completeBaseName();
    // A capture knows its frequency, or has its raw files beside it.
    const bool isCapture = sdfIntf->GetSamplingFrequency() != 0 || QFileInfo::exists(name + ".rawi");
    return !isCapture && QFileInfo::exists(path) && QFileInfo(name + ".vcd") == QFileInfo(path);
}

/// A simulator's dump has what no further export can bring back.
void WavesExport::KeepDump(const QString &path)
{
    QFile file(path);
    if (!path.endsWith(".vcd") || !file.open(QIODevice::ReadOnly) ||
        file.peek(1000).contains(ExImFileIntfVcd::versionOfExports))
        return;
    if (const QString kept = KeepReplacedFile(path); !kept.isEmpty())
        emit Log(tr("The dump in file '%1' isn't an export, and is kept as '%2'.").arg(path, kept),
                 ZemLog::Warning);
}

/// Whoever has clicked is asked before any file goes. A script's export replaces it, unless the open database
/// was made of it.
bool WavesExport::MayWrite(QStringList files, const ExportCfg &cfg)
{
    files.removeIf([](const QString &file) { return !QFileInfo::exists(file); });
    const QString replaced = files.join(", ");
    if (cfg.asksFirst && !files.isEmpty()) {
        const auto answer = ZemMsgBox::question(
            nullptr, tr("Overwrite File"), tr("Are you sure you want to overwrite file %1?").arg(replaced),
            QMessageBox::Yes | QMessageBox::No, QMessageBox::No);
        return answer == QMessageBox::Yes && !isAbandoned;
    }
    if (!cfg.asksFirst && IsSource(replaced)) {
        ZemMsgBox::warning(
            nullptr, tr("Overwrite File"),
            Noted(
                tr("The waves were imported from file %1, which an export doesn't replace.").arg(replaced)));
        return false;
    }
    for (const QString &file : std::as_const(files))
        KeepDump(file);
    return true;
}

bool WavesExport::ExportWaves(ExportSdf &job, const ExportCfg &cfg, std::function<void()> &showResult)
{
    if (!job.HasSignals()) {
        ZemMsgBox::information(nullptr, Noted(tr("No waves to export.")));
        return false;
    }
    if (!job.CheckRanges()) {
        Noted(job.Problem());
        return false;
    }
    if (!MayWrite({ExImFileIntf::ExportFileName(cfg.outputFolder, cfg.fileName, cfg.fileFormat)}, cfg))
        return false;
    connect(&job, &ExportSdf::Progress, this, [this, number = running](double percent) {
        if (number == running) // else a script that waits for this export would take it for its own
            emit Progress(short(percent));
    });
    connect(&job, &ExportSdf::Log, this, &WavesExport::Log);

    bool aborted = false;
    int result = 0;
    if (!RunWithProgress(job, [&] { result = job.Exec(aborted); }))
        return false;
    if (result != 0)
        Noted(job.Problem());
    showResult = [=, this, problem = job.Problem()] {
        if (result == 0) {
            ZemMsgBox::information(
                nullptr, {}, Noted(aborted ? tr("Data export aborted.") : tr("Data exported successfully.")));
        } else if (result == ExportSdf::targetRenamed) {
            ZemMsgBox::warning(nullptr, tr("Export Warning"),
                               tr("\nFailed to delete target file %1/%2, target file has been renamed.")
                                   .arg(cfg.outputFolder, cfg.fileName));
        } else if (result == -1 || result == ExportSdf::unreadable) {
            ZemMsgBox::critical(nullptr, tr("Export Error"),
                                tr("Failed to export the database.") + '\n' + problem);
        } else {
            ZemMsgBox::critical(nullptr, tr("Export Error"),
                                tr("Failed to export the database (Error : 0x%1).")
                                        .arg(quint32(result), 8, 16, QLatin1Char('0')) +
                                    '\n' + problem);
        }
    };
    return result == 0 && !aborted;
}

bool WavesExport::CopyFiles(const ExportCfg &cfg)
{
    const bool raw = cfg.fileFormat == ExportFileFormat::RawFiles;
    std::optional<SdfFileRemote> database;
    {
        const SdfAccess held(sdfIntf);
        if (const auto *const remote = dynamic_cast<const SdfFileRemote *>(sdfIntf->Source()))
            database = *remote;
    }
    if (!database) {
        const QString kind = raw ? tr("Raw file export") : tr("Sdf file export");
        ZemMsgBox::warning(nullptr, raw ? tr("Raw File Export") : tr("Sdf File Export"),
                           Noted(tr("%1 is only available when connected to a Vantel.").arg(kind)));
        return false;
    }
    if (!vantelIntf) {
        ZemMsgBox::critical(nullptr, tr("Export Error"), Noted(tr("No link to the Vantel found.")));
        return false;
    }
    QList<CopyVantelFiles::File> files;
    if (raw)
        files = CopyVantelFiles::RawFiles(database->NameOfCapture(), cfg.outputFolder);
    else
        files.append({database->NameOfCapture(), cfg.outputFolder + '/' + cfg.fileName});
    QStringList copies;
    for (const CopyVantelFiles::File &file : std::as_const(files))
        copies += file.destination;
    if (!MayWrite(copies, cfg))
        return false;
    CopyVantelFiles job(*database, files);
    int result = 0;
    if (!RunWithProgress(job, [&] { result = job.Exec(); }))
        return false;
    if (result != 0 || job.AbortRequested())
        Noted(result != 0 ? job.Problem() : tr("Data export aborted."));
    return result == 0 && !job.AbortRequested();
}
