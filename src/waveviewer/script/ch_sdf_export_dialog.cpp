#include "waveviewer/script/ch_sdf_export_dialog.h"

#include "foundation/commands/script_setters.h"
#include "foundation/files/sdf_file_manip.h"
#include "foundation/settings/app_volatile_settings.h"
#include "waveviewer/exchange/copy_vantel_files.h"
#include "waveviewer/exchange/sdf_export_dialog.h"
#include "waveviewer/model/sdf_intf.h"
#include "waveviewer/script/sce_export_waves_base.h"

#include <QDir>
#include <QFileInfo>
#include <QPointer>

namespace
{

using Dialog = SdfExportDialog;

// In the order of their enumerations.
const QStringList radixWords = ColumnOf(exportRadixes, &ExportRadixRow::waveWord);
const QMap<QString, Dialog::FileFormat> formatWords = [] {
    QMap<QString, Dialog::FileFormat> words;
    for (const ExportFormatRow &format : exportFormats)
        if (*format.waveWord)
            words.insert(format.waveWord, Dialog::BitOf(format.value));
    return words;
}();

struct TextField {
    const char *name;
    QString (Dialog::*get)() const;
    bool (Dialog::*set)(const QString &);
    const char *confirmation;
    const char *usage;
};
constexpr TextField textFields[] = {
    {"range", &Dialog::GetRange, &Dialog::SetRange, "Set range to : %1",
     "Missing parameters.\nCommand range requires at least one paramater."},
    {"output_folder", &Dialog::GetOutputFolder, &Dialog::SetOutputFolder, "Set output folder to : %1",
     "Missing parameters.\nCommand output_folder requires one paramater."},
    {"file_name", &Dialog::GetFileName, &Dialog::SetFileName, "Set file name to : %1",
     "Missing parameters.\nCommand file_name requires one paramater."},
};

/// See SceExportWavesBase.
struct ExportWords {
    explicit ExportWords(const ScriptCmd &cmd)
        : waves(cmd.Text().split(SceExportWavesBase::betweenWords, Qt::SkipEmptyParts))
    {
        if (sessionFolder = waves.value(0) == SceExportWavesBase::besideTheCapture; sessionFolder)
            waves.removeFirst();
    }

    QStringList waves;
    bool sessionFolder;
};

QString PathOf(const UnopenedCapture &capture)
{
    const AppVolatileSettings &status = *AppVolatileSettings::GetInstance();
    return QDir(status.Value(VolatileKeys::ProjectFolder) + '/' + status.Value(VolatileKeys::ProjectName))
        .filePath(capture.file());
}

/// Why the waves can't be loaded, as far as their file or the appliance tells it.
QString Obstacle(const SdfIntf &waves, const QString &reference)
{
    if (!QFileInfo::exists(reference))
        return "There is no such file.";
    const auto *const remote = dynamic_cast<const SdfFileRemote *>(waves.Source());
    bool exists = false;
    return remote && remote->getReference() == reference
               ? ReasonOf(remote->Told(remote->getVantelIntf()->FileExists(remote->NameOfCapture(), exists)))
               : QString();
}

/// Waits twice, and the viewer may be closed meanwhile.
ScriptAnswer Export(const QPointer<Dialog> dialog, const UnopenedCapture &unopened, const ScriptCmd &cmd)
{
    const ExportWords words(cmd);
    if (words.sessionFolder && !dialog->getSdfIntf()->IsInitialised()) {
        const QString database = PathOf(unopened);
        LoadFileResult load;
        if (const QString refusal = unopened.load(database, load); !refusal.isEmpty())
            return ScriptAnswer::Refusal(refusal);
        if (!load.Wait(WaitEvents::WithoutUserInput) || !dialog)
            return ScriptAnswer::Refusal(
                WithReason(QString("Failed to load file %1.").arg(SdfFileManip::MakeSymbolic(database)),
                           dialog ? Obstacle(*dialog->getSdfIntf(), database) : QString()));
    }
    const QObject whileExporting;
    if (auto *receiver = dynamic_cast<SceExportWavesBase *>(cmd.getScriptCmdExtension()))
        QObject::connect(dialog, &Dialog::SdfExportProgress, &whileExporting,
                         [receiver](short percent) { receiver->SetProgress(percent); });
    QString path;
    if (dialog->Export(words.waves, words.sessionFolder ? &path : nullptr)) {
        ScriptAnswer answer = path;
        answer.message = "Done.";
        return answer;
    }
    return ScriptAnswer::Refusal(WithReason("Failed to export the database.",
                                            dialog ? dialog->Told() : "The wave viewer was closed."));
}

/// Only names the files, which lie where the capture has left them.
ScriptAnswer ExportRaw(const Dialog &dialog, const UnopenedCapture &unopened, const ScriptCmd &cmd)
{
    if (!ExportWords(cmd).sessionFolder || dialog.getSdfIntf()->IsInitialised())
        return {};
    QStringList paths;
    for (const CopyVantelFiles::File &file : CopyVantelFiles::RawFiles(PathOf(unopened), {})) {
        if (!QFileInfo::exists(file.source))
            return ScriptAnswer::Refusal(QString("File '%1' not found.").arg(file.source));
        paths += SdfFileManip::MakeSymbolic(file.source);
    }
    return paths.join(" - ");
}

} // namespace

chSdfExportDialog::chSdfExportDialog(SdfExportDialog *dialog, const UnopenedCapture &unopened)
    : PanelScriptHandler("export_waves")
{
    AddChoices(dialog);
    AddTexts(dialog);
    Execute("export", [=](const ScriptCmd &cmd) { return Export(dialog, unopened, cmd); });
    Execute("export_raw", [=](const ScriptCmd &cmd) { return ExportRaw(*dialog, unopened, cmd); });
}

void chSdfExportDialog::AddChoices(SdfExportDialog *dialog)
{
    Get("samples", [dialog] { return exportRangeWords.value(int(dialog->GetSamples())); });
    Set("samples", [dialog](const QString &word) {
        if (word.isEmpty() || word.contains(' '))
            return ScriptAnswer::Refusal(
                "Missing parameter.\nThe samples command requires exactly one integer parameter.");
        const qsizetype index = exportRangeWords.indexOf(word);
        return SetAnswer(index >= 0 && dialog->SetSamples(Dialog::Samples(index)),
                         "Set samples selection to : " + word);
    });

    Get("file_format", [dialog] { return formatWords.key(dialog->GetFileFormat()); });
    Set("file_format", [dialog](const QString &word) {
        if (word.isEmpty() || word.contains(' '))
            return ScriptAnswer::Refusal(
                "Missing parameter.\nThe file_format command requires exactly one parameter.");
        return SetAnswer(formatWords.contains(word) && dialog->SetFileFormat(formatWords[word]),
                         "Set file format to : " + word);
    });

    Get("radix", [dialog] { return radixWords.value(int(dialog->GetRadix())); });
    Set("radix", [dialog](const QString &word) {
        if (word.isEmpty())
            return ScriptAnswer::Refusal("Missing parameters.\nCommand radix requires one paramater.");
        const qsizetype index = radixWords.indexOf(word);
        return SetAnswer(index >= 0 && dialog->SetRadix(Dialog::Radix(index)), "Set radix to : " + word);
    });
}

void chSdfExportDialog::AddTexts(SdfExportDialog *dialog)
{
    for (const TextField &field : textFields) {
        Get(field.name, [=] { return (dialog->*field.get)(); });
        Set(field.name, [=](const QString &text) {
            if (text.isEmpty())
                return ScriptAnswer::Refusal(field.usage);
            // For the others any text will do.
            return ValueAnswer((dialog->*field.set)(text), text, field.confirmation,
                               "Invalid syntax, failed to set range to : %1");
        });
    }
}
