#pragma once

#include <functional>

/// The calls that the engine's commands make, whichever channel carries them. Commands run one at a time, so
/// a call that hangs keeps everybody who waits for a command, for up to a minute.
namespace CommandCalls
{

/// Runs a command's work, whose calls count here.
void During(const std::function<void()> &work);

/// For whoever waits although the user has gone: cuts off the calls that have had no answer for some seconds.
/// They fail as on a broken network. Streams go on.
void CutOffOverdue();

// For GrpcCall, in the thread of the call.
void Begin(const void *call, const std::function<void()> &cancel);
void End(const void *call);

} // namespace CommandCalls
