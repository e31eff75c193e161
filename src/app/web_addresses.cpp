#include "app/web_addresses.h"

#include "foundation/settings/app_persistent_settings.h"
#include "foundation/widgets/zem_msg_box.h"

#include <QDesktopServices>

QUrl WebAddress::Url() const { return AppPersistentSettings().value(setting).toUrl(); }

void WebAddress::TellMissing(const QString &title) const
{
    ZemMsgBox::information(nullptr, title,
                           QObject::tr("No address is set for %1.\n"
                                       "It is the setting \"%2\" in the file\n%3")
                               .arg(content, setting, AppPersistentSettings().fileName()));
}

void WebAddress::Open() const
{
    const QUrl address = Url();
    if (address.isEmpty())
        TellMissing(QObject::tr("No Address Set"));
    else if (!QDesktopServices::openUrl(address))
        ZemMsgBox::information(nullptr, QObject::tr("No Browser Found"),
                               QObject::tr("The page has the address\n%1").arg(address.toString()));
}
