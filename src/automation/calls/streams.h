#pragma once

#include <functional>

// The two directions of a streamed call, without gRPC's headers. Both last as long as their call.

template <class Request>
struct RequestStream {
    /// False at the end, and when the client has gone.
    std::function<bool(Request &)> Read;
    std::function<bool()> IsCancelled;
};

template <class Reply>
struct ReplyStream {
    /// Waits while the client doesn't read. False when it has gone.
    std::function<bool(const Reply &)> Write;
    std::function<bool()> IsCancelled;
    /// From any thread. Ends a Write that waits.
    std::function<void()> Cancel;
};
