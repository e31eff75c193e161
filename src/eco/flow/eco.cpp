#include "eco/flow/eco.h"

#include "config/main_app_cfg_db.h"
#include "eco/flow/eco_flow.h"
#include "eco/flow/eco_flow_checks.h"
#include "eco/flow/eco_flow_eco_id.h"
#include "eco/flow/kept_nets.h"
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
    editsOfCores.clear();
    lastRefresh = {};
}

/// The project's debug cores, each as its last ECO has left it, even when an earlier state was restored.
/// First comes the one that the plan is from: it was inserted or restored last.
QList<CoreId> Eco::KnownCores() const
{
    const PlanAndCores &states = cfg->States();
    QList<CoreId> cores;
    for (const auto kind : {MainAppCfgArchive::Kind::Record, MainAppCfgArchive::Kind::Snapshot}) {
        for (int i = states.Archives().NrOfArchives() - 1; i >= 0; --i) {
            const MainAppCfgArchive &archive = *states.Archives().Archive(i);
            const CoreId id = archive.CoreInsertion()->Id();
            if (archive.GetKind() == kind && std::ranges::find(cores, id.uuid, &CoreId::uuid) == cores.end())
                cores += id;
        }
    }
    if (cores.isEmpty())
        cores += states.Plan().coreInsertion.Id();
    std::ranges::stable_partition(
        cores, [&](const CoreId &id) { return id.uuid == states.Plan().coreInsertion.Uuid(); });
    return cores;
}

const ProjectSections &Eco::Core() const { return cfg->States().StateOf(core); }

bool Eco::HasEdits() const
{
    return Edits{ecoRef, ecoItems}.Any() || std::ranges::any_of(editsOfCores, &Edits::Any);
}

bool Eco::RefIsCurrent() const { return knownCores == KnownCores() && ecoRef.Describes(Core()); }

void Eco::MakeRefFromCfg()
{
    knownCores = KnownCores();
    MakeRef(knownCores.first());
}

void Eco::MakeRef(const CoreId &ofCore)
{
    editsOfCores[core.uuid] = {ecoRef, ecoItems};
    core = ofCore;
    ecoRef.MakeFromCfg(Core());
    const Edits edits = editsOfCores.take(core.uuid);
    ecoItems = ecoRef.WithEdits(edits.before, edits.edited);
    lastRefresh = {};
}

/// Whatever is planned or debugged, the reference is for the core that the design has. False after "Abort".
bool Eco::FindCore(OpenDesign &design)
{
    QList<KnownCore> cores;
    for (const CoreId &id : std::as_const(knownCores))
        cores.emplaceBack(cfg->States().StateOf(id));
    std::optional<CoreId> found;
    const bool answered = vivadoIntf->DoJob([&] {
        QString error; // is told by who reads the probes
        if (design.Read(*vivadoIntf, error) == 0)
            found = KnownCore::Choose(cores, design.Cores());
    });
    if (ecoRef.getIsInitialised() && found && *found != core)
        MakeRef(*found);
    return answered;
}

/// The nets of the data groups, up to the first that can't be read. Also the core's ECO id, where asked.
/// False after "Abort".
bool Eco::ReadDesign(const OpenDesign &design, EcoItems expected, QList<QStringList> &nets, ZemRes &result,
                     std::optional<quint16> *ecoId)
{
    EcoCore inDesign(Core(), KeptNets(*cfg, core), design, *vivadoIntf);
    return vivadoIntf->DoJob([&] {
        for (const auto &[cu, dg] : expected.DataGroups()) {
            QStringList groupNets;
            result = NetlistGetProbedNets(inDesign, expected, cu, dg, groupNets);
            if (result.HasError())
                return;
            nets += groupNets;
        }
        if (!ecoId)
            return;
        EcoFlowEcoId registers(inDesign);
        registers.EcoCompatible(); // what it finds wrong is told elsewhere
        *ecoId = registers.InDesign();
    });
}

/// The net that the project means on each pin: what the record keeps, else the name. What is no net of the
/// design, since the engineer has chosen the name, or another synthesis has given others, is the one that the
/// pin has there. False after "Abort".
bool Eco::FindProjectNets(QList<QStringList> &nets)
{
    nets = KeptNets(*cfg, core);
    const bool areKept = !nets.isEmpty();
    if (!areKept)
        nets = NamesOnPins(Core());
    const QList<std::pair<int, int>> groups = ecoRef.DataGroups();
    const auto forEachOtherName = [&](auto use) {
        for (qsizetype group = 0; group < std::min(nets.size(), groups.size()); ++group) {
            const QStringList read =
                ecoRef.GetDataGroup(groups[group].first, groups[group].second)->GetNetNames();
            for (qsizetype pin = 0; pin < std::min(nets[group].size(), read.size()); ++pin) {
                if (!SameNet(nets[group][pin], read[pin]))
                    use(nets[group][pin], read[pin]);
            }
        }
    };

    // In the RTL flow a name may be that of some other net by chance. But in another state of the design, the
    // names that an ECO has given are nets.
    QStringList names;
    if (areKept || cfg->FlowType() == MainAppCfgDB::Netlist || idInDesign != core.ecoId)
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

/// Else the next core would be planned with nets that no synthesis has. False after "Abort".
bool Eco::NameNetsAsTheDesign(ZemRes &result)
{
    QStringList dragged;
    for (const auto &[cu, dg] : ecoItems.DataGroups()) {
        for (const EcoItemRuvir &probe : ecoItems.GetProbes(cu, dg))
            dragged += probe.state == EcoItemRuvir::Reconnected ? NetsFromRuvir(probe.name, probe.width)
                                                                : QStringList();
    }
    QHash<QString, QString> names;
    if (!dragged.isEmpty() &&
        !vivadoIntf->DoJob([&] { result = OwnNamesOfNets(*vivadoIntf, dragged, names); }))
        return false;
    for (const auto &[cu, dg] : ecoItems.DataGroups())
        ecoItems.GetDataGroup(cu, dg)->RenameNets(names);
    return true;
}

ZemRes Eco::UpdateRefFromNetlist()
{
    OpenDesign design(*Core().coreInsertion.LinkSettings());
    QList<QStringList> nets;
    ZemRes result;
    const bool answered = FindCore(design) && ecoRef.getIsInitialised() &&
                          ReadDesign(design, ecoRef, nets, result, &idInDesign);
    if (!ecoRef.getIsInitialised())
        return {};
    if (!answered) {
        lastRefresh = CatalogueError(MessageCode::NetsNotRead); // for who runs the ECO all the same
        return {};
    }

    const EcoItems before = ecoRef;
    const QList<std::pair<int, int>> groups = ecoRef.DataGroups();
    for (qsizetype i = 0; i < nets.size(); ++i)
        ecoRef.UpdateFromNetlist(groups[i].first, groups[i].second, nets[i]);
    ecoItems = ecoRef.WithEdits(before, ecoItems);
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
    EcoFlow flow(*cfg, Core(), ecoRef, ecoItems, {}, *vivadoIntf, placeNeeded);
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
    if (!NameNetsAsTheDesign(read) || !ecoRef.getIsInitialised())
        return {};
    if (read.HasError())
        return HandleErrors(read);
    if (!ReadDesign(OpenDesign(*Core().coreInsertion.LinkSettings()), ecoItems, inDesign, read) ||
        !ecoRef.getIsInitialised())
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
    const CfgDBEcoFlow &options = *cfg->Plan().coreInsertion.EcoFlow();
    return options.getGenerateBitstream() ? BitstreamFile(options.getBitstreamFileName()).Check() : ZemRes();
}

ZemRes Eco::RunEcoFlow(const EcoTasks &tasks, const QList<QStringList> &inProject, bool &recorded)
{
    QElapsedTimer clock;
    clock.start();
    const bool withBitstream = cfg->Plan().coreInsertion.EcoFlow()->getGenerateBitstream();
    EcoFlow flow(*cfg, Core(), ecoRef, ecoItems, inProject, *vivadoIntf, placeNeeded);
    connect(&flow, &EcoFlow::Log, this, &Eco::Log);
    connect(&flow, &EcoFlow::CfgUpdated, this, &Eco::CfgUpdated);
    const EcoItems wanted = ecoItems;

    ZemRes result;
    emit Busy(true);
    RunBesideGuiThread([&] { result = flow.Run(); }, WaitEvents::All);
    emit Busy(false);
    recorded = flow.Recorded();
    if (recorded) {
        HandleOperation({EcoOperation::ResetAll}); // the edits are made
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
