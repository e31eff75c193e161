#pragma once

#include "config/insertion/cfg_db_core_insertion.h"
#include "eco/state/eco_operation.h"
#include "eco/state/eco_ref.h"
#include "eco/state/eco_tasks.h"
#include "foundation/logging/log_message_type.h"

#include <QObject>

class MainAppCfgDB;
class OpenDesign;
class ProjectSections;
class VivadoIntf;

/// The engine behind the ECO page: the reference, the edited probes, and the jobs in the vendor tool.
///
/// For the GUI thread, which delivers all events while a job runs. Only Reset() may be called meanwhile.
/// It reports every failure itself, once.
class Eco : public QObject
{
    Q_OBJECT

public:
    /// Shows the pending tasks. True when the engineer applies them.
    using Confirm = std::function<bool(const EcoTasks &)>;

    void SetCfg(MainAppCfgDB *project) { cfg = project; }
    void SetVivadoIntf(VivadoIntf *link) { vivadoIntf = link; }

    const EcoRef &getEcoRef() const { return ecoRef; }
    const EcoItems &getEcoItems() const { return ecoItems; }
    /// Whether the engineer has prepared something that no run has made.
    bool HasEdits() const;
    /// Whether the reference is still that of the core in the design.
    bool RefIsCurrent() const;

    /// Forgets the cores' probes, edited ones too. A job that runs comes to nothing.
    void Reset();
    // Edits stay through both, on the pins of their core, until a run has made them.
    void MakeRefFromCfg();
    ZemRes UpdateRefFromNetlist();

    ZemRes HandleOperation(const EcoOperation &operation);
    ZemRes CheckIpEcoCompatibility();
    /// Fails, as the last reading of the design did, until one succeeds.
    ZemRes CheckRefIsRead();
    /// Recorded tells whether the project has the new probes now, which it may even after a failure.
    ZemRes Run(const Confirm &confirm, bool &recorded);

signals:
    /// The flow has begun or ended.
    void Busy(bool busy);
    void Log(const QString &text, LogMessage::Type type, bool msgBox);
    /// The flow has changed the project's data groups. No event has been delivered since.
    void CfgUpdated();

private:
    QList<CoreId> KnownCores() const;
    const ProjectSections &Core() const;
    void MakeRef(const CoreId &ofCore);
    bool FindCore(OpenDesign &design);
    bool ReadDesign(const OpenDesign &design, EcoItems expected, QList<QStringList> &nets, ZemRes &result,
                    std::optional<quint16> *ecoId = nullptr);
    bool FindProjectNets(QList<QStringList> &nets);
    bool NameNetsAsTheDesign(ZemRes &result);
    ZemRes RunChecks();
    ZemRes RunEcoFlow(const EcoTasks &tasks, const QList<QStringList> &inProject, bool &recorded);
    ZemRes HandleErrors(ZemRes result);

    MainAppCfgDB *cfg = nullptr;
    VivadoIntf *vivadoIntf = nullptr;
    QList<CoreId> knownCores; // when the reference was made
    CoreId core;              // the one of them that it describes
    EcoRef ecoRef;
    std::optional<quint16> idInDesign; // of the last ECO, where the design has been read
    EcoItems ecoItems;
    struct Edits {
        bool Any() const { return !(before == edited); }

        EcoItems before;
        EcoItems edited;
    };
    QHash<QUuid, Edits> editsOfCores; // of those that the design had before this one
    ZemRes lastRefresh;
    bool placeNeeded = false;
    // Of the last run that has failed and left the design changed, until one is recorded. When it took nets
    // back, they are back, and only this tells that placement, routing and bitstream are still to be done.
    EcoItems unfinishedItems;
    EcoTasks unfinishedTasks;
};
