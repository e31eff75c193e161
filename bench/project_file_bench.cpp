// How long a big project takes to open and to save. Each must stay well below a second.
#include "capturetypes/netlist_signal.h"
#include "config/main_app_cfg_db.h"

#include <benchmark/benchmark.h>
#include <QTemporaryDir>

namespace
{

constexpr int captureUnits = 16;
constexpr int dataGroups = 16;
constexpr int probesInGroup = 8; // 2,048 in all
constexpr int archives = 10;

void Fill(MainAppCfgDB &project)
{
    for (int unit = 0; unit < captureUnits; ++unit) {
        CfgDBCaptureUnit &captureUnit =
            *project.Debugged().coreInsertion.CaptureUnits()->AddCaptureUnit(false);
        for (int group = 0; group < dataGroups; ++group) {
            CfgDBDataGroup &dataGroup = *captureUnit.AddDataGroup();
            for (int probe = 0; probe < probesInGroup; ++probe) {
                NetlistSignal net;
                net.SetName(QString("top/unit_%1/group_%2/signal_%3").arg(unit).arg(group).arg(probe));
                auto signal = std::make_unique<CfgDBCaptureUnitSignal>();
                signal->SetRuvir(project.Debugged().probes.AddNetlistSignal(net));
                dataGroup.AddRuvir(std::move(signal));
            }
        }
    }
    project.DesignDebugging()->UpdateCfg(*project.Debugged().coreInsertion.CaptureUnits());
    for (int unit = 0; unit < captureUnits; ++unit) {
        for (int group = 0; group < dataGroups; ++group) {
            project.DesignDebugging()
                ->CaptureUnitSettingsByIndex(unit)
                ->AllDataGroupsSettings()
                ->DataGroupSettingsByIndex(group)
                ->TriggerSettings()
                ->TriggerEquation()
                ->AndEquation()
                ->AddSignal(std::make_unique<CfgDBEquationSignal>())
                ->SetRuvir(project.Debugged()
                               .coreInsertion.CaptureUnits()
                               ->CaptureUnitByIndex(unit)
                               ->DataGroupByIndex(group)
                               ->Ruvir(0)
                               ->Ruvir());
        }
    }
    project.Archives()->SetMaxArchives(archives);
    for (int i = 0; i < archives; ++i)
        project.MakeArchive(true);
}

void SaveProject(benchmark::State &state)
{
    const QTemporaryDir folder;
    MainAppCfgDB project;
    Fill(project);
    for (auto _ : state) {
        if (project.Write(folder.filePath("big.vpf")) != 0)
            state.SkipWithError("The project can't be written.");
    }
}
BENCHMARK(SaveProject)->Unit(benchmark::kMillisecond);

void OpenProject(benchmark::State &state)
{
    const QTemporaryDir folder;
    const QString path = folder.filePath("big.vpf");
    MainAppCfgDB project;
    Fill(project);
    project.Write(path);
    for (auto _ : state) {
        if (project.Read(path, true, false) != 0 || project.Archives()->NrOfArchives() != archives)
            state.SkipWithError("The project can't be read.");
    }
}
BENCHMARK(OpenProject)->Unit(benchmark::kMillisecond);

} // namespace

BENCHMARK_MAIN();
