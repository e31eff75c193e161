#pragma once

#include "amdflow/build/ip_gen_xil.h"
#include "amdflow/insert/ip_insert_xil_for_versal.h"
#include "amdflow/output/ip_constraints_xil.h"
#include "amdflow/output/ip_export_xil.h"
#include "capturetypes/netlist_signal.h"
#include "vendortool/steps/ref_clock_sharing.h"
#include "vendortool/tests/standins/part_catalogues.h"
#include "vendortool/tests/standins/vivado_stand_in.h"

#include <QDir>

/// The example project, and the steps of an insertion run in their order, without a page or a thread. Cache,
/// output and the runs' folders lie in a folder whose name Tcl would take apart.
class CoreFlow
{
public:
    CoreFlow()
    {
        qputenv("XDG_DATA_HOME", home.filePath("data").toUtf8());
        plan = VivadoStandIn::ExamplePlan();
        options.SetEdaToolPath(VivadoStandIn::Folder());
        options.SetOutputFolder(output);
        QDir().mkpath(output);
        InShell({});
    }

    /// Changes the plan by words such as "part=xcvu9p-flga2104-2-i type=GTY bank=122 lanes=02 i2c".
    void Set(const QString &settings)
    {
        for (const QString &word : settings.split(' ', Qt::SkipEmptyParts))
            Set(word.section('=', 0, 0), word.section('=', 1));
    }
    /// Gives the group a probe, and its unit the width for it.
    void AddProbe(int unit, int group, const QString &name, int width = 1, bool trigger = true)
    {
        NetlistSignal net;
        net.SetName(name);
        net.SetWidth(width);
        auto signal = std::make_unique<CfgDBCaptureUnitSignal>();
        signal->SetRuvir(plan.probes.AddNetlistSignal(net));
        signal->SetIsTrigger(trigger);
        units.CaptureUnitByIndex(unit)->DataGroupByIndex(group)->AddRuvir(std::move(signal));
        units.CaptureUnitByIndex(unit)->UpdateNrOfProbes();
    }
    /// Tcl that each batch shell runs first.
    void InShell(const QByteArray &tcl) { VivadoStandIn::BeginShellsWith(tcl, home); }

    /// Each of the two begins with a new folder, and an empty log.
    int Build(VivadoIntf *tool = nullptr)
    {
        Begin(tool);
        return Generate(tool);
    }
    int Check(VivadoIntf *tool)
    {
        Begin(tool);
        return insertion->CheckCfg();
    }
    int Run(VivadoIntf *tool = nullptr)
    {
        int code = Check(tool);
        if (code == 0)
            code = Generate(tool);
        if (code != 0)
            return code;

        IPConstraintsXil constraints;
        IPExportXil exporter;
        Prepare(constraints);
        Prepare(exporter);
        constraints.SetVivadoIntf(tool);
        const bool versal = link.FpgaType()->IsVersal();
        const bool rtl = !plan.netlistFlow;
        const std::function<int()> steps[] = {
            [&] { return versal ? exporter.Start(cachedNetlist) : 0; },
            [&] { return rtl ? 0 : insertion->Start(cachedNetlist); },
            [&] { return versal ? 0 : constraints.Start(); },
            [&] { return versal || !rtl ? 0 : exporter.Start(cachedNetlist); },
        };
        for (const auto &step : steps) {
            if (code == 0 && !cancelled)
                code = step();
        }
        isWhole = (code == 0 && !cancelled) || insertion->TakeOut();
        return code;
    }
    void Cancel()
    {
        cancelled = true;
        generator->Cancel(true);
        insertion->Cancel(true);
    }
    /// The rows that have ended so, such as "12 15" for "Skipped".
    QString Rows(const QString &ending) const
    {
        QStringList numbers;
        for (const auto &[row, status] : rows.asKeyValueRange()) {
            if (status.startsWith(ending))
                numbers += QString::number(row);
        }
        return numbers.join(' ');
    }

    const QTemporaryDir home{QDir::tempPath() + "/my [core] $x_x."};
    const QString output = home.filePath("out put");
    CoreCopy plan{MainAppCfgDB()};
    CfgDBCoreInsertion &core = plan.coreInsertion;
    CfgDBRunInsertion &options = *core.RunInsertion();
    CfgDBCaptureUnits &units = *core.CaptureUnits();
    CfgDBLinkSettings &link = *core.LinkSettings();

    /// Each happens when a line that begins with its text is logged.
    QMap<QString, std::function<void()>> onLog;
    QString folder; // of the last run
    QString log;
    QString cachedNetlist;
    bool isWhole = true; // after the last run: the design has all of the core, or nothing
    std::unique_ptr<IPGenXil> generator;
    std::unique_ptr<IPInsertXil> insertion;

private:
    void Set(const QString &name, const QString &value)
    {
        CfgDBLinkSettingsUpstream &up = *link.UpstreamSettings();
        CfgDBLinkSettingsDownstream &down = *link.DownstreamSettings();
        CfgDBLinkSettingsRefClock &clock = *link.RefClockSettings();
        CfgDBFpgaType &fpga = *link.FpgaType();
        const auto enable = [&](CfgDBTransceiverLink &direction, const QString &lanes) {
            for (int lane = 0; lane < CfgDBTransceiverLink::laneCount; ++lane)
                direction.SetTransceiverEnable(lane, lanes.contains(QString::number(lane)));
        };
        if (name == "part") {
            fpga.SetFamily(FpgaDb::GetInstance()->FindFamilyByPartName(value)->Name());
            fpga.SetPart(value);
        } else if (name == "type") {
            up.SetMgtType(value);
            down.SetMgtType(value);
            up.AdvancedSettings()->SelectUltraScaleAndMgt(fpga.IsUltraScale(), fpga.IsUltraScalePlus(),
                                                          fpga.IsVersal(), value);
        } else if (name == "bank") {
            up.SetTransceiverBank(value);
            down.SetTransceiverBank(value);
            clock.SetTransceiverBank(value);
        } else if (name == "lanes") { // the last one receives
            enable(up, value);
            enable(down, value.right(1));
        } else if (name == "i2c") {
            down.SetLinkType(CfgDBLinkSettingsDownstream::I2CLink);
            down.SetSclPin("A1");
            down.SetSdaPin("A2");
        } else if (name == "cross") {
            units.SetCrossTriggeringEnable(true);
            units.SetCrossTriggeringFrequency(100'000'000);
        } else if (name == "rx") {
            enable(down, value);
        } else if (name == "rate") {
            clock.SetLineRate(quint64(std::llround(value.toDouble() * 1e9)));
        } else if (name == "division") {
            down.SetLinkRateDivision(value.toUInt());
        } else if (name == "clock") {
            clock.SetFrequency(value.toDouble() * 1e6);
        } else if (name == "clockBank") {
            clock.SetTransceiverBank(value);
        } else if (name == "clockPin") {
            clock.SetRefClock(value.toUInt());
        } else if (name == "name") {
            options.SetIpInstanceName(value);
        } else if (name == "wide") {
            core.SetIpType(CfgDBCoreInsertion::ExtendedWidthIp);
        } else if (name == "rtl") {
            plan.netlistFlow = false;
        } else {
            qFatal("There is no setting %s.", qPrintable(name));
        }
    }

    void Prepare(auto &step)
    {
        step.SetCfg(&plan);
        step.SetTempDir(folder);
        QObject::connect(&step, &IpInsertBase::StatusUpdate, [this](quint32 row, const QString &status) {
            if (status.front().isLetter()) // the ticks come from another thread
                rows[row] = status;
        });
        QObject::connect(&step, &IpInsertBase::Log, [this](const QString &line) {
            log += line + '\n';
            for (const auto &[beginning, action] : onLog.asKeyValueRange()) {
                if (line.startsWith(beginning))
                    action();
            }
        });
    }

    void Begin(VivadoIntf *tool)
    {
        folder = home.filePath("run " + QString::number(++runs));
        for (const char *name : {"/scripts", "/src"})
            QDir().mkpath(folder + name);
        log.clear();
        rows.clear();
        cancelled = false;
        generator = std::make_unique<IPGenXil>();
        insertion = link.FpgaType()->IsVersal() ? std::make_unique<IPInsertXilForVersal>()
                                                : std::make_unique<IPInsertXil>();
        Prepare(*generator);
        Prepare(*insertion);
        generator->SetVivadoIntf(tool);
        insertion->SetVivadoIntf(tool);
    }

    int Generate(VivadoIntf *tool)
    {
        link.RefClockSettings()->SetRefClockShared(
            RefClockSharing(&link, &options, FpgaDb::GetInstance(), tool).IsRefClockShared());
        QString vendor, version;
        if (const int code = generator->GetEdaToolVersion(vendor, version))
            return code;
        cachedNetlist = generator->GetIPCache()->GetZembrelIpNetlist();
        if (cachedNetlist.isEmpty())
            core.SetUuid(QUuid::createUuid());
        return generator->Start(!cachedNetlist.isEmpty());
    }

    QMap<quint32, QString> rows;
    int runs = 0;
    bool cancelled = false;
};

// The parts of the test database, each with a quad.
inline const QString onUltraScale = "part=xcku095-ffvb2104-2-e type=GTH bank=224 ";
inline const QString onUltraScalePlus = "part=xcvu9p-flga2104-2-i type=GTY bank=122 ";
inline const QString onVersal = "part=xcvm1802-vsva2197-2MP-e-S type=GTY bank=103 ";
