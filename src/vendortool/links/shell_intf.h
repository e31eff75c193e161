#pragma once

#include "foundation/logging/log_message_type.h"
#include "vendortool/links/link_codes.h"

#include <memory>
#include <mutex>
#include <QObject>

class QProcess;
class QTemporaryFile;

/// The vendor tool as a batch shell of our own, in which the debug core is built.
///
/// One thread uses it from OpenShell() to CloseShell(), and delivers its events while it waits. Only Kill()
/// is for other threads. Results are 0 or a LinkCode.
class ShellIntf : public QObject
{
    Q_OBJECT

public:
    static constexpr int defaultLimit = 900'000;
    static constexpr int noLimit = 0;

    explicit ShellIntf(QObject *parent = nullptr);
    ~ShellIntf() override;

    /// The program "vivado" in a folder or its "bin"; empty when there is none.
    static QString ExecutableIn(const QString &folder);
    void SetEdaToolPath(const QString &folder);
    /// Such as "2023.2". Needs no open shell. Logs its failure.
    int VivadoVersion(QString &version);

    /// The caller logs the code; the last words of a tool that didn't get far are logged here.
    int OpenShell();
    /// Doesn't wait when no reply is asked for. The limit is in milliseconds. A reply that begins with
    /// "ERROR:" is a reply like any other. What the command printed has been emitted when this returns.
    int SendCmd(const QString &command, QString *reply = nullptr, int timeout = defaultLimit,
                bool acceptEmpty = false);
    /// Keeps a copy of the commands in a temporary file, until the shell is closed.
    int LogCommands(bool on);
    void CloseShell();

    /// For any thread: ends the tool at once and for good. Every wait ends, and later calls fail.
    void Kill();

signals:
    void Log(const QString &text, LogMessage::Type type, bool msgBox);
    /// The tool's output as it comes: a line may be cut in two.
    void VivadoStdOut(const QString &text);

private:
    struct Session;

    int Start(QProcess &process, const QStringList &arguments);
    int WriteScript();
    void Accept();
    void TakeReply(quint64 number, const QString &reply);
    void TakeOutput();
    void LogLastWords();
    void EndSession();
    int Fail(int code);

    QString toolFolder;
    QString knownVersion;
    std::unique_ptr<Session> session;
    std::unique_ptr<QTemporaryFile> commandLog;

    std::mutex killMutex;
    QList<qint64> processGroups; // of the running processes
    bool killed = false;
};
