#include "insertion/capture/capture_units.h"

#include "config/main_app_cfg_db.h"
#include "fpga/catalogue/frequency_units.h"
#include "insertion/attributes/attribute_flow.h"
#include "insertion/attributes/attribute_flow_dialog.h"
#include "insertion/capture/capture_unit.h"
#include "insertion/capture/generated_probes.h"
#include "insertion/capture/ip_tree.h"
#include "insertion/probes/data_group.h"
#include "vendortool/links/vivado_intf.h"

#include <QCheckBox>
#include <QLabel>
#include <QLineEdit>
#include <QRadioButton>
#include <QStackedWidget>

void CaptureUnits::ConnectParts()
{
    connect(tree, &IPTree::CfgUpdated, this, &CaptureUnits::CfgUpdated);
    connect(tree, &IPTree::CaptureUnitSelected, this, &CaptureUnits::CaptureUnitSelected);
    connect(tree, &IPTree::DataGroupSelected, this, &CaptureUnits::DataGroupSelected);
    connect(tree, &IPTree::AboutToRemove, this, &CaptureUnits::LetGo);
    connect(tree, &IPTree::NrOfCaptureUnitsChanged, this, [this](int count) {
        nrOfUnits->setText(tr("(%1 out of max. %2)").arg(count).arg(IPTree::maxCaptureUnits));
    });

    connect(unitForm, &CaptureUnit::CfgUpdated, this, [this] {
        if (!tree->IsChanging())
            emit CfgUpdated();
    });
    connect(unitForm, &CaptureUnit::NewNrOfDataGroups, this, &CaptureUnits::NewNrOfDataGroups);
    connect(unitForm, &CaptureUnit::Log, this, &CaptureUnits::Log);
    connect(groupForm, &DataGroup::CfgUpdated, this, [this] {
        unitForm->UpdateCfg(); // scripts read it while the group is shown
        emit CfgUpdated();
    });
    connect(groupForm, &DataGroup::Log, this, &CaptureUnits::Log);

    connect(extendedWidthIp, &QRadioButton::toggled, this, [this](bool extended) {
        const auto type = extended ? CfgDBCoreInsertion::ExtendedWidthIp : CfgDBCoreInsertion::StandardIp;
        if (!cfg || extended == (cfg->Plan().coreInsertion.IpType() == CfgDBCoreInsertion::ExtendedWidthIp))
            return;
        if (!extended || tree->ConfirmOneGroupEach())
            SelectIpType(type);
        else
            UpdateGui();
    });
    connect(crossTriggeringEnable, &QCheckBox::clicked, this, &CaptureUnits::SetCrossTriggerEnable);
    connect(counterFrequency, &QLineEdit::editingFinished, this, [this] {
        if (cfg)
            Units()->SetCrossTriggeringFrequency(MHzStr2HzUInt(counterFrequency->text()));
    });
}

void CaptureUnits::SetVivadoIntf(VivadoIntf *link)
{
    vivadoIntf = link;
    unitForm->SetVivadoIntf(link);
    groupForm->SetVivadoIntf(link);
}

void CaptureUnits::SetNetlistExplorer(NetlistExplorer *explorer)
{
    unitForm->SetNetlistExplorer(explorer);
    groupForm->SetNetlistExplorer(explorer);
}

CfgDBCaptureUnits *CaptureUnits::Units() const { return cfg->Plan().coreInsertion.CaptureUnits(); }

void CaptureUnits::ResetCfg()
{
    groupForm->ResetCfg();
    unitForm->ResetCfg();
    tree->ResetCfg();
    UpdateGui(); // a half-typed frequency must not reach the next project
}

void CaptureUnits::SetCfg(MainAppCfgDB *project)
{
    cfg = project;
    Units()->AddFirstUnit();
    ResetCfg();
}

void CaptureUnits::UpdateCfg()
{
    if (!cfg)
        return;
    const bool added = Units()->AddFirstUnit(); // an archive may have none
    ResetCfg();
    tree->SetCfg(&cfg->Plan().coreInsertion);
    tree->EnterCaptureUnit(1);
    if (added)
        emit CfgUpdated();
}

void CaptureUnits::CaptureUnitSelected(int captureUnitNr)
{
    CfgDBCaptureUnit *const unit = Units()->CaptureUnitByIndex(captureUnitNr - 1);
    unitForm->SetCfg(&cfg->Plan().probes, &cfg->Plan().coreInsertion, unit, cfg->FlowType());
    if (groupForm->GetCaptureUnit() != unit) // scripts use that form also while it is out of sight
        ShowInGroupForm(unit, unit->DataGroupByIndex(0));
    forms->setCurrentIndex(0);
}

void CaptureUnits::DataGroupSelected(int captureUnitNr, int dataGroupNr)
{
    CfgDBCaptureUnit *const unit = Units()->CaptureUnitByIndex(captureUnitNr - 1);
    ShowInGroupForm(unit, unit->DataGroupByIndex(dataGroupNr - 1));
    forms->setCurrentWidget(groupForm);
}

void CaptureUnits::ShowInGroupForm(CfgDBCaptureUnit *unit, CfgDBDataGroup *group)
{
    groupForm->SetCfg(&cfg->Plan().probes, unit, group, cfg->FlowType());
}

/// The tree announces its selection after the change, and the form then fills new groups with probes.
void CaptureUnits::NewNrOfDataGroups(int count)
{
    tree->EnterCaptureUnit(unitForm->GetCfg()->Index() + 1);
    tree->SetNrOfDataGroups(count);
}

void CaptureUnits::LetGo(const CfgDBCaptureUnit *unit, const CfgDBDataGroup *group)
{
    if (group ? groupForm->GetCfg() == group : groupForm->GetCaptureUnit() == unit)
        groupForm->ResetCfg();
    if (!group && unitForm->GetCfg() == unit)
        unitForm->ResetCfg();
}

void CaptureUnits::SelectIpType(CfgDBCoreInsertion::IpTypes type)
{
    if (!cfg)
        return;
    tree->LineEditingFinished();
    cfg->Plan().coreInsertion.SetIpType(type);
    for (int i = 0; i < Units()->NrOfCaptureUnits(); ++i)
        Units()->CaptureUnitByIndex(i)->CheckMinNrOfPipes();
    FitProbes();
    UpdateGui();
    tree->UpdateWidgets(type);
    unitForm->UpdateCfg(); // the tree announces nothing while it stands on the row that adds a unit
}

/// Of all units, in the RTL flow: the core is built also with those that nobody looks at.
bool CaptureUnits::FitProbes()
{
    bool changed = false;
    if (cfg->FlowType() == MainAppCfgDB::Rtl) {
        for (int i = 0; i < Units()->NrOfCaptureUnits(); ++i)
            changed |= GeneratedProbes(cfg->Plan().probes, *Units()->CaptureUnitByIndex(i)).FitToCore();
    }
    return changed;
}

void CaptureUnits::LinkChanged()
{
    if (!cfg)
        return;
    const bool changed = FitProbes();
    unitForm->UpdateCfg();
    groupForm->UpdateCfg();
    if (changed)
        emit CfgUpdated();
}

int CaptureUnits::GetCrossTriggerEnable(bool &on) const
{
    on = crossTriggeringEnable->isChecked();
    return 0;
}

int CaptureUnits::SetCrossTriggerEnable(bool on)
{
    if (!cfg)
        return -1;
    Units()->SetCrossTriggeringEnable(on);
    UpdateGui();
    return 0;
}

int CaptureUnits::GetCrossTriggerCounterFreq(quint64 &hertz) const
{
    hertz = MHzStr2HzUInt(counterFrequency->text());
    return 0;
}

int CaptureUnits::SetCrossTriggerCounterFreq(quint64 hertz)
{
    if (!cfg || MHzStr2HzUInt(HzUInt2MHzStr(hertz)) != hertz)
        return -1;
    Units()->SetCrossTriggeringFrequency(hertz);
    UpdateGui();
    return 0;
}

void CaptureUnits::on_readBdAttributes_pushButton_clicked()
{
    if (!vivadoIntf)
        return;
    AttributeFlow flow(vivadoIntf);
    ZemRes result;
    if (!vivadoIntf->DoJob([&] { result = flow.ReadAttributes(); }))
        return;
    ReportErrors(result,
                 [this](const QString &text, auto type, bool msgBox) { emit Log(text, type, msgBox); });
    AttributeFlowDialog(window()).Run(flow.getAttributeTree());
}
