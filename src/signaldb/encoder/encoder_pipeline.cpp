#include "signaldb/encoder/encoder_pipeline.h"

#include "signaldb/encoder/file_encoder.h"
#include "signaldb/encoder/store_and_fold.h"
#include "signaldb/format/signal_definition.h"

#include <QThread>

int IdealThreadCount()
{
    const int count = QThread::idealThreadCount();
    return count < 1 ? 4 : count;
}

EncoderPipeline::EncoderPipeline(const SignalDefinitions &signalDefinitions, FileEncoder *fileEncoder)
    : fileEncoder(fileEncoder), blockMemory(std::max(signalDefinitions.getAllSignals().size(), size_t(1)))
{
    size_t shortestPiece = 0; // in which each signal changes once
    for (const auto &[id, definition] : signalDefinitions.getAllSignals()) {
        const bool isShared = definition.getSharedId() != 0;
        signalStores.push_back(isShared ? nullptr
                                        : StoreAndFold::New(&definition, fileEncoder, &blockMemory));
        shortestPiece += AllSignalsList::ChangeLength(quint32(definition.getWidthInBits()));
    }

    constexpr size_t memoryForChanges = 128 << 20;
    const size_t threadCount = size_t(IdealThreadCount());
    const size_t mostPieces = memoryForChanges / std::max(shortestPiece, EncoderInput::mostChangeBytes);
    pieces.reserve(std::clamp(mostPieces, size_t(2), 2 * threadCount));
    while (pieces.size() < pieces.capacity())
        pieces.push_back({nullptr, AllSignalsList(std::max(signalStores.size(), size_t(1)))});
    groups.resize(pieces.front().changes.GroupCount());
    StartThreads(threadCount);
}

/// Where memory is short, fewer do as well.
void EncoderPipeline::StartThreads(size_t count)
{
    threads.reserve(count);
    try {
        while (threads.size() < count)
            threads.emplace_back(&EncoderPipeline::WorkWhileMemoryLasts, this);
    } catch (const std::exception &) {
        if (threads.empty())
            throw std::bad_alloc();
    }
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
        std::unique_lock lock(mutex);
        roomChanged.wait(lock, [this] { return isStopped || done == added; });
    }
    fileEncoder->WriteGathered(); // for the signals, which read it again
    {
        const std::lock_guard lock(mutex);
        isFinishing = true;
        workChanged.notify_all();
    }
    for (std::thread &thread : threads)
        thread.join();
    threads.clear();
    return !isStopped;
}

void EncoderPipeline::Cancel()
{
    const std::lock_guard lock(mutex);
    Stop();
}

void EncoderPipeline::Stop()
{
    isStopped = true;
    workChanged.notify_all();
    roomChanged.notify_all();
}

void EncoderPipeline::WorkWhileMemoryLasts()
{
    try {
        Work();
    } catch (const std::bad_alloc &) {
        hasRunOutOfMemory = true;
        Cancel();
    }
}

void EncoderPipeline::Work()
{
    AllSignalsList::SortMemory memory;
    std::unique_lock lock(mutex);
    while (!isStopped) {
        // While its signals are in the cache, a group had better store several pieces.
        Group *group = FindGroupWithWork();
        const bool hasInput = searched < added;
        if (group && (!hasInput || settled - group->stored >= pieces.size() / 4))
            Store(*group, memory, lock);
        else if (hasInput)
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
        const bool hasWork = group.stored < settled || (isFinishing && !group.isFlushed);
        if (hasWork && !group.isBusy && (!found || group.stored < found->stored))
            found = &group;
    }
    return found;
}

void EncoderPipeline::Store(Group &group, AllSignalsList::SortMemory &memory,
                            std::unique_lock<std::mutex> &lock)
{
    const auto number = size_t(&group - groups.data());
    const quint64 end = settled;
    const bool isLast = group.stored == end;
    group.isBusy = true;
    lock.unlock();
    std::vector<AllSignalsList *> changes;
    for (quint64 piece = group.stored; piece < end; ++piece)
        changes.push_back(&PieceOf(piece).changes);
    if (!changes.empty())
        AllSignalsList::ForEachSignal(changes, number, memory, [this](size_t signal, const SignalList &list) {
            signalStores[signal]->Store(list);
        });
    if (isLast)
        Flush(number);
    lock.lock();
    group.isBusy = false;

    for (; group.stored < end; ++group.stored) {
        // Pieces end in their order, as each group takes them in it.
        if (--PieceOf(group.stored).groupsLeft == 0) {
            ++done;
            roomChanged.notify_one();
        }
    }
    if (isLast) {
        group.isFlushed = true;
        if (++flushedGroups == groups.size())
            workChanged.notify_all();
    }
    if (fileEncoder->HasFailed())
        Stop();
}

void EncoderPipeline::Flush(size_t group)
{
    const AllSignalsList &changes = pieces.front().changes;
    const size_t end = std::min(changes.GroupStart(group + 1), signalStores.size());
    for (size_t signal = changes.GroupStart(group); signal < end; ++signal) {
        if (signalStores[signal])
            signalStores[signal]->Flush();
    }
}

void EncoderPipeline::Search(Piece &piece, std::unique_lock<std::mutex> &lock)
{
    lock.unlock();
    piece.changes.Clear();
    piece.input->FindChanges(piece.changes);
    lock.lock();
    piece.isSearched = true;
    // Behind the piece that ended the work none is settled: the input knows why from that one.
    while (!isStopped && settled < searched && PieceOf(settled).isSearched) {
        Piece &next = PieceOf(settled++);
        if (!next.input->Settle(next.changes))
            Stop();
        next.input.reset();
        next.isSearched = false;
        next.groupsLeft = groups.size();
    }
    workChanged.notify_all();
}
