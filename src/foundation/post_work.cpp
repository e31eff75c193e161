#include "foundation/post_work.h"

#include "foundation/work_for.h"

#include <mutex>
#include <QThreadPool>

namespace
{
/// Held while work is posted. Recursive: work that finds no thread is destroyed at once, which may post more.
std::recursive_mutex posting;

/// Comes before the first look at the work.
void AwaitPosting() { const std::lock_guard lock(posting); }

class PoolWork : public QRunnable
{
public:
    explicit PoolWork(std::function<void()> work) : work(std::move(work)) {}

    void run() override
    {
        AwaitPosting();
        work();
    }

private:
    std::function<void()> work;
};
} // namespace

void PostWork(QObject *receiver, std::function<void()> work)
{
    const std::lock_guard lock(posting);
    QMetaObject::invokeMethod(
        receiver,
        [work = ForSameCause(std::move(work))] {
            AwaitPosting();
            work();
        },
        Qt::QueuedConnection);
}

void PostWorkToPool(std::function<void()> work)
{
    QThreadPool &pool = *QThreadPool::globalInstance();
    const auto uncounted = [&pool, work = std::move(work)] {
        pool.releaseThread();
        work();
        pool.reserveThread();
    };
    PostWorkToPool(uncounted, pool);
}

void PostWorkToPool(std::function<void()> work, QThreadPool &pool)
{
    const std::lock_guard lock(posting);
    pool.start(new PoolWork(ForSameCause(std::move(work))));
}
