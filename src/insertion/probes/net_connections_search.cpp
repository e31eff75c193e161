#include "foundation/logging/zem_log.h"
#include "insertion/netlist/netlist_explorer.h"
#include "insertion/probes/design_hierarchy_tree.h"
#include "insertion/probes/found_signals_model.h"
#include "insertion/probes/net_connections_dialog.h"
#include "vendortool/links/vivado_intf.h"

#include <QLineEdit>

// How the dialog finds the nets of the current cell.

namespace
{
/// One update of the list. It runs beside the GUI thread, which leaves the cell's nets alone meanwhile.
struct NetSearch {
    NetlistExplorer &explorer;
    Cell &cell;
    bool clocks;
    NetFilter filter;
    QString text;

    QStringList names = {};        // relative to the cell
    bool filterLeavesNone = false; // before the text is looked at
    QString error = {};

    void Run()
    {
        // What was found below the cell isn't kept: every such search asks anew.
        cell.SetNetContext(
            {filter.signalType == NetFilter::MarkDebugSignals, filter.flipFlopsOnly, filter.subModules},
            filter.subModules);
        if (!cell.ValidNets() && !FindNets())
            return;
        for (const auto &net : *cell.Nets())
            names += net->Name();
        filterLeavesNone =
            names.isEmpty() && (filter.signalType == NetFilter::MarkDebugSignals || filter.flipFlopsOnly);
        filter.Narrow(names, text);
    }

    bool FindNets()
    {
        NetlistExplorer::SearchCfg where;
        if (filter.subModules)
            where = {true, true, NetlistExplorer::SearchCfg::Wildcards, {}, "*"};
        const NetlistExplorer::FilterCfg which{filter.signalType == NetFilter::MarkDebugSignals,
                                               filter.flipFlopsOnly};
        NetList nets;
        if ((clocks ? explorer.GetClocks(cell.Path(), which, where, nets, &error)
                    : explorer.GetNets(cell.Path(), which, where, nets, &error)) != 0)
            return false;

        const QString prefix = cell.PathPrefix();
        cell.SetNetsValid();
        for (const auto &net : nets) {
            if (!net->Name().startsWith(prefix) || net->Name() == prefix)
                continue;
            auto inCell = std::make_unique<Net>(&cell);
            inCell->SetName(net->Name().sliced(prefix.size()));
            cell.AddNet(std::move(inCell));
        }
        return true;
    }
};
} // namespace

void NetConnectionsDialog::FilterMenuEvent(const NetFilter &chosen)
{
    AskDesign([&] {
        filter = chosen;
        filter.Save();
        Update(false);
    });
    filterMenu->Show(filter);
}

/// The dialog stays enabled, so that typing goes on.
void NetConnectionsDialog::FilterTextChanged()
{
    if (link->LinkIsUp(true))
        Update(false);
}

/// Never two at once: one that is asked for meanwhile follows.
void NetConnectionsDialog::Update(bool searchNow)
{
    updateAgain = updating;
    if (updating)
        return;
    updating = true;
    UpdateGui();
    UpdateOnce(searchNow);
    while (std::exchange(updateAgain, false))
        UpdateOnce(false);
    updating = false;
    SetStatus({});
    UpdateGui();
}

void NetConnectionsDialog::UpdateOnce(bool searchNow)
{
    Cell *const cell = hierarchy->CurrentCell();
    if (!cell || returnCode != Open)
        return;
    if (filter.subModules && !searchNow) // that search is dear: the user says when
        return found->ShowHint({"", tr("Press 'Enter' key in the 'Signal filter' field"),
                                tr("or click on the 'Search' button to update.")});
    SetStatus(tr("Updating list..."));
    NetSearch netSearch{*explorer, *cell, mode == ClockMode, filter, filterText->text()};
    if (!link->DoJob([&] { netSearch.Run(); }))
        netSearch.error.clear();
    if (netSearch.filterLeavesNone)
        found->ShowHint({"", tr("No signal here passes the chosen filter."),
                         tr("The button left of the 'Signal filter' field changes it.")});
    else
        found->ShowNets(cell->PathPrefix(), netSearch.names);
    if (!netSearch.error.isEmpty() && returnCode == Open)
        emit Log(netSearch.error, ZemLog::Error, true);
}
