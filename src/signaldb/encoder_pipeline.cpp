/*
 * Spreads the encoding of successive inputs over worker threads and still keeps their order. Add
 * puts an input into one of a fixed number of pieces; a worker searches it for changes, the pieces
 * are settled strictly in the order they were added, and then each group of signals stores them in
 * that order. One mutex guards the counters added, searched, settled and done, none of which
 * overtakes the one before it. Finish has the groups flushed and joins the threads, so it comes
 * after the last Add.
 */
#include "encoder_pipeline.h"

#include "file_encoder.h"
#include "signal_definition.h"
#include "store_and_fold.h"

#include <QThread>

namespace
{
constexpr size_t maxGroups = 64;

/// All signals together hold back no more than this before they write.
constexpr size_t blockMemory = 256 << 20;
constexpr size_t smallestBlock = 4 << 10;
constexpr size_t largestBlock = 1 << 20;
} // namespace

int IdealThreadCount()
{
    const int count = QThread::idealThreadCount();
    return count < 1 ? 4 : count;
}

EncoderPipeline::EncoderPipeline(const SignalDefinitions &signalDefinitions, FileEncoder *fileEncoder)
    : fileEncoder(fileEncoder)
{
    // At least 1 even without signals: it avoids a division by zero, and without a group the
    // workers would return at once, as flushedGroups would already equal the number of groups.
    const size_t signalCount = std::max(signalDefinitions.getAllSignals().size(), size_t(1));
    // 1000 signals get 268435 each; up to 256 signals get the full largestBlock.
    const size_t maxBlockLength = std::clamp(blockMemory / signalCount, smallestBlock, largestBlock);
    for (const auto &[id, definition] : signalDefinitions.getAllSignals()) {
        const bool isShared = definition.getSharedId() != 0;
        // A shared signal keeps an empty place, so that an index means the same signal here and in
        // the changes of a piece.
        signalStores.push_back(isShared ? nullptr
                                        : StoreAndFold::New(&definition, fileEncoder, maxBlockLength));
    }

    const int threadCount = IdealThreadCount();
    groups.resize(std::min(signalCount, maxGroups));
    pieces.resize(size_t(2 * threadCount));
    for (Piece &piece : pieces) {
        // Rounds up to whole 64-bit words: 64 bits take 1, 65 bits take 2.
        for (const auto &[id, definition] : signalDefinitions.getAllSignals())
            piece.changes.emplace_back(quint32((definition.getWidthInBits() + 63) / 64));
    }
    // The threads start last, since Work uses the groups and pieces at once.
    for (int i = 0; i < threadCount; ++i)
        threads.emplace_back(&EncoderPipeline::Work, this);
}

EncoderPipeline::~EncoderPipeline()
{
    Cancel();
    for (std::thread &thread : threads)
        thread.join();
}

bool EncoderPipeline::Add(std::unique_ptr<EncoderInput> input)
{
    std::unique_lock lock(mutex);
    // A piece is used again only when all groups have stored it, so a caller that is faster than
    // the workers waits here.
    roomChanged.wait(lock, [this] { return isStopped || added - done < pieces.size(); });
    if (isStopped)
        return false;
    PieceOf(added++).input = std::move(input);
    workChanged.notify_one();
    return true;
}

bool EncoderPipeline::Finish()
{
    {
        const std::lock_guard lock(mutex);
        isFinishing = true;
        workChanged.notify_all();
    }
    for (std::thread &thread : threads)
        thread.join();
    // The destructor joins whatever is in the list, and a thread can't be joined twice.
    threads.clear();
    return !isStopped;
}

void EncoderPipeline::Cancel()
{
    const std::lock_guard lock(mutex);
    Stop();
}

// The caller holds the mutex.
void EncoderPipeline::Stop()
{
    isStopped = true;
    workChanged.notify_all();
    roomChanged.notify_all();
}

void EncoderPipeline::Work()
{
    // Held all the time except in the long parts of Store and Search, which release it and take it
    // back. Storing goes before searching, since it is what frees pieces.
    std::unique_lock lock(mutex);
    while (!isStopped) {
        if (Group *group = FindGroupWithWork())
            Store(*group, lock);
        else if (searched < added)
            Search(PieceOf(searched++), lock);
        else if (flushedGroups == groups.size())
            return;
        else
            workChanged.wait(lock);
    }
}

/// The one that is furthest behind: a signal that changes all the time must never wait.
EncoderPipeline::Group *EncoderPipeline::FindGroupWithWork()
{
    Group *found = nullptr;
    for (Group &group : groups) {
        // The flush comes due only when all that was added is settled and this group has stored
        // it.
        const bool hasWork = group.stored < settled || (isFinishing && settled == added && !group.isFlushed);
        if (hasWork && !group.isBusy && (!found || group.stored < found->stored))
            found = &group;
    }
    return found;
}

void EncoderPipeline::Store(Group &group, std::unique_lock<std::mutex> &lock)
{
    // FindGroupWithWork picks a group that has caught up only for its flush.
    const bool isLast = group.stored == settled;
    Piece &piece = PieceOf(group.stored);
    // Keeps other threads off the stores of this group while the mutex is released.
    group.isBusy = true;
    lock.unlock();
    StoreOrFlush(size_t(&group - groups.data()), isLast ? nullptr : &piece.changes);
    lock.lock();
    group.isBusy = false;

    if (isLast) {
        group.isFlushed = true;
        // Wakes the idle workers, which can return now.
        if (++flushedGroups == groups.size())
            workChanged.notify_all();
    } else {
        ++group.stored;
        if (--piece.groupsLeft == 0) { // pieces end in their order, as each group takes them in it
            ++done;
            roomChanged.notify_one();
        }
    }
    if (fileEncoder->HasFailed())
        Stop();
}

/// Flushes when there are no changes any more.
void EncoderPipeline::StoreOrFlush(size_t group, AllSignalsList *changes)
{
    // The end of one group is the start of the next, so no signal is left out or stored twice.
    // With 100 signals in 64 groups, group 0 has signal 0 and group 1 has signals 1 and 2.
    const size_t end = signalStores.size() * (group + 1) / groups.size();
    for (size_t signal = signalStores.size() * group / groups.size(); signal < end; ++signal) {
        if (!signalStores[signal])
            continue;
        if (changes)
            signalStores[signal]->Store((*changes)[signal]);
        else
            signalStores[signal]->Flush();
    }
}

void EncoderPipeline::Search(Piece &piece, std::unique_lock<std::mutex> &lock)
{
    lock.unlock();
    piece.input->FindChanges(piece.changes);
    lock.lock();
    piece.isSearched = true;
    // Searches may end in any order. If piece 5 is ready before piece 4, it stays until the thread
    // that searched 4 settles both.
    while (settled < searched && PieceOf(settled).isSearched) {
        Piece &next = PieceOf(settled++);
        if (!next.input->Settle(next.changes))
            Stop();
        next.isSearched = false;
        next.groupsLeft = groups.size();
    }
    // One settled piece can give work to many groups, so all workers are woken.
    workChanged.notify_all();
}
