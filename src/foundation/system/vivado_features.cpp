#include "foundation/system/vivado_features.h"

#include "foundation/settings/app_persistent_settings.h"

#include <algorithm>
#include <QThread>

int VivadoFeatures::IdealThreadCount() const
{
    return int(std::clamp(MaxThreadCount(), 1u, unsigned(QThread::idealThreadCount())));
}

unsigned int VivadoFeatures::MaxThreadCount() const
{
    const unsigned int limit = AppPersistentSettings().value("Vivado/MaxThreadCount").toUInt();
    return limit > 0 ? limit : 32; // an empty field is stored as 0
}
