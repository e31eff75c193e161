#include "eco/flow/eco.h"

#include "config/main_app_cfg_db.h"
#include "eco/flow/eco_flow.h"
#include "eco/flow/eco_flow_checks.h"
#include "eco/flow/record_probes.h"
#include "eco/state/eco_error.h"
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

/// The nets of the data groups, up to the first that can't be read. False after "Abort".
bool Eco::ReadDesign(EcoItems expected, QList<QStringList> &nets, ZemRes &result)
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
    });
}

ZemRes Eco::UpdateRefFromNetlist()
{
    const QList<std::pair<int, int>> groups = ecoRef.DataGroups();
    QList<QStringList> nets;
    ZemRes result;
    const bool answered = ReadDesign(ecoRef, nets, result);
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
    EcoFlow flow(*cfg, ecoRef, ecoItems, *vivadoIntf, placeNeeded);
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
    EcoTasks tasks = PendingTasks(*cfg, ecoRef, inDesign, ecoItems);
    if (tasks.isEmpty() && ecoItems == unfinishedItems)
        tasks = unfinishedTasks;
    if (!confirm(tasks))
        return {};
    if (tasks.isEmpty()) {
        emit Log(tr("No pending tasks, ECO flow aborted."), LogMessage::Info, false);
        return {};
    }
    return HandleErrors(RunEcoFlow(tasks, recorded));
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

ZemRes Eco::RunEcoFlow(const EcoTasks &tasks, bool &recorded)
{
    QElapsedTimer clock;
    clock.start();
    const bool withBitstream = cfg->CoreInsertion()->EcoFlow()->getGenerateBitstream();
    EcoFlow flow(*cfg, ecoRef, ecoItems, *vivadoIntf, placeNeeded);
    connect(&flow, &EcoFlow::Log, this, &Eco::Log);
    connect(&flow, &EcoFlow::CfgUpdated, this, &Eco::CfgUpdated);
    unfinishedItems = ecoItems;

    ZemRes result;
    emit Busy(true);
    RunBesideGuiThread([&] { result = flow.Run(); }, WaitEvents::All);
    emit Busy(false);
    recorded = flow.Recorded();
    unfinishedTasks = flow.LeftDesignChanged() ? tasks : EcoTasks();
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
