#pragma once

#include "foundation/logging/log_message_type.h"

#include <optional>
#include <QObject>

class NetConnectionsDialog;
class NetlistExplorer;
class QWidget;
class VivadoIntf;

/// Opens the Connect Probes dialog for a form, when there is a design to pick from.
class ProbePicker : public QObject
{
    Q_OBJECT

public:
    using QObject::QObject;

    void SetVivadoIntf(VivadoIntf *value) { link = value; }
    void SetNetlistExplorer(NetlistExplorer *value) { explorer = value; }

    // Nothing unless the user has ended with Done. The button that asked is disabled meanwhile.
    std::optional<QStringList> PickProbes(const QStringList &names, int maxNrOfProbes, QWidget *button);
    std::optional<QString> PickClock(const QString &clock, QWidget *button);
    /// What the pick under way was meant for is gone.
    void Cancel();

signals:
    void Log(const QString &text, LogMessage::Type type, bool msgBox);

private:
    bool Run(NetConnectionsDialog &dialog, QWidget *button);

    VivadoIntf *link = nullptr;
    NetlistExplorer *explorer = nullptr;
    NetConnectionsDialog *running = nullptr;
};
