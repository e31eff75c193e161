#include "insertion/progress/insertion_progress.h"

#include "config/main_app_cfg_db.h"
#include "insertion/progress/insertion_progress_impl.h"
#include "vendortool/steps/ip_insert_base.h"

namespace
{
enum Flows { Netlist = 1, Rtl = 2, BothFlows = Netlist | Rtl };
enum Families {
    Seven = 1,
    UltraScale = 2,
    Versal = 4,
    NotVersal = Seven | UltraScale,
    NotSeven = UltraScale | Versal,
    All = 7
};

constexpr struct {
    FlowStep::Number step;
    const char *title;
    Flows flows;
    Families families;
} rows[] = {
    {FlowStep::CheckConfiguration, "Checking configuration", BothFlows, All},
    {FlowStep::ReadToolVersion, "Reading EDA tool version", BothFlows, All},
    {FlowStep::StartShell, "Starting Vivado shell", BothFlows, All},
    {FlowStep::CreateIoProject, "Creating IO project", BothFlows, NotSeven},
    {FlowStep::ReadTransceiverSites, "Generating transceiver sites", BothFlows, NotSeven},
    {FlowStep::CreateCoreProject, "Creating debug core project", BothFlows, All},
    {FlowStep::ConfigureCore, "Configuring debug core", BothFlows, All},
    {FlowStep::GenerateMemories, "Generating memories", BothFlows, All},
    {FlowStep::GenerateTransceivers, "Generating transceivers", BothFlows, All},
    {FlowStep::Synthesize, "Synthesizing debug core", BothFlows, All},
    {FlowStep::ExportForVersal, "Exporting files", Netlist, Versal},
    {FlowStep::InsertCore, "Inserting debug core", Netlist, All},
    {FlowStep::ConnectProbes, "Connecting probes", Netlist, NotVersal},
    {FlowStep::GenerateConstraints, "Generating constraints", BothFlows, NotVersal},
    {FlowStep::Implement, "Implement design", Netlist, All},
    {FlowStep::Export, "Exporting files", Rtl, All},
};
static_assert(std::size(rows) == FlowStep::End - FlowStep::CheckConfiguration, "A step lacks its row.");
} // namespace

InsertionProgress::InsertionProgress(QWidget *parent) : WrapperProgress(parent)
{
    for (const auto &row : rows) {
        if (row.step == FlowStep::Implement)
            AddRow(row.step, options = new InsertionProgressImpl(tr(row.title), this));
        else
            AddRow(row.step, new InsertionProgressItem(tr(row.title), this));
    }
    for (const quint32 step : Steps())
        ShowStep(step, false);
    connect(options, &InsertionProgressImpl::Log, this, &InsertionProgress::Log);
}

void InsertionProgress::SetVivadoIntf(VivadoIntf *link) { options->SetVivadoIntf(link); }

void InsertionProgress::SetCfg(MainAppCfgDB *project)
{
    cfg = project;
    options->SetCfg(cfg->Plan().coreInsertion.RunInsertion()->Implementation());
}

void InsertionProgress::UpdateRows()
{
    const CfgDBFpgaType &fpga = *cfg->Plan().coreInsertion.LinkSettings()->FpgaType();
    const Families family = fpga.IsVersal() ? Versal : fpga.IsSeriesSeven() ? Seven : UltraScale;
    const Flows flow = cfg->FlowType() == MainAppCfgDB::Netlist ? Netlist : Rtl;
    const bool withWrapper = flow == Rtl && family == Versal;

    const QList<quint32> before = Steps();
    for (quint32 step = CheckingConfiguration; step < StepsEnd; ++step)
        ShowStep(step, withWrapper);
    for (const auto &row : rows) {
        const bool replaced = withWrapper && row.step == FlowStep::CheckConfiguration;
        ShowStep(row.step, (row.flows & flow) && (row.families & family) && !replaced);
    }
    if (Steps() != before)
        Reset();
}

void InsertionProgress::UpdateCfg() { options->UpdateCfg(); }

void InsertionProgress::SetRunActive(bool active) { options->SetRunActive(active); }

InsertionProgressImpl *InsertionProgress::GetInsertionProgressImpl() const
{
    return Row(FlowStep::Implement) ? options : nullptr;
}
