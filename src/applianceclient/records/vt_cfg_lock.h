#pragma once

#include <mutex>

/// Holds the one lock of all configuration records.
///
/// Every accessor takes it by itself. Hold it to walk a list by index, or to change several fields in one
/// step; never during a call to an appliance or a wait.
class VtCfgLock
{
private:
    static inline std::recursive_mutex mutex;
    std::lock_guard<std::recursive_mutex> guard{mutex};
};

/// A field of a record, which any thread may read and write.
template <typename T>
class Guarded
{
public:
    Guarded() = default;
    Guarded(const T &value) : value(value) {}
    Guarded(const Guarded &other) : value(other.Get()) {}
    Guarded &operator=(const Guarded &other) { return *this = other.Get(); }
    Guarded &operator=(const T &newValue)
    {
        const VtCfgLock lock;
        value = newValue;
        return *this;
    }

    T Get() const
    {
        const VtCfgLock lock;
        return value;
    }
    operator T() const { return Get(); }

private:
    T value{};
};
