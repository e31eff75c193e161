// What the thread sanitizer needs to judge a test that starts the stand-in and has windows.
#include <cstdarg>

/// What Qt and its event loop allocate and free inside themselves, as for painting in the pool, they hand
/// over under locks that the sanitizer can't see. Every access of our own code is still judged.
extern "C" const char *__tsan_default_suppressions()
{
    return "called_from_lib:libQt6Core.so.6\n"
           "called_from_lib:libQt6Gui.so.6\n"
           "race:libglib-2.0.so.0\n"
           "called_from_lib:libglib-2.0.so.0\n";
}

extern "C" int __clone(int (*start)(void *), void *stack, int flags, void *argument, ...);

/// Past the sanitizer, which takes QProcess's call for a fork. That child shares the parent's memory, so the
/// sanitizer would stop judging the parent, and end it at its next thread.
extern "C" int clone(int (*start)(void *), void *stack, int flags, void *argument, ...) noexcept
{
    va_list rest;
    va_start(rest, argument);
    void *const parentId = va_arg(rest, void *);
    void *const storage = va_arg(rest, void *);
    void *const childId = va_arg(rest, void *);
    va_end(rest);
    return __clone(start, stack, flags, argument, parentId, storage, childId);
}
