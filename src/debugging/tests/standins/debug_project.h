#pragma once

#include "config/captureunits/remap_update_cfg.h"
#include "config/main_app_cfg_db.h"

#include <QTemporaryDir>

/// An RTL project that a test fills with capture units.
struct DebugProject : MainAppCfgDB {
    using Probes = QList<RemapUpdateCfg::RuvirInfo>;

    DebugProject() { SetFlowType(Rtl); }

    /// With comparisons, and a data group for each list of probes.
    CfgDBCaptureUnit &AddUnit(const QString &name, const QList<Probes> &groups)
    {
        CfgDBCaptureUnit &unit = *Debugged().coreInsertion.CaptureUnits()->AddCaptureUnit(false);
        unit.SetName(name);
        unit.SetTriggerUnitType(CfgDBCaptureUnit::WithComparisons);
        for (const Probes &probes : groups) {
            CfgDBDataGroup &group = *unit.AddDataGroup();
            for (const RemapUpdateCfg::RuvirInfo &probe : probes)
                group.AddRuvir(RemapUpdateCfg::MakeSignal(Debugged().probes, probe));
        }
        FollowUnits();
        return unit;
    }
    /// Saves it, and opens it in another session.
    void Reopen()
    {
        const QTemporaryDir folder;
        const QString path = folder.filePath("project.vpf");
        if (Write(path) != 0 || Read(path, true, false) != 0)
            qFatal("The project could not be saved and opened.");
    }
    /// The plan becomes a debug core, which the FPGA gets at once.
    CoreId InsertCore()
    {
        CfgDBCoreInsertion &core = Plan().coreInsertion;
        core.SetUuid(QUuid::createUuid());
        States().IsInserted(Plan());
        LoadCore(core.Id());
        return core.Id();
    }
    void LoadCore(const CoreId &core)
    {
        States().IsReported(core);
        FollowCoreToDebug();
    }
    void FollowUnits() { DesignDebugging()->UpdateCfg(*Debugged().coreInsertion.CaptureUnits()); }

    CfgDBCaptureUnit &Unit(int index)
    {
        return *Debugged().coreInsertion.CaptureUnits()->CaptureUnitByIndex(index);
    }
    CfgDBCaptureUnitSettings &Settings(int unit)
    {
        return *DesignDebugging()->CaptureUnitSettingsByIndex(unit);
    }
    CfgDBCaptureControlSettings &Control(int unit) { return *Settings(unit).CaptureControlSettings(); }
    CfgDBTriggerSettings &Triggers(int unit, int group = 0)
    {
        return *Settings(unit).AllDataGroupsSettings()->DataGroupSettingsByIndex(group)->TriggerSettings();
    }
    CfgDBTriggerEquation &Trigger(int unit) { return *Triggers(unit).TriggerEquation(); }
    CfgDBOutputEquation &Output() { return *Trigger(0).OutputEquation(); }
    /// On the probe of this row of the first data group, in the trigger's AND equation.
    CfgDBEquationSignal &AddCondition(int unit, int row)
    {
        CfgDBEquationSignal &condition =
            *Trigger(unit).AndEquation()->AddSignal(std::make_unique<CfgDBEquationSignal>());
        condition.SetRuvir(Unit(unit).DataGroupByIndex(0)->Ruvir(row)->Ruvir());
        return condition;
    }
};
