/*
 * Replaces the objects around the main window with test doubles that append a short text to a
 * QStringList when the window calls them. Doubles given the same list write into it in turn, so
 * one comparison checks the order of calls across all of them. They hold the list by reference,
 * and several destructors write to it too, so it must outlive them. Some arguments are left out of
 * the texts, and calls that differ only in those look alike. Simple getters write nothing.
 */
#pragma once

#include "app/neighbours.h"
#include "applianceclient/vantel_client.h"
#include "foundation/commands/zem_cmd_handler.h"
#include "foundation/tests/standins/vantel_stand_in.h"

#include <functional>
#include <QStringList>

// Neighbours of the main window that note what it asks of them, in the order of the calls.

class VantelNotes : public VantelStandIn
{
public:
    explicit VantelNotes(QStringList &calls) : calls(calls) {}
    ~VantelNotes() override
    {
        // Written before the signal, so notes from directly connected receivers follow it. While
        // this body runs, the client, the handlers and the overrides of this class still exist, so
        // a receiver may call back; members and connections go only afterwards.
        calls += "appliance is gone";
        emit UsbRuvirUsed(false, true); // its last news may come while it ends
    }

    // Points to a member: valid only while this object lives, and not to be deleted by the caller.
    VantelClient *getVantelClient() const override { return &client; }
    bool getLocalServer() const override { return local; }
    void AddHandler(ZemCmdHandler *handler) override { handlers.AddHandler(handler); }
    ZemRes Disconnect() override { return Note("disconnect"); }
    ZemRes CloseProjectFile() override { return Note("close project"); }
    ZemRes ReleaseRuvir() override { return Note("release probe"); }
    ZemRes UsbRuvirEvent(bool attached, bool detached) override
    {
        // A bool enters the text as a digit: attached true and detached false give "probe event
        // 10".
        return Note(QString("probe event %1%2").arg(attached).arg(detached));
    }
    void ProjectFileLoaded(const QString &path, bool atOnce) override
    {
        Note((atOnce ? "send now " : "send ") + path);
    }

    bool local = true;
    ZemCmdHandler handlers;
    // Mutable because the const getter hands out a non-const pointer to it.
    mutable VantelClient client;

private:
    // Each call noted through here gets the same value-initialised ZemRes, whatever its arguments
    // were.
    ZemRes Note(const QString &call)
    {
        calls += call;
        return {};
    }

    QStringList &calls;
};

class ConnectionNotes : public VantelConnection
{
public:
    ConnectionNotes(QStringList &calls, VantelIntf *vantel) : VantelConnection(nullptr, vantel), calls(calls)
    {
    }

    // The hook runs after the note and before result is read, so it can act as if the connection
    // were in progress and still choose the outcome: a hook that sets result to 1 makes this very
    // call return 1.
    int Run(bool showDialog) override
    {
        calls += showDialog ? "connect with dialog" : "connect";
        whileRunning();
        return result;
    }
    void UpdateSessionAndStateFromVantel() override { calls += "update from appliance"; }

    int result = 0;
    // Starts as a lambda that does nothing, because calling an empty std::function would throw.
    std::function<void()> whileRunning = [] {};

private:
    QStringList &calls;
};

class VivadoNotes : public VivadoIntf
{
public:
    explicit VivadoNotes(QStringList &calls) : calls(calls) {}
    ~VivadoNotes() override { calls += "vendor tool is gone"; }

    // Addresses "a" and "b" with port 7 give "link to a,b:7". The three signals go out before the
    // return, so directly connected receivers have already run, and may have added notes, when the
    // caller gets its 0.
    int Connect(const QStringList &addresses, qint32 port) override
    {
        calls += QString("link to %1:%2").arg(addresses.join(',')).arg(port);
        emit Log("Linked to the vendor tool.", 0, false);
        emit VivadoConnected(true, "Linked.", false);
        emit ConnectAck(true);
        return 0;
    }
    void Close() override { calls += "close link"; }

private:
    QStringList &calls;
};

class InitNotes : public InitClt
{
public:
    explicit InitNotes(QStringList &calls) : calls(calls) {}

    void ConnectUdpSocket() override { calls += "announce"; }
    void AppClosed() override { calls += "say goodbye"; }
    void LinkToVivadoAckSlot(bool linked) override { calls += linked ? "acknowledge" : "refuse"; }

private:
    QStringList &calls;
};

class PythonNotes : public PythonIntf
{
public:
    explicit PythonNotes(QStringList &calls) : calls(calls) {}
    ~PythonNotes() override { calls += "automation is gone"; }

    // Both overloads begin with "serve "; a console shows as its UUID in braces, a port as a plain
    // number.
    void Start(const QUuid &consoleUuid) override { calls += "serve " + consoleUuid.toString(); }
    void Start(quint32 port) override { calls += "serve " + QString::number(port); }
    void Close() override { calls += "wake clients"; }
    void SendLinkState(quint32 slotNr, quint32 connectorNr, bool linkUp) override
    {
        // Slot 2, connector 1 and a link that is up give "link 2.1 up".
        calls += QString("link %1.%2 %3").arg(slotNr).arg(connectorNr).arg(linkUp ? "up" : "down");
    }

private:
    QStringList &calls;
};

class DesignDebuggingNotes : public DesignDebugging
{
public:
    explicit DesignDebuggingNotes(QStringList &calls) : calls(calls) {}

    ScriptCmdHandler *GetScriptCmdHandler() override { return &handler; }
    void SetCfg(MainAppCfgDB *) override { calls += "debugging: reset"; }
    void UpdateCfg(bool) override { calls += "debugging: update"; }
    void ProjectFileSent() override { calls += "debugging: project sent"; }
    void CloseAllRemoteSdfDataBases(bool closingProject) override
    {
        calls += closingProject ? "debugging: close captures with project" : "debugging: close captures";
    }
    void CleanUp() override { calls += "debugging: clean up"; }
    void SessionConnected(bool connected) override
    {
        calls += connected ? "debugging: session" : "debugging: no session";
    }
    void Progress(const RunningCapture &capture, const CaptureProgress &) override
    {
        // Only the unit index is kept; how far the capture has come does not show in the list.
        calls += QString("debugging: progress of %1").arg(capture.captureUnitIndex);
    }
    void UpdateFromVantelConfig(const CaptureTarget &, const CaptureConfigVantel &) override
    {
        calls += "debugging: configuration from appliance";
    }

private:
    QStringList &calls;
    ScriptCmdHandler handler;
};

class CaptureNotes : public CaptureControl
{
public:
    explicit CaptureNotes(QStringList &calls) : CaptureControl(nullptr, nullptr), calls(calls) {}
    ~CaptureNotes() override { calls += "captures are gone"; }

    // Request and reply stay untouched, so the caller finds the reply just as it passed it in.
    void GetCaptureRanges(const CaptureTarget &target, CaptureRangesRequest *, CaptureRangesReply *) override
    {
        Note("ranges", target);
    }
    void ConfigureCapture(const CaptureTarget &target) override { Note("configure", target); }
    void StartCapture(const CaptureTarget &target, bool forced) override
    {
        Note(forced ? "start at once" : "start", target);
    }
    void StopCapture(const CaptureTarget &target) override { Note("stop", target); }
    void DownloadData(const CaptureTarget &target) override { Note("download", target); }
    void CancelDownloadData(const CaptureTarget &target) override { Note("cancel download", target); }
    void CancelDataEncoding(const CaptureTarget &target) override { Note("cancel encoding", target); }
    // The flag is dropped, so a test cannot tell from the list which value was passed.
    void DeleteCapture(const CaptureTarget &target, bool) override { Note("delete", target); }
    void StartStateTracking(const CaptureTarget &target, const CaptureConfigVantel &) override
    {
        Note("follow", target);
    }

private:
    // Names a target by its index at position 0 alone: stopping a target with index 3 there gives
    // "stop 3", and further units in the same target leave no trace.
    void Note(const char *call, const CaptureTarget &target)
    {
        calls += QString("%1 %2").arg(call).arg(target.CaptureUnitIndexAt(0));
    }

    QStringList &calls;
};
