#pragma once

#include <QHash>
#include <QObject>
#include <QSet>
#include <QThreadPool>

class VantelClient;
class VtCfgLink;

/// Asks the network what the connection panel shows, beside the GUI thread: an appliance that hangs takes
/// seconds for each question.
class ApplianceWatch : public QObject
{
    Q_OBJECT

public:
    struct InitState {
        QString text;
        bool ok = true; // false when the appliance is silent or doesn't know the question
    };

    explicit ApplianceWatch(VantelClient &client);
    ~ApplianceWatch() override;

    /// Looks for all appliances, and then reads the sessions of those that are logged in. A scan that is
    /// asked for during another one follows it.
    void Scan();
    bool Scanning() const { return scanning; }
    /// Nothing follows the running scan.
    void Pause() { afterScan = Nothing; }

    /// Reads who uses the sessions of the appliances that are logged in, unless a scan is about to do so.
    void ReadUse();
    /// Unless the last question to that link is still open.
    void AskInitState(const VtCfgLink *link);
    /// The last answer.
    InitState InitStateOf(const VtCfgLink *link) const { return initStates.value(link); }

signals:
    void ScanDone();
    void InitStateRead(const VtCfgLink *link);
    void SessionsRead();

private:
    /// Unless the last question to an appliance is still open. Replaced records stay in memory, so what
    /// changes seldom isn't read every second.
    void ReadSessions(bool whole);
    /// Runs the question in the pool, and then what it returns in the GUI thread.
    void Ask(const std::function<std::function<void()>()> &question);

    VantelClient &client;
    bool scanning = false;
    enum { Nothing, AskForSessions, ScanAgain } afterScan = Nothing;
    QHash<const VtCfgLink *, InitState> initStates;
    QSet<const void *> asked; // the links and appliances whose answer is awaited
    QThreadPool pool;
};
