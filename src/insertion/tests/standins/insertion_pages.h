#pragma once

#include "config/main_app_cfg_db.h"
#include "insertion/capture/capture_unit.h"
#include "insertion/capture/capture_units.h"
#include "insertion/capture/ip_tree.h"
#include "insertion/core_insertion.h"
#include "insertion/probes/data_group.h"

/// The insertion pages on a new project with four lanes of 128 bits, treated as the main window treats them.
/// A core without any unit is debugged meanwhile.
struct InsertionPages {
    explicit InsertionPages(MainAppCfgDB::FlowTypes flow)
    {
        QObject::connect(&page, &CoreInsertion::CfgUpdated, [this] {
            ++updates;
            project.FollowCaptureUnits();
        });
        QObject::connect(&page, &CoreInsertion::Log, [this](const QString &text) { log += text; });
        project.SetFlowType(flow);
        project.Plan().coreInsertion.SetUuid(QUuid::createUuid());
        project.MakeArchive(true);
        project.FollowCoreToDebug();
        Link().RefClockSettings()->SetLineRate(25'000'000'000);
        ShowProject();
        page.resize(1200, 650);
        page.show();
        page.on_captureUnits_pushButton_clicked();
    }

    void ShowProject()
    {
        page.SetCfg(&project, [] { return true; });
        project.FollowCaptureUnits();
        page.UpdateCfg();
    }
    /// The units are gone before the page hears of it.
    void CloseProject()
    {
        project.Reset();
        page.ResetCfg();
        ShowProject();
    }

    CfgDBLinkSettings &Link() { return *project.Plan().coreInsertion.LinkSettings(); }
    CfgDBCaptureUnits &Units() { return *project.Plan().coreInsertion.CaptureUnits(); }
    CfgDBCaptureUnit &Unit(int index = 0) { return *Units().CaptureUnitByIndex(index); }
    /// The names, with "-" before those that are no triggers.
    QString Probes(int group = 0, int unit = 0)
    {
        QStringList names;
        for (const CfgDBCaptureUnitSignal *signal : Unit(unit).DataGroupByIndex(group)->AllProbes())
            names += (signal->IsTrigger() ? "" : "-") + signal->Ruvir()->Name();
        return names.join(' ');
    }
    template <class Widget>
    Widget *Find(const char *name = nullptr) const
    {
        return page.findChild<Widget *>(name);
    }

    MainAppCfgDB project;
    int updates = 0;
    QStringList log;
    CoreInsertion page;
    CaptureUnits &capture = *page.GetCaptureUnits();
    IPTree &tree = *capture.GetTree();
    CaptureUnit &unitForm = *capture.GetCaptureUnit();
    DataGroup &groupForm = *capture.GetDataGroup();
};
