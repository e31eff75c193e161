#pragma once

#include "waveviewer/actions/user_actions.h"
#include "waveviewer/exchange/waves_export.h"

#include <QDialog>

class QComboBox;
class QFormLayout;
class QLineEdit;
class QPushButton;

/// "Export Waves": the choices of the user and of scripts, kept from one session to the next. An export
/// closes it, whoever asked for it.
class SdfExportDialog : public QDialog
{
    Q_OBJECT

public:
    using Samples = ExportRangeType;
    using Radix = ExportRadix;
    /// A bit for each ExportFileFormat.
    enum FileFormat : int { NoFormat = 0, Csv = 1, CsvTransitions = 2, Vcd = 4, RawFiles = 8, SdfCopy = 16 };
    Q_DECLARE_FLAGS(FileFormats, FileFormat)
    static constexpr FileFormat BitOf(ExportFileFormat format) { return FileFormat(1 << int(format)); }

    /// Both are borrowed.
    SdfExportDialog(SdfIntf *sdfIntf, const WavesCfg *wavesCfg, QWidget *parent = nullptr);
    /// Ends an export that still runs.
    ~SdfExportDialog() override;

    SdfIntf *getSdfIntf() const { return sdfIntf; }
    /// The way to the files of the appliance; may be null.
    void SetVantelIntf(VantelIntf *intf) { run->SetVantelIntf(intf); }
    /// The samples that the viewer shows.
    void setVisibleSamples(quint64 first, quint64 last) { visible = ExRange(qint64(first), qint64(last)); }
    void SetAvailableFileFormats(FileFormats formats);

    // The choices. The setters store them, and answer false to what isn't offered.
    bool SetSamples(Samples value);
    Samples GetSamples() const;
    bool SetRange(const QString &value);
    QString GetRange() const;
    bool SetOutputFolder(const QString &value);
    QString GetOutputFolder() const;
    bool SetFileName(const QString &value);
    QString GetFileName() const;
    bool SetFileFormat(FileFormat value);
    FileFormat GetFileFormat() const;
    bool SetRadix(Radix value);
    Radix GetRadix() const;

    /// Has the file stand beside the open database, under its name; returns the whole path. For a database
    /// on the appliance it goes into the default folder. Beside the dump that the database was made of, it
    /// gets another name.
    QString UseSessionFolder();
    /// For scripts: exports the waves of these names, wherever they stand; all signals without any name.
    /// Whoever asks for the path has the session folder used. Returns when it is over: whether the whole
    /// export was written as asked.
    bool Export(const QStringList &names, QString *sessionPath = nullptr);
    /// What the user was told about the last of them, for a script that can't see it.
    QString Told() const { return run->Told(); }
    /// Has an export that runs end soon.
    void AbortExport() { run->Abort(); }
    /// Whether the user makes choices, or an export isn't over yet.
    bool InUse() const { return isVisible() || IsExporting(); }
    bool IsExporting() const { return run->IsRunning(); }
    /// For the end of the program: also refuses every later one, such as that of a script which still waits
    /// for its capture to be loaded.
    void EndExports();

signals:
    /// It isn't in use any more.
    void Over();
    void SdfExportProgress(short percent);
    void Log(const QString &text, ZemLog::MessageType type = ZemLog::Info, bool msgBox = false);

protected:
    void showEvent(QShowEvent *event) override;

private:
    void LoadSettings();
    void StoreSettings() const;
    bool Choose(QComboBox *list, int index);
    QString DefaultExportFolder() const;
    void ProposeFolder(const QString &folder);
    void FillEmptyFields();
    void EnableChoices();
    bool HasValidRange() const;
    void EnableExport();
    void Browse();

    void ExportByClick();
    bool Run(const std::function<ExportCfg()> &choose);
    QList<quint32> SignalIds(const QStringList &names);
    ExportCfg Choices() const;
    QList<ExRange> FindRanges() const;

    SdfIntf *sdfIntf;
    const WavesCfg *wavesCfg;
    const std::shared_ptr<WavesExport> run;
    ExRange visible{0};
    QString proposedFolder; // nobody has chosen it
    QString proposedFor;    // the default folder at that time
    bool exportsEnded = false;

    QFormLayout *rows;
    QComboBox *samples;
    QLineEdit *range;
    QComboBox *signalChoice;
    QLineEdit *outputFolder;
    QLineEdit *fileName;
    QComboBox *fileFormat;
    QComboBox *radix;
    QPushButton *exportButton;
};
