#pragma once

#include <QObject>
#include <QStringList>

/// The datagrams by which a running vendor tool and this program find each other.
class InitClt : public QObject
{
    Q_OBJECT

public:
    using QObject::QObject;

    /// Listens from now on, and tells the vendor tools that this program is there.
    virtual void ConnectUdpSocket() = 0;
    /// Tells them that it goes.
    virtual void AppClosed() = 0;

public slots:
    /// Answers LinkToVivado.
    virtual void LinkToVivadoAckSlot(bool linked) = 0;

signals:
    void Log(const QString &text, quint32 type);
    void RaiseWindow();
    /// A vendor tool offers its Tcl server.
    void LinkToVivado(const QStringList &addresses, qint32 port);
};
