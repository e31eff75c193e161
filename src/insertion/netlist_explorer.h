#pragma once

#include <QObject>

class VivadoIntf;

/// Looks into the design that is open in the vendor tool, for whoever picks nets from it.
class NetlistExplorer : public QObject
{
    Q_OBJECT

public:
    /// The link outlives the explorer.
    explicit NetlistExplorer(VivadoIntf *link, QObject *parent = nullptr) : QObject(parent), vivadoIntf(link)
    {
    }

private:
    VivadoIntf *vivadoIntf;
};
