#include "foundation/work_for.h"

#include <utility>

static thread_local WorkFor::Cause current = WorkFor::Program;

WorkFor::WorkFor(Cause cause) : before(std::exchange(current, cause)) {}

WorkFor::~WorkFor() { current = before; }

WorkFor::Cause WorkFor::Now() { return current; }

std::function<void()> ForSameCause(std::function<void()> work)
{
    return [work = std::move(work), cause = WorkFor::Now()] {
        const WorkFor same(cause);
        work();
    };
}
