#include "insertion/probes/data_group.h"

#include "config/captureunits/remap_update_cfg.h"
#include "config/main_app_cfg_db.h"
#include "foundation/logging/zem_log.h"
#include "foundation/results/message_code.h"
#include "insertion/form_parts.h"
#include "insertion/probes/dg_signal_list.h"
#include "insertion/probes/probe_picker.h"

#include <QBoxLayout>
#include <QPushButton>

DataGroup::DataGroup(QWidget *parent)
    : QWidget(parent), picker(new ProbePicker(this)), title(FormTitle(this, tr("Data Group"))),
      editProbes(Named<QPushButton>("EditProbes_pushButton", this, tr("Edit Probes"))),
      signalList(Named<DgSignalList>("signalList_tableView", this)),
      manualFlow(Named<QLabel>("ManualFlow_label", this))
{
    setObjectName("DataGroup");
    manualFlow->setAlignment(Qt::AlignTop | Qt::AlignHCenter);
    manualFlow->setMargin(24);
    manualFlow->hide();

    auto *page = new QVBoxLayout(this);
    page->setContentsMargins(0, 0, 0, 0);
    page->addWidget(title);
    page->addWidget(editProbes, 0, Qt::AlignLeft);
    page->addWidget(signalList, 1);
    page->addWidget(manualFlow, 1);

    connect(editProbes, &QPushButton::clicked, this, &DataGroup::on_EditProbes_pushButton_clicked);
    connect(signalList, &DgSignalList::TriggerToggled, this, &DataGroup::SignalsChanged);
    connect(signalList, &DgSignalList::SignalsRemoved, this, &DataGroup::SignalsChanged);
    connect(picker, &ProbePicker::Log, this, &DataGroup::Log);
}

void DataGroup::SetVivadoIntf(VivadoIntf *link) { picker->SetVivadoIntf(link); }

void DataGroup::SetNetlistExplorer(NetlistExplorer *newExplorer)
{
    explorer = newExplorer;
    picker->SetNetlistExplorer(explorer);
}

void DataGroup::SetCfg(CfgDBProbesDictionary *newDictionary, CfgDBCaptureUnit *newUnit,
                       CfgDBDataGroup *newGroup, int newFlowType)
{
    const bool otherGroup = newGroup != group;
    dictionary = newDictionary;
    unit = newUnit;
    group = newGroup;
    flowType = newFlowType;
    UpdateCfg();
    if (otherGroup)
        picker->Cancel();
}

void DataGroup::UpdateCfg()
{
    signalList->UpdateSignals(unit, group);
    if (!group)
        return;
    title->setText(group->Name());
    const bool netlistFlow = flowType == MainAppCfgDB::Netlist;
    editProbes->setVisible(netlistFlow);
    signalList->setVisible(netlistFlow);
    manualFlow->setVisible(!netlistFlow);
    if (!netlistFlow)
        manualFlow->setText(tr("The RTL flow doesn't require signals to be selected in the user design.\n"
                               "Only the number of probes must be defined.\n"
                               "\nNumber of nodes currently defined for this capture unit: %1.\n")
                                .arg(unit->NrOfDataProbes()));
}

/// Of triggers and data together. The extended-width core's own maximum is the room beside its triggers.
int DataGroup::MaxNrOfProbes() const
{
    const bool extendedWidth = unit->IpType() == CfgDBCoreInsertion::ExtendedWidthIp;
    return unit->MaxNrOfProbes() + (extendedWidth ? unit->NrOfTriggers() : 0);
}

void DataGroup::on_EditProbes_pushButton_clicked()
{
    if (!group)
        return;
    if (const auto names = picker->PickProbes(signalList->SignalsNames(), MaxNrOfProbes(), editProbes))
        UpdateSignals(*names);
}

bool DataGroup::UpdateSignals(const QStringList &names)
{
    if (!group)
        return true;
    const QSet<QString> wanted(names.begin(), names.end());
    for (int position = group->NrOfProbes() - 1; position >= 0; --position) {
        if (!wanted.contains(group->Ruvir(position)->Ruvir()->Name()))
            group->RemoveRuvir(position);
    }
    unit->UpdateNrOfProbes();
    const bool hadRoom = AddSignals(names);
    UpdateCfg();
    SignalsChanged();
    return hadRoom;
}

bool DataGroup::AddSignals(const QStringList &names)
{
    const QStringList heldNames = signalList->SignalsNames();
    QSet<QString> held(heldNames.begin(), heldNames.end());
    const int maxProbes = MaxNrOfProbes();
    const int maxTriggers = unit->MaxNrOfTriggers();
    for (const QString &name : names) {
        const int width = Bus::NrOfBits(name);
        if (name.isEmpty() || width < 1 || held.contains(name))
            continue;
        if (width > maxProbes - group->NrOfDataProbes()) {
            emit Log(tr("Discarded the last signals to fit into the maximum of %1 probes.").arg(maxProbes),
                     ZemLog::Warning, false);
            return false;
        }
        const bool trigger = width <= maxTriggers - group->NrOfTriggerProbes();
        group->AddRuvir(RemapUpdateCfg::MakeSignal(*dictionary, {name, width, trigger}));
        held += name;
    }
    return true;
}

void DataGroup::SignalsChanged()
{
    if (!group)
        return;
    unit->UpdateNrOfProbes();
    emit CfgUpdated();
}

int DataGroup::GetAllProbes(QStringList &names) const
{
    names = signalList->SignalsNames();
    return 0;
}

int DataGroup::RuvirAdd(const QString &name)
{
    const bool hadRoom = UpdateSignals(signalList->SignalsNames() << name);
    if (signalList->SignalsNames().contains(name))
        return 0;
    return hadRoom ? -1 : MessageCode::TooManyProbes;
}

int DataGroup::RuvirRemove(const QString &name)
{
    QStringList names = signalList->SignalsNames();
    if (names.removeAll(name) == 0)
        return -1;
    UpdateSignals(names);
    return 0;
}

int DataGroup::RuvirGetSelect(QString &name) const
{
    const CfgDBCaptureUnitSignal *const signal = signalList->SelectedSignal();
    name = signal ? signal->Ruvir()->Name() : QString();
    return 0;
}

int DataGroup::RuvirSetSelect(const QString &name) { return signalList->SelectSignal(name); }

int DataGroup::RuvirGetTrigger(bool &trigger) const
{
    trigger = signalList->GetTrigger();
    return 0;
}

int DataGroup::RuvirSetTrigger(bool trigger)
{
    if (!signalList->SelectedSignal())
        return -1;
    return signalList->SetTrigger(trigger) ? 0 : MessageCode::TooManyTriggers;
}
