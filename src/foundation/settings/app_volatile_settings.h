#pragma once

#include <mutex>
#include <QMap>
#include <QVariant>

/// What is open and connected right now ("Project/Name", "Vantel/Connected", ...), readable from any thread
/// without knowing the object that owns the state. Lives as long as the process.
class AppVolatileSettings
{
public:
    static AppVolatileSettings *GetInstance();

    void SetValue(const QString &key, const QVariant &value);
    QVariant Value(const QString &key, const QVariant &valueWhenUnset = {}) const;
    /// Whether the key has ever been set.
    bool Contains(const QString &key) const;

private:
    AppVolatileSettings() = default;

    mutable std::mutex mutex;
    QMap<QString, QVariant> values;
};
