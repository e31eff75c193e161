#pragma once

// Fields that the compiler's copies and comparisons treat in their own way, so that a class with a few of
// them can still have both for nothing.

/// Belongs to this very object: a copy starts afresh, an assignment leaves it alone, a comparison skips it.
template <class T>
class NotCopied
{
public:
    NotCopied() = default;
    NotCopied(const NotCopied &) {}
    NotCopied &operator=(const NotCopied &) { return *this; }
    bool operator==(const NotCopied &) const { return true; }

    T *operator->() { return &value; }
    const T *operator->() const { return &value; }
    T &operator*() { return value; }
    const T &operator*() const { return value; }

private:
    T value{};
};

/// Travels with a copy, but doesn't make two objects differ.
template <class T>
class NotCompared
{
public:
    NotCompared(const T &value = {}) : value(value) {}
    bool operator==(const NotCompared &) const { return true; }

    operator const T &() const { return value; }
    const T *operator->() const { return &value; }
    T &operator*() { return value; }
    const T &operator*() const { return value; }

private:
    T value;
};
