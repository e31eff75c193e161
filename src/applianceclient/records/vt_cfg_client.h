#pragma once

#include <QString>
#include <QUuid>

/// Who this program is to an appliance. The uuid is new in every run.
class VtCfgClient
{
public:
    static VtCfgClient *getInstance();

    QString getName() const { return name; }
    QUuid getUuid() const { return uuid; }

private:
    VtCfgClient();

    const QString name;
    const QUuid uuid;
};
