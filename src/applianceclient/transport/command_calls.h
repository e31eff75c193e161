#pragma once

#include <functional>

/// The calls that keep others, whichever channel carries them. Commands run one at a time, so a call that
/// hangs keeps everybody who waits for a command, for up to a minute; other threads hold a lock meanwhile.
namespace CommandCalls
{

/// Runs a command's work. All its calls count here, and of other work those that may take a minute.
void During(const std::function<void()> &work);

/// For whoever doesn't want to wait any longer: cuts off the calls that have had no answer for a second. They
/// fail as on a broken network. Streams go on.
void CutOffOverdue();

// For GrpcCall, in the thread of the call.
void Begin(const void *call, bool mayTakeLong, const std::function<void()> &cancel);
void End(const void *call);

} // namespace CommandCalls
