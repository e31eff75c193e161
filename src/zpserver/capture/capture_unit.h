#pragma once

#include "zpserver/capture/sampler.h"

#include <atomic>
#include <chrono>
#include <condition_variable>
#include <optional>
#include <thread>

class ServerLog;

/// How all captures differ from sound and quick ones. May change while they run.
struct CaptureQuirks {
    std::atomic<int> pace = 0; // how long each state lasts at least, in milliseconds
    std::atomic<bool> overflow = false;
    std::atomic<bool> fallBack = false;
    std::atomic<bool> loseFiles = false;
};

/// One capture unit. A thread of its own captures and writes the files; it is used by one thread at a time.
class CaptureUnit
{
public:
    enum State {
        Idle = 0,
        Prefetching = 1,
        Waiting = 2,
        Capturing = 3,
        Transferring = 5,
        Encoding = 7,
        Done = 9
    };

    struct Status {
        State state = Idle;
        quint64 wholeCaptures = 0;
        quint64 sampleNr = 0;
        int progress = 0;
        bool captureAborted = false;
        bool transferAborted = false;
        bool encodingAborted = false;
        bool overflow = false;
        QString failure; // of the disk
    };

    CaptureUnit(const CaptureQuirks &quirks, ServerLog &log) : quirks(quirks), log(log) {}
    ~CaptureUnit() { Delete(); }

    /// A failure is told once.
    Status TakeStatus();
    bool IsRunning();

    /// Not while it runs. The documents are those of all units that have one.
    void Start(const CaptureDocuments &documents, bool forced, const QString &outputFolder);
    /// Keeps the whole captures.
    void Stop();
    /// False unless captures wait for a manual download.
    bool StartDownload();
    void CancelDownload();
    void CancelEncoding();
    /// Ends what runs and forgets the configuration. The files stay.
    void Delete();
    void QuirksChanged();

    std::optional<CaptureDocument> document; // for the next start
    quint32 memoryInMiB = 0;

private:
    using Clock = std::chrono::steady_clock;
    static constexpr double untilStopped = -1;

    void Join();
    void Enter(State state);
    /// Waits until the state has lasted this share of the pace. False when it is to be left unfinished.
    bool Stay(double share = 1);
    bool GoesOn() const;
    void CountCaptures();
    void Download();
    bool Succeeded(ZemRes result);
    bool ShowProgress(int percent);
    void Finish();

    const CaptureQuirks &quirks;
    ServerLog &log;

    // Of the last start; while it runs, the thread's.
    CaptureDocument started;
    QString outputFolder;
    std::unique_ptr<Sampler> sampler;
    std::thread worker;

    std::mutex mutex; // guards what follows
    std::condition_variable changed;
    Status status;
    Clock::time_point entered;
    bool deleting = false;
};
