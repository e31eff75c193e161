#pragma once

#include "foundation/app_version.h"

#include <QSettings>

/// The settings of the logged-in account that outlive the program. Make one where a value is read or written
/// and drop it right after: all of them see the same store.
class AppPersistentSettings : public QSettings
{
public:
    explicit AppPersistentSettings(const QString &organisation = appOrganisation,
                                   const QString &application = appName)
        : QSettings(organisation, application)
    {
    }
};
