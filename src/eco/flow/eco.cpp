#include "eco/flow/eco.h"

#include "config/main_app_cfg_db.h"
#include "eco/flow/eco_flow.h"
#include "eco/flow/eco_flow_checks.h"
#include "eco/flow/eco_flow_eco_id.h"
#include "eco/flow/record_probes.h"
#include "eco/state/eco_error.h"
#include "eco/state/net_names.h"
#include "foundation/hand_over.h"
#include "foundation/results/message_code.h"
#include "vendortool/links/vivado_intf.h"

#include <QElapsedTimer>
#include <QTime>

void Eco::Reset()
{
    ecoRef.Clear();
    ecoItems = {};
    lastRefresh = {};
}

void Eco::MakeRefFromCfg()
{
    Reset();
    ecoRef.MakeFromCfg(*cfg);
    ecoItems = ecoRef;
}

/// The nets of the data groups, up to the first that can't be read. Also the core's ECO id, where asked.
/// False after "Abort".
bool Eco::ReadDesign(EcoItems expected, QList<QStringList> &nets, ZemRes &result,
                     std::optional<quint16> *ecoId)
{
    EcoCore core(*cfg, *vivadoIntf);
    return vivadoIntf->DoJob([&] {
        for (const auto &[cu, dg] : expected.DataGroups()) {
            QStringList groupNets;
            result = NetlistGetProbedNets(core, expected, cu, dg, groupNets);
            if (result.HasError())
                return;
            nets += groupNets;
        }
        if (!ecoId)
            return;
        EcoFlowEcoId registers(core);
        registers.EcoCompatible(); // what it finds wrong is told elsewhere
        *ecoId = registers.InDesign();
    });
}

/// The net that the project means on each pin. Its name tells that, unless the engineer has chosen it: then
/// it is the net that a design in the project's state had there. False after "Abort".
bool Eco::FindProjectNets(QList<QStringList> &nets)
{
    nets = NamesOnPins(*cfg);
    const std::pair state(cfg->CoreInsertion()->Uuid(), cfg->CoreInsertion()->EcoId());
    auto found = knownNets.upper_bound(state);
    if (found == knownNets.begin() || (--found)->first.first != state.first)
        return true;
    const auto [knownState, known] = *found;
    const auto forEachOtherName = [&](auto use) {
        for (qsizetype group = 0; group < std::min(nets.size(), known.size()); ++group) {
            for (qsizetype pin = 0; pin < std::min(nets[group].size(), known[group].size()); ++pin) {
                if (!SameNet(nets[group][pin], known[group][pin]))
                    use(nets[group][pin], known[group][pin]);
            }
        }
    };

    // In the RTL flow a name may be that of some other net by chance. But behind an older state, the names
    // that an ECO has given since are nets.
    QStringList names;
    if (cfg->FlowType() == MainAppCfgDB::Netlist || knownState != state)
        forEachOtherName([&](const QString &name, const QString &) { names += name; });
    QSet<QString> netsOfDesign;
    if (!names.isEmpty() && !vivadoIntf->DoJob([&] { netsOfDesign = NetsAmong(*vivadoIntf, names); }))
        return false;
    forEachOtherName([&](QString &name, const QString &net) {
        if (!IsGroundNet(name) && !netsOfDesign.contains(name))
            name = net;
    });
    return true;
}

ZemRes Eco::UpdateRefFromNetlist()
{
    const QList<std::pair<int, int>> groups = ecoRef.DataGroups();
    const QUuid core = cfg->CoreInsertion()->Uuid();
    QList<QStringList> nets;
    std::optional<quint16> id;
    ZemRes result;
    const bool answered = ReadDesign(ecoRef, nets, result, &id);
    if (!ecoRef.getIsInitialised())
        return {};
    if (!answered) {
        lastRefresh = CatalogueError(MessageCode::NetsNotRead); // for who runs the ECO all the same
        return {};
    }

    for (qsizetype i = 0; i < nets.size(); ++i) {
        const auto [cu, dg] = groups[i];
        ecoRef.UpdateFromNetlist(cu, dg, nets[i]);
        HandleOperation({EcoOperation::ResetDataGroup, cu, dg});
    }
    // What a failed run has left isn't the state that the id tells.
    if (!result.HasError() && id && (unfinishedTasks.isEmpty() || !knownNets.contains({core, *id})))
        knownNets[{core, *id}] = nets;
    lastRefresh = result;
    return HandleErrors(result);
}

ZemRes Eco::HandleOperation(const EcoOperation &operation)
{
    return HandleErrors(operation.Run(ecoItems, ecoRef));
}

ZemRes Eco::CheckIpEcoCompatibility()
{
    if (!ecoRef.getIsInitialised() || lastRefresh.HasError()) // without the core it has nothing new to say
        return {};
    EcoFlow flow(*cfg, ecoRef, ecoItems, {}, *vivadoIntf, placeNeeded);
    connect(&flow, &EcoFlow::Log, this, &Eco::Log);
    ZemRes result;
    const bool answered = vivadoIntf->DoJob([&] { result = flow.CheckEcoCompatible(); });
    return answered && ecoRef.getIsInitialised() ? HandleErrors(result) : ZemRes();
}

ZemRes Eco::CheckRefIsRead() { return HandleErrors(lastRefresh); }

ZemRes Eco::Run(const Confirm &confirm, bool &recorded)
{
    recorded = false;
    if (const ZemRes checked = RunChecks(); checked.HasError())
        return HandleErrors(checked);
    QList<QStringList> inDesign;
    ZemRes read;
    if (!ReadDesign(ecoItems, inDesign, read) || !ecoRef.getIsInitialised())
        return {};
    if (read.HasError())
        return HandleErrors(read);
    QList<QStringList> inProject;
    if (!FindProjectNets(inProject) || !ecoRef.getIsInitialised())
        return {};
    EcoTasks tasks = PendingTasks(ecoRef, inProject, inDesign, ecoItems);
    if (tasks.isEmpty() && ecoItems == unfinishedItems)
        tasks = unfinishedTasks;
    if (!confirm(tasks))
        return {};
    if (tasks.isEmpty()) {
        emit Log(tr("No pending tasks, ECO flow aborted."), LogMessage::Info, false);
        return {};
    }
    return HandleErrors(RunEcoFlow(tasks, inProject, recorded));
}

ZemRes Eco::RunChecks()
{
    emit Log(tr("Running pre-ECO checks..."), LogMessage::Info, false);
    if (!ecoItems.AllNetsConnected())
        return EcoError(MessageCode::NetsNotConnected, Shown::InBox,
                        tr("All disconnected nets must be reconnected before running the ECO flow."));
    const CfgDBEcoFlow &options = *cfg->CoreInsertion()->EcoFlow();
    return options.getGenerateBitstream() ? BitstreamFile(options.getBitstreamFileName()).Check() : ZemRes();
}

ZemRes Eco::RunEcoFlow(const EcoTasks &tasks, const QList<QStringList> &inProject, bool &recorded)
{
    QElapsedTimer clock;
    clock.start();
    const bool withBitstream = cfg->CoreInsertion()->EcoFlow()->getGenerateBitstream();
    EcoFlow flow(*cfg, ecoRef, ecoItems, inProject, *vivadoIntf, placeNeeded);
    connect(&flow, &EcoFlow::Log, this, &Eco::Log);
    connect(&flow, &EcoFlow::CfgUpdated, this, &Eco::CfgUpdated);
    const EcoItems wanted = ecoItems;

    ZemRes result;
    emit Busy(true);
    RunBesideGuiThread([&] { result = flow.Run(); }, WaitEvents::All);
    emit Busy(false);
    recorded = flow.Recorded();
    if (recorded) {
        unfinishedTasks.clear();
    } else if (flow.LeftDesignChanged()) {
        unfinishedItems = wanted;
        unfinishedTasks = tasks;
    }
    const QString time = QTime(0, 0).addMSecs(int(clock.elapsed())).toString("hh:mm:ss");
    emit Log(tr("\nECO flow execution time : %1").arg(time), LogMessage::Info, false);
    if (result.HasError())
        return result;

    QString message = tr("ECO flow finished successfully.\n\nThe following steps are:\n");
    if (!withBitstream)
        message += tr("\t1. Run the bitstream generation in Vivado\n");
    message += tr("\t%1. Reload the FPGA with the generated bitstream.").arg(withBitstream ? 1 : 2);
    emit Log(message, LogMessage::Info, true);
    return result;
}

ZemRes Eco::HandleErrors(ZemRes result)
{
    ReportErrors(result, [this](auto... line) { emit Log(line...); });
    return result;
}
