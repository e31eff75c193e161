#include "debugging/script/ch_dd_capture_settings.h"

#include "debugging/script/sce_get_capture_range.h"
#include "debugging/settings/capture_settings_widget.h"
#include "debugging/settings/counter_rows.h"
#include "foundation/commands/script_setters.h"
#include "foundation/export_choices.h"

#include <functional>
#include <QRegularExpression>

namespace
{

/// What the appliance is asked to do.
struct Request {
    const char *name;
    int (CaptureSettingsWidget::*send)();
    const char *confirmation;
    const char *failure;
    const char *notNow = failure; // for status -1
};
constexpr Request requests[] = {
    {"configure", &CaptureSettingsWidget::ConfigureCapture, "Configured capture.",
     "Failed to configure capture.", "Failed to configure capture because a capture is already running."},
    {"start", &CaptureSettingsWidget::StartCapture, "Started capture.", "Failed to start capture.",
     "Failed to start capture because a capture is already running."},
    {"single", &CaptureSettingsWidget::SingleCapture, "Started capture.", "Failed to start capture.",
     "Failed to start capture because a capture is already running."},
    {"stop", &CaptureSettingsWidget::StopCapture, "Stopped capture.", "Failed to stop capture."},
    {"download_data", &CaptureSettingsWidget::DownloadData, "Started download.",
     "Failed to start the download."},
};

QString PartOf(quint64 count, quint64 all) { return QString("%1 of %2").arg(count).arg(all); }

/// "a, b or c". Leaves empty words out.
QString Enumerated(QStringList words, const QString &lastLink)
{
    words.removeAll("");
    const QString last = words.takeLast();
    return words.join(", ") + lastLink + last;
}

} // namespace

chDdCaptureSettings::chDdCaptureSettings(CaptureSettingsWidget *panel)
    : PanelScriptHandler("capture_control"), panel(panel)
{
    AddActions();
    AddData();
    AddTrigger();
    AddStatus();
    AddAutoExport();
}

void chDdCaptureSettings::AddActions()
{
    for (const Request &request : requests) {
        Execute(request.name, [this, &request](const ScriptCmd &) {
            const bool canStop = request.send == &Panel::StopCapture && panel->IsRunning();
            if (const ScriptAnswer refusal = RequireDebugCore(); refusal.Failed() && !canStop)
                return refusal;
            const int status = std::invoke(request.send, panel);
            const QString failure = status == -1 ? request.notNow : request.failure;
            return StatusAnswer(status, request.confirmation, WithReason(failure, panel->Refusal()));
        });
    }
    Execute("get_capture_range", [this](const ScriptCmd &cmd) {
        auto *const carrier = dynamic_cast<SceGetCaptureRange *>(cmd.getScriptCmdExtension());
        if (!carrier)
            return ScriptAnswer::MissingExtension();
        panel->WaitForRanges();
        return panel->KnowsRanges() ? ScriptAnswer::Of(carrier->Run(&panel->Ranges()))
                                    : ScriptAnswer::Refusal("Failed to get the capture ranges.");
    });
}

void chDdCaptureSettings::AddData()
{
    AddChoice("data.transfer_mode", {"burst", "stream"}, &Panel::TransferMode, &Panel::SetTransferMode,
              "Set transfer mode to %1.", "Command transfer_mode accepts two paramaters: burst or stream.");

    AddCount("data.number_of_captures", 1, &Panel::NumberOfCaptures, &Panel::SetNumberOfCaptures);
    AddCount("data.samples_per_capture", 0, &Panel::SamplesPerCapture, &Panel::SetSamplesPerCapture);
    AddFlag("data.manual_data_download", &Panel::ManualDataDownload, &Panel::SetManualDataDownload,
            "Manual data download : %1.");
    AddFlag("data.disable_wave_encoding", &Panel::DisableWaveEncoding, &Panel::SetDisableWaveEncoding,
            "Disable wave encoding : %1.");
}

/// The appliance may have to correct a count. So both answers tell the one that is stored.
void chDdCaptureSettings::AddCount(const QString &name, qint64 least, quint64 (Panel::*get)() const,
                                   int (Panel::*set)(quint64))
{
    const auto stored = [this, get] {
        panel->WaitForRanges();
        return QString::number((panel->*get)());
    };
    Get(name, stored);
    Set(name, [=, this](const QString &word) {
        const std::optional<qint64> count = ScriptNumber(word, least);
        // Behind an "&&", GCC 12 with its sanitizers reads (panel->*set) from a wrong place.
        const bool taken = count && std::invoke(set, panel, quint64(*count)) == 0;
        const QString title = name.section('.', -1).replace('_', ' ');
        ScriptAnswer answer = SetAnswer(taken, QString("Set %1 to %2.").arg(title, taken ? stored() : word));
        if (count && !taken)
            answer.message = WithReason(answer.message, panel->Refusal());
        return answer;
    });
}

void chDdCaptureSettings::AddTrigger()
{
    AddCount("trigger.trigger_position", 0, &Panel::TriggerPosition, &Panel::SetTriggerPosition);
    AddCounter("Trigger", &panel->TriggerCounter());
    AddCounter("Qualification", &panel->QualificationCounter());

    Get("trigger.cross_triggering", [this] { return panel->CrossTriggering(); });
    Set("trigger.cross_triggering", [this](const QString &mode) {
        return ValueAnswer(panel->SetCrossTriggering(mode), mode, "Set cross-triggering type to '%1'.",
                           "Cross-triggering type '%1' is invalid.");
    });
}

/// A counter that the unit was built without stays off, and has the value 0.
void chDdCaptureSettings::AddCounter(const QString &title, CounterRows *counter)
{
    const auto withReason = [counter](ScriptAnswer answer) {
        if (answer.Failed() && counter->Maximum() == 0)
            answer.message = WithReason(answer.message, "The capture unit was built without this counter.");
        return answer;
    };
    const QString kind = title.toLower();
    const QString enable = "trigger." + kind + "_counter_enable";
    Get(enable, [counter] { return ScriptAnswer::Flag(counter->Enable()); });
    const auto setEnable = FlagSetter(enable, title + " counter enabled : %1.", [counter](bool on) {
        counter->SetEnable(on);
        return counter->Enable() == on;
    });
    Set(enable, [=](const QString &word) { return withReason(setEnable(word)); });

    const QString value = "trigger." + kind + "_counter_value";
    Get(value, [counter] { return QString::number(counter->Value()); });
    Set(value, [=](const QString &word) {
        const std::optional<qint64> count = ScriptNumber(word);
        if (count)
            counter->SetValue(quint64(std::max<qint64>(*count, 0)));
        // Who switches a missing counter off may name its 0, too.
        const bool taken = count && (*count == 0 || counter->Maximum() > 0);
        const QString stored = taken ? QString::number(counter->Value()) : word;
        return withReason(SetAnswer(taken, QString("Set %1 counter value to %2.").arg(kind, stored)));
    });
}

void chDdCaptureSettings::AddStatus()
{
    Get("status.status", [this] {
        static const QRegularExpression markup("<[^>]*>");
        return QString(panel->Status().remove(markup));
    });
    Get("status.capture", [this] { return PartOf(panel->CaptureStatus(), panel->Size().captures); });
    Get("status.capture_samples",
        [this] { return PartOf(panel->CaptureSampleStatus(), panel->Size().samples); });
    Get("status.transfer_progress", [this] { return QString::number(panel->TransferProgress()); });
}

void chDdCaptureSettings::AddAutoExport()
{
    AddFlag("auto_export.enable", &Panel::AutoExport, &Panel::SetAutoExport, "Set enable auto export to %1.");
    const QStringList formats = ColumnOf(exportFormats, &ExportFormatRow::autoExportWord);
    AddChoice("auto_export.file_format", formats, &Panel::ExportFileFormat, &Panel::SetExportFileFormat,
              "Set export file format to %1.",
              "Command file_format accepts three paramaters: " + Enumerated(formats, " or ") + '.');
    const QStringList radixes = ColumnOf(exportRadixes, &ExportRadixRow::autoExportWord);
    AddChoice("auto_export.radix", radixes, &Panel::ExportFileRadix, &Panel::SetExportFileRadix,
              "Set export radix to %1.",
              "Command radix accepts t paramaters: " + Enumerated(radixes, " and ") + '.');
}

void chDdCaptureSettings::AddFlag(const QString &name, bool (Panel::*get)() const, int (Panel::*set)(bool),
                                  const QString &confirmation)
{
    Get(name, [this, get] { return ScriptAnswer::Flag((panel->*get)()); });
    Set(name, FlagSetter(name, confirmation, [this, set](bool on) { return (panel->*set)(on) == 0; }));
}

void chDdCaptureSettings::AddChoice(const QString &name, const QStringList &words, int (Panel::*get)() const,
                                    int (Panel::*set)(int), const QString &confirmation, const QString &usage)
{
    Get(name, [=, this] { return words.value((panel->*get)()); });
    Set(name, [=, this](const QString &word) {
        const int index = word.isEmpty() ? -1 : KnownWord(word, words);
        if (index < 0)
            return ScriptAnswer::Refusal(usage);
        return SetAnswer((panel->*set)(index) == 0, confirmation.arg(words[index]));
    });
}
