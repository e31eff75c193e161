#pragma once

#include "config/main_app_cfg_db.h"
#include "foundation/settings/app_volatile_settings.h"
#include "foundation/work_for.h"
#include "insertion/core_insertion.h"
#include "insertion/link/link_cfg.h"
#include "insertion/progress/insertion_progress_item.h"
#include "insertion/progress/step_list.h"
#include "insertion/run/run_insertion.h"
#include "insertion/wrapper/generate_wrapper.h"
#include "vendortool/tests/standins/part_catalogues.h"
#include "vendortool/tests/standins/vivado_stand_in.h"

#include <QDir>

/// The insertion pages on the example project, treated as the main window treats them, without message boxes.
/// Project, cache and temporary folders lie in a folder of their own. Link vivado_standin and test_fpga_db.
struct ExamplePages {
    const WorkFor script{WorkFor::Script}; // its calls are those of a script

    explicit ExamplePages(MainAppCfgDB::FlowTypes flow = MainAppCfgDB::Netlist)
    {
        QDir(home.path()).mkdir("tmp");
        QDir(home.path()).mkdir("output");
        qputenv("TMPDIR", home.filePath("tmp").toUtf8());
        qputenv("XDG_DATA_HOME", home.filePath("data").toUtf8());
        AppVolatileSettings::GetInstance()->SetValue(VolatileKeys::ProjectFolder, home.path());
        AppVolatileSettings::GetInstance()->SetValue(VolatileKeys::ProjectFilePath,
                                                     home.filePath("example.vpf"));
        WorkFor::SetBoxes(false);
        InShell({});
        QObject::connect(page.get(), &CoreInsertion::Log, [this](const QString &text, quint32, bool box) {
            log += text + (box ? " [box]\n" : "\n");
        });
        page->SetVivadoIntf(&tool);
        Open(VivadoStandIn::Example("example.vpf"));
        project.SetFlowType(flow);
        page->UpdateCfg();
        run.SetEdaInstallationFolder(VivadoStandIn::Folder());
    }
    ~ExamplePages()
    {
        tool.Close();
        page.reset();
        qputenv("TMPDIR", temporaryFolder.toUtf8());
    }

    void Open(const QString &path)
    {
        project.Reset();
        page->ResetCfg();
        project.Read(path, true, false);
        page->SetCfg(&project, [this] {
            project.FollowCoreToDebug();
            return project.Write(file) == 0;
        });
        page->UpdateCfg();
    }
    /// As if the project's core had been inserted. Returns its UUID.
    QUuid MarkInserted()
    {
        core.SetUuid(QUuid::createUuid());
        project.MakeArchive(true);
        project.Write(file);
        return core.Uuid();
    }
    /// Tcl that each batch shell runs first.
    void InShell(const QByteArray &tcl) { VivadoStandIn::BeginShellsWith(tcl, home); }

    template <class Widget>
    Widget *Find(const char *name) const
    {
        return page->findChild<Widget *>(name);
    }
    /// The rows of a page whose status begins so, such as "12 15" for "Skipped".
    static QString Rows(const QWidget &step, const QString &status)
    {
        const StepList &list = *step.findChild<StepList *>();
        QStringList numbers;
        for (const quint32 row : list.Steps()) {
            if (list.Row(row)->Status().startsWith(status))
                numbers += QString::number(row);
        }
        return numbers.join(' ');
    }
    QString Output() const
    {
        return QDir(home.filePath("output")).entryList(QDir::Files, QDir::Name).join(' ');
    }
    QStringList Leftovers() const { return QDir(home.filePath("tmp")).entryList({"Zembrel*"}); }

    const QString temporaryFolder = QDir::tempPath();
    const QTemporaryDir home{temporaryFolder + "/my project"};
    QString file = home.filePath("saved.vpf");
    QString log; // a line that asks for a box ends in "[box]"
    MainAppCfgDB project;
    CfgDBCoreInsertion &core = project.Plan().coreInsertion; // the next one
    CfgDBLinkSettings &settings = *core.LinkSettings();
    VivadoIntf tool{&project};
    std::unique_ptr<CoreInsertion> page = std::make_unique<CoreInsertion>();
    LinkCfg &link = *page->GetLinkCfg();
    GenerateWrapper &wrapper = *page->GetGenerateWrapper();
    RunInsertion &run = *page->GetRunInsertion();
};

#define VERIFY_LOGGED(pages, text) QVERIFY2((pages).log.contains(text), qPrintable((pages).log))
