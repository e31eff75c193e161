#include "app/web_addresses.h"

#include "foundation/settings/app_persistent_settings.h"
#include "foundation/widgets/zem_msg_box.h"

#include <QDesktopServices>

QUrl WebAddress::Url() const { return AppPersistentSettings().value(setting, preset).toUrl(); }

void WebAddress::Open() const
{
    if (!QDesktopServices::openUrl(Url()))
        ZemMsgBox::information(nullptr, QObject::tr("No Browser Found"),
                               QObject::tr("The page has the address\n%1").arg(Url().toString()));
}
