#include "signaldb/sdf_file.h"

#include "capturetypes/vantel_intf.h"

ZemRes SdfFileRemote::CheckCapture() const
{
    const std::optional<RemoteCapture> present =
        capture ? RemoteCapture::Find(RemotePath::FromName(getFileName()), *vantelIntf) : std::nullopt;
    ZemRes result;
    if (present && present != capture)
        result.AddErr(QObject::tr(replaced).arg(getFileName()), ZemResErr::Error, true);
    return result;
}
