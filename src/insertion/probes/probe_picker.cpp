#include "insertion/probes/probe_picker.h"

#include "insertion/probes/net_connections_dialog.h"
#include "vendortool/links/vivado_intf.h"

std::optional<QStringList> ProbePicker::PickProbes(const QStringList &names, int maxNrOfProbes,
                                                   QWidget *button)
{
    NetConnectionsDialog dialog(maxNrOfProbes, button->window());
    dialog.SetMode(NetConnectionsDialog::DataMode);
    dialog.SetConnections(names);
    return Run(dialog, button) ? std::optional(dialog.GetConnections()) : std::nullopt;
}

std::optional<QString> ProbePicker::PickClock(const QString &clock, QWidget *button)
{
    NetConnectionsDialog dialog(1, button->window());
    dialog.SetClock(clock);
    return Run(dialog, button) ? std::optional(dialog.GetClock()) : std::nullopt;
}

bool ProbePicker::Run(NetConnectionsDialog &dialog, QWidget *button)
{
    if (!link || !explorer || running)
        return false;
    connect(&dialog, &NetConnectionsDialog::Log, this, &ProbePicker::Log);
    dialog.SetVivadoIntf(link);
    dialog.SetNetlistExplorer(explorer);

    running = &dialog; // from now on: events are delivered while the link answers, too
    button->setEnabled(false);
    if (link->LinkIsUp(true) && link->IsSynthesisOpen(true) &&
        dialog.GetReturnCode() == NetConnectionsDialog::Open)
        dialog.exec();
    button->setEnabled(true);
    running = nullptr;
    return dialog.GetReturnCode() == NetConnectionsDialog::Done;
}

void ProbePicker::Cancel()
{
    if (running)
        running->reject();
}
