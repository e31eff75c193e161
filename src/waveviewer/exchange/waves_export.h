#pragma once

#include "waveviewer/exchange/export_sdf.h"

#include <memory>

class VantelIntf;

/// Carries out exports of the open signal database, and tells the user what became of them.
///
/// It waits for the work and for the user, and the viewer may be closed meanwhile: its owner abandons it
/// then, and it goes when the last export has returned.
class WavesExport : public QObject, public std::enable_shared_from_this<WavesExport>
{
    Q_OBJECT

public:
    /// All are borrowed. The progress appears over the window.
    WavesExport(SdfIntf *sdfIntf, const WavesCfg *wavesCfg, QWidget *window)
        : sdfIntf(sdfIntf), wavesCfg(wavesCfg), window(window)
    {
    }

    /// The way to the files of the appliance; may be null.
    void SetVantelIntf(VantelIntf *intf) { vantelIntf = intf; }

    /// Returns when the export is over: whether the whole of it was written as asked. It asks for the choices
    /// while the database can't change.
    bool Run(const std::function<ExportCfg()> &choose);
    /// Whether the open database was made of this dump.
    bool IsSource(const QString &path) const;
    /// A second one may begin while the first runs.
    bool IsRunning() const { return running > 0; }
    /// Has what runs end soon.
    void Abort();
    /// Returns when nobody uses any more what was borrowed. From then on nothing is told.
    void Abandon();

    /// Keeps what the user is told, for a script that can't see it, and hands it back.
    QString Noted(const QString &text);
    QString Told() const { return told.join('\n'); }
    void ForgetTold() { told.clear(); }

signals:
    /// The work begins, after all questions.
    void Started();
    void Progress(short percent);
    /// None runs any more.
    void Over();
    void Log(const QString &text, ZemLog::MessageType type = ZemLog::Info, bool msgBox = false);

private:
    bool WaitForDatabase();
    bool Export(const std::function<ExportCfg()> &choose, std::function<void()> &showResult);
    bool ExportWaves(ExportSdf &job, const ExportCfg &cfg, std::function<void()> &showResult);
    bool CopyFiles(const ExportCfg &cfg);
    void KeepDump(const QString &path);
    bool MayWrite(QStringList files, const ExportCfg &cfg);
    bool RunWithProgress(ExchangeJob &job, const std::function<void()> &exec);

    SdfIntf *const sdfIntf;
    const WavesCfg *const wavesCfg;
    QWidget *const window;
    VantelIntf *vantelIntf = nullptr;
    int running = 0;
    std::vector<ExchangeJob *> jobs; // at work
    bool isAbandoned = false;
    QStringList told;
};
