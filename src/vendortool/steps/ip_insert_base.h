#pragma once

#include "foundation/logging/log_message_type.h"

#include <optional>
#include <QElapsedTimer>
#include <QObject>
#include <thread>

/// The rows of an insertion's progress list.
struct FlowStep {
    enum Number : quint32 {
        CheckConfiguration = 10,
        ReadToolVersion,
        StartShell,
        CreateIoProject,
        ReadTransceiverSites,
        CreateCoreProject,
        ConfigureCore,
        GenerateMemories,
        GenerateTransceivers,
        Synthesize,
        ExportForVersal,
        InsertCore,
        ConnectProbes,
        GenerateConstraints,
        Implement,
        Export,
        End,
    };
};

/// What all steps of building and inserting the debug core have: a row that shows their progress, and a log.
///
/// Steps return 0 or a code of ReturnMessages.
class IpInsertBase : public QObject
{
    Q_OBJECT

public:
    enum Progress : qint32 { Reset = 0, Busy = 1, Value = 2, Failed = 3, Full = 4 };
    enum MsgType { Done = 1, Error = 2, Cancelled = 3, Skipped = 4 };

    using QObject::QObject;

    /// The step reports through its owner.
    static void ConnectSignals(IpInsertBase *step, IpInsertBase *owner);

    /// The row shows the elapsed time every second, also while the step's thread is blocked.
    void StartElapsedTimer(int step);
    void StopElapsedTimer(MsgType end);
    void SetStatusSkipped(int step);

    /// Starts the timer and shows the row as busy.
    void BeginStep(int step);
    /// Ends bar and timer as cancelled, else as the code says. Returns the code.
    int EndStep(int code, bool cancelled = false);

public slots:
    /// Shows the step's folder as ".".
    void EmitLog(const QString &text, LogMessage::Type type = LogMessage::Info, bool msgBox = false);

signals:
    /// The kind is a Progress. A reset may bring the bar's range, a value comes as the first number.
    void ProgressUpdate(quint32 step, qint32 kind, std::optional<quint32> first = std::nullopt,
                        std::optional<quint32> second = std::nullopt);
    void StatusUpdate(quint32 step, const QString &status);
    void SetStatusMessage(quint32 step, const QString &message);
    void Log(const QString &text, LogMessage::Type type, bool msgBox);

protected:
    /// Logs the code's text as an error, with the detail below it. Returns the code.
    int Fail(int code, bool msgBox, const QString &detail = {});

    QString folder; // the run's temporary folder, or the output folder
    quint32 runningStep = 0;

private:
    QElapsedTimer elapsed;
    std::jthread ticker;
};
