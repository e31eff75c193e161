#pragma once

#include <QObject>
#include <QStringList>

/// The live Tcl link to the design that the engineer has open in the vendor tool.
class VivadoIntf : public QObject
{
    Q_OBJECT

public:
    using QObject::QObject;

public slots:
    /// Links to the Tcl server of a running vendor tool. Returns 0 when linked.
    virtual int Connect(const QStringList &addresses, qint32 port) = 0;
    virtual void Close() = 0;
    /// How long later commands may take, in milliseconds; 0 is without limit.
    virtual void VivadoLinkTimeoutChanged(int timeout) = 0;

signals:
    void Log(const QString &text, quint32 type, bool msgBox);
    /// The link came up, went down, or is being taken up again.
    void VivadoConnected(bool connected, const QString &message, bool retrying);
    /// The answer to a link that the vendor tool asked for.
    void ConnectAck(bool linked);
};
