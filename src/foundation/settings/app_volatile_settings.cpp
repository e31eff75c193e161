#include "foundation/settings/app_volatile_settings.h"

AppVolatileSettings *AppVolatileSettings::GetInstance()
{
    static AppVolatileSettings settings;
    return &settings;
}

void AppVolatileSettings::Set(const QString &key, const QVariant &value)
{
    const std::lock_guard lock(mutex);
    values.insert(key, value);
}

QVariant AppVolatileSettings::Get(const QString &key, const QVariant &valueWhenUnset) const
{
    const std::lock_guard lock(mutex);
    return values.value(key, valueWhenUnset);
}
