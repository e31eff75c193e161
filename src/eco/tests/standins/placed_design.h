#pragma once

#include "config/main_app_cfg_db.h"
#include "eco/page/eco_ui.h"
#include "foundation/settings/app_volatile_settings.h"
#include "vendortool/tests/standins/vivado_stand_in.h"

#include <QDir>

/// A copy of the example project whose core has been inserted, its design in the stand-in for the vendor
/// tool, and the ECO page on both.
struct PlacedDesign {
    explicit PlacedDesign(const QStringList &variant = {"placed.tcl"})
        : tool(QStringList{"design.tcl"} + variant)
    {
        QDir().mkpath(Path("."));
        QFile::copy(VivadoStandIn::Example("example.vpf"), Path("example.vpf"));
        AppVolatileSettings::GetInstance()->SetValue(VolatileKeys::ProjectFolder,
                                                     QFileInfo(Path("example.vpf")).path());
        AppVolatileSettings::GetInstance()->SetValue(VolatileKeys::ProjectFilePath, Path("example.vpf"));
        if (project.Read(Path("example.vpf"), true, false) != 0 || !tool.Link(link))
            qFatal("The example doesn't open.");
        InsertCore({core});
        page.SetCfg(&project);
        page.SetVivadoIntf(&link);
        page.resize(1260, 600);
        QObject::connect(&page, &EcoUi::CfgUpdated, [this] { project.FollowCoreToDebug(); });
    }

    /// Takes the planned one for that in the design.
    void InsertCore(const CoreId &id)
    {
        project.Plan().coreInsertion.SetUuid(id.uuid);
        project.Plan().coreInsertion.SetEcoId(id.ecoId);
        project.States().IsInserted(project.Plan());
        project.FollowCoreToDebug();
    }
    /// In the project's folder, whose name Tcl would choke on.
    QString Path(const QString &name) const { return folder.filePath("my {project [exit]/" + name); }
    QString Ask(const QString &command) { return ::Ask(link, command); }

    const QUuid core{"{5f0c8a52-3d1e-4b7a-9c60-2e8f417bd903}"};
    QTemporaryDir folder;
    MainAppCfgDB project;
    VivadoStandIn tool;
    VivadoIntf link{&project};
    EcoUi page;
};
