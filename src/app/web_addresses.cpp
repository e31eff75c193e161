#include "app/web_addresses.h"

#include "foundation/settings/app_persistent_settings.h"

#include <QDesktopServices>

QUrl WebAddress::Url() const { return AppPersistentSettings().value(setting, preset).toUrl(); }

void WebAddress::Open() const { QDesktopServices::openUrl(Url()); }
