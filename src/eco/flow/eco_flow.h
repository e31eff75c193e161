#pragma once

#include "config/insertion/cfg_db_core_insertion.h"
#include "eco/flow/bitstream_file.h"
#include "eco/flow/eco_core.h"
#include "eco/state/eco_tasks.h"
#include "foundation/logging/log_message_type.h"

#include <QObject>
#include <QTemporaryDir>

class EcoRef;
class MainAppCfgDB;

/// One engineering change: new nets on the probes, the next ECO id, routing, bitstream and project file.
///
/// It is made in the GUI thread and run beside it. It works on copies, and goes back to the GUI thread for
/// the project, the reference and its signals.
class EcoFlow : public QObject
{
    Q_OBJECT

public:
    /// The core is one of the project's. Run() needs the nets that its record means so far, as RecordProbes()
    /// does. placeNeeded outlasts the flow: cells that a failed run has unplaced are left to the next one.
    EcoFlow(MainAppCfgDB &cfg, const ProjectSections &state, const EcoRef &reference, const EcoItems &items,
            const QList<QStringList> &inProject, VivadoIntf &link, bool &placeNeeded);

    ZemRes Run();
    /// Also warns of a design that lacks the project's last ECO.
    ZemRes CheckEcoCompatible();
    /// The project has the new probes, whether or not its file could be written.
    bool Recorded() const { return recorded; }
    /// The run has failed, and its changes are still in the design.
    bool LeftDesignChanged() const { return designChanged && !recorded; }

signals:
    void Log(const QString &text, LogMessage::Type type, bool msgBox);
    void CfgUpdated();

private:
    // The steps, in their order.
    ZemRes CheckProject();
    ZemRes GetSeparator();
    ZemRes WriteCheckpoint();
    ZemRes KeepProjectNets();
    ZemRes DisconnectAndReconnect();
    ZemRes UpdateEcoId();
    ZemRes PlaceDesign();
    ZemRes RouteDesign();
    ZemRes CheckRoutingState();
    ZemRes CheckTimingSummary();
    ZemRes GenerateBitstream();
    ZemRes UpdateProjectFile();

    ZemRes ReportFirstTimingErrors();
    ZemRes TakeBack();
    ZemRes RestoreCheckpoint();

    void Say(const QString &text, LogMessage::Type type = LogMessage::Info);
    ZemRes Send(const QString &command, int errorCode);
    ZemRes ReadReport(const QString &command, int errorCode, QString &report);

    MainAppCfgDB &cfg;
    const EcoRef &reference;
    const EcoItems items;
    const QList<QStringList> inProject;
    const EcoTasks tasks;
    const CoreId former;
    const quint16 newId;
    const QString projectFile;
    const bool withCheckpoint;
    std::optional<BitstreamFile> bitstream;
    EcoCore core;

    QTemporaryDir folder;   // for the checkpoint and the reports
    QString checkpointFile; // once it is written
    bool &placeNeeded;
    bool designChanged = false;
    bool recorded = false;
};
