#pragma once

#include "signaldb/encoder/signal_list.h"
#include "signaldb/encoder/store_and_fold.h"

#include <condition_variable>
#include <memory>
#include <mutex>
#include <thread>

class FileEncoder;
class SignalDefinitions;

/// How many threads an encoder works with.
int IdealThreadCount();

/// A piece of what an encoder is given.
class EncoderInput
{
public:
    virtual ~EncoderInput() = default;

    /// Longer pieces than those whose changes can take so much memory have a single row, or a single change.
    static constexpr size_t mostChangeBytes = 4 << 20;

    /// Finds the value changes in it. Several pieces are searched at the same time, in any order.
    virtual void FindChanges(AllSignalsList &changes) = 0;

    /// Called for one piece after the other, in the order of the input, before the changes are stored. The
    /// encoder stands still meanwhile. False ends its work.
    virtual bool Settle(AllSignalsList &) { return true; }
};

/// Keeps all cores busy with turning input into blocks.
///
/// Each piece of input is searched for value changes by one thread. Each group of signals has its changes
/// stored by one thread at a time, piece after piece. Only so many pieces are on the way as fit into a fixed
/// amount of memory; Add() waits while there is no room.
class EncoderPipeline
{
public:
    EncoderPipeline(const SignalDefinitions &signalDefinitions, FileEncoder *fileEncoder);
    ~EncoderPipeline(); // without Finish() as after Cancel()

    /// False once the work has ended early.
    bool Add(std::unique_ptr<EncoderInput> input);

    /// Returns when everything is written. False as with Add().
    bool Finish();

    /// Drops what is on the way. May be called from any thread.
    void Cancel();

    /// Whether that ended the work.
    bool HasRunOutOfMemory() const { return hasRunOutOfMemory; }

private:
    struct Piece {
        std::unique_ptr<EncoderInput> input;
        AllSignalsList changes;
        bool isSearched = false;
        size_t groupsLeft = 0; // that have yet to store its changes
    };
    struct Group {
        quint64 stored = 0; // pieces
        bool isBusy = false;
        bool isFlushed = false;
    };

    void StartThreads(size_t count);
    void WorkWhileMemoryLasts();

    // Called with the mutex locked; those that get the lock open it for the time of the work.
    void Work();
    Group *FindGroupWithWork();
    void Store(Group &group, AllSignalsList::SortMemory &memory, std::unique_lock<std::mutex> &lock);
    void Search(Piece &piece, std::unique_lock<std::mutex> &lock);
    void Stop();
    Piece &PieceOf(quint64 number) { return pieces[number % pieces.size()]; }

    void Flush(size_t group);

    FileEncoder *fileEncoder;
    BlockMemory blockMemory;
    std::atomic<bool> hasRunOutOfMemory = false;
    /// Null for a signal that shares another one's blocks.
    std::vector<std::unique_ptr<StoreAndFold>> signalStores;

    std::mutex mutex; // guards what follows, but for a piece and a group that a thread works on
    std::condition_variable workChanged;
    std::condition_variable roomChanged;

    std::vector<Piece> pieces; // a ring: pieces are numbered as they come in
    // How many pieces were added, taken for the search, settled, and stored by all groups.
    quint64 added = 0;
    quint64 searched = 0;
    quint64 settled = 0;
    quint64 done = 0;

    std::vector<Group> groups; // as the lists of changes divide the signals
    size_t flushedGroups = 0;
    bool isFinishing = false;
    bool isStopped = false;

    std::vector<std::thread> threads;
};
