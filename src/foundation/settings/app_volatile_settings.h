#pragma once

#include <mutex>
#include <QMap>
#include <QVariant>
#include <type_traits>

template <class T>
struct VolatileKey {
    const char *name;
};

/// All that is kept in AppVolatileSettings.
namespace VolatileKeys
{
// Of the open project file: its name without ".vpf", its folder and its path. The name and the path are empty
// when no project is open.
inline constexpr VolatileKey<QString> ProjectName{"Project/Name"};
inline constexpr VolatileKey<QString> ProjectFolder{"Project/Path"};
inline constexpr VolatileKey<QString> ProjectFilePath{"Project/FilePath"};

inline constexpr VolatileKey<bool> RuvirUsed{"Ruvir/Used"};           // a session is held on the probe
inline constexpr VolatileKey<bool> RuvirConnected{"Ruvir/Connected"}; // a probe is attached
inline constexpr VolatileKey<bool> VantelConnected{"Vantel/Connected"};
inline constexpr VolatileKey<bool> IpConnected{"IP/Connected"}; // the link to the debug core is up
inline constexpr VolatileKey<bool> IpValidId{"IP/ValidId"}; // the core is the one that the project describes
inline constexpr VolatileKey<QString> IpMismatch{"IP/Mismatch"}; // why it isn't, in words; empty without a core
} // namespace VolatileKeys

/// What is open and connected right now, readable from any thread without knowing the object that owns the
/// state. Lives as long as the process.
class AppVolatileSettings
{
public:
    static AppVolatileSettings *GetInstance();

    template <class T>
    void SetValue(VolatileKey<T> key, const std::type_identity_t<T> &value)
    {
        Set(key.name, value);
    }
    template <class T>
    T Value(VolatileKey<T> key, const std::type_identity_t<T> &valueWhenUnset = {}) const
    {
        return Get(key.name, valueWhenUnset).template value<T>();
    }
    /// Whether the key has ever been set.
    template <class T>
    bool Contains(VolatileKey<T> key) const
    {
        return Get(key.name, {}).isValid();
    }

private:
    AppVolatileSettings() = default;

    void Set(const QString &key, const QVariant &value);
    QVariant Get(const QString &key, const QVariant &valueWhenUnset) const;

    mutable std::mutex mutex;
    QMap<QString, QVariant> values;
};

/// The path of the open project file, empty when there is none. For any thread.
inline QString OpenProjectFile()
{
    return AppVolatileSettings::GetInstance()->Value(VolatileKeys::ProjectFilePath);
}
