#include "foundation/work_for.h"

#include <atomic>
#include <utility>

static thread_local WorkFor::Cause current = WorkFor::Unknown;
static std::atomic<bool> boxes = true;
static std::atomic<quint64> clicks = 0;

WorkFor::WorkFor(Cause cause) : before(std::exchange(current, cause)) {}

WorkFor::~WorkFor() { current = before; }

WorkFor::Cause WorkFor::Now() { return current; }

bool WorkFor::CanAsk() { return current == Click || (boxes && current != Nobody); }

void WorkFor::SetBoxes(bool on) { boxes = on; }

bool WorkFor::HasBoxes() { return boxes; }

quint64 WorkFor::Clicks() { return clicks; }

void WorkFor::CountClick() { ++clicks; }

std::function<void()> ForSameCause(std::function<void()> work)
{
    return [work = std::move(work), cause = WorkFor::Now()] {
        const WorkFor same(cause);
        work();
    };
}
