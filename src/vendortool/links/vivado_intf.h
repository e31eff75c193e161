#pragma once

#include "foundation/logging/log_message_type.h"
#include "vendortool/links/link_codes.h"

#include <atomic>
#include <mutex>
#include <QStringList>
#include <QThread>

class HandOver;
class LiveConnection;
struct LiveCommand;
class MainAppCfgDB;

/// The live Tcl link to the design that the engineer has open in the vendor tool.
///
/// Any thread may send commands; the tool runs them one at a time, in the order of the calls. The GUI thread
/// waits as for a job. Results are 0 or a LinkCode.
class VivadoIntf : public QObject
{
    Q_OBJECT

public:
    static constexpr int defaultLimit = -1;
    static constexpr int noLimit = 0;

    /// The project tells the flow; without one it is the netlist flow.
    explicit VivadoIntf(const MainAppCfgDB *project = nullptr, QObject *parent = nullptr);
    ~VivadoIntf() override;

    /// For several questions in a row, which the GUI thread awaits as one job. False after "Abort"; all that
    /// the same click would still ask is given up then, too.
    bool DoJob(const std::function<void()> &work);

    /// Doesn't wait when no reply is asked for. When the limit, in milliseconds, has passed, the engineer may
    /// choose to wait on. A reply is stored whatever it begins with.
    int SendCmd(const QString &command, QString *reply, int timeout = defaultLimit);
    /// The reply is what the script returns. There is no limit.
    int SourceScript(const QString &path, QString &reply);
    int SourceScript(const QString &path);
    int GetSeparator(QString &separator);

    /// Of the command that ended last. The message is its reply or the text of its code; empty after success.
    QString GetLastCommand() const;
    QString GetLastErrorMessage() const;

    /// Answers at once and shows nothing.
    bool IsLinked() const;
    /// Waits, as for a job, while the link is being re-established. Warns of no link that the engineer gave
    /// up. The reason is for a script, which sees no warning.
    bool LinkIsUp(bool warn, QString *reason = nullptr);
    /// Both leave the tool at the top of the design's hierarchy.
    bool IsSynthesisOpen(bool warn, QString *reason = nullptr);
    bool IsImplementationOpen(bool showMessage);

    /// Links to the Tcl server of a vendor tool on this machine. A tool that is busy for more than a second
    /// gets linked later, which counts as success.
    int Connect(const QStringList &addresses, qint32 port);
    /// Ends the tool's server, the link, and every wait for a reply.
    void Close();

public slots:
    /// How long later commands may take, in milliseconds; 0 is without limit.
    void VivadoLinkTimeoutChanged(int timeout) { defaultTimeout = timeout; }

signals:
    void Log(const QString &text, LogMessage::Type type, bool msgBox);
    /// The link came up, went down, or is being taken up again.
    void VivadoConnected(bool connected, const QString &message, bool retrying);

private:
    bool WaitForReply(LiveCommand &sent, int timeout);
    bool AskToWaitOn(const HandOver &answered);
    bool WaitWhileLinking();
    int ClockBufferStatus(QString &status);

    const MainAppCfgDB *project;
    std::atomic<int> defaultTimeout;
    bool givenUp = false; // until the GUI thread is back in its event loop
    QThread linkThread;
    LiveConnection *connection; // lives and ends in that thread

    mutable std::mutex lastMutex;
    QString lastCommand;
    QString lastError;
};
