#pragma once

#include "config/core_copy.h"
#include "foundation/logging/log_message_type.h"
#include "vendortool/steps/ip_insert_base.h"

#include <atomic>
#include <memory>
#include <mutex>

class MainAppCfgDB;
class QTemporaryDir;
class VivadoIntf;

/// One insertion run: builds the debug core or takes it from the cache, then inserts or exports it.
///
/// Start() is for the run's own thread, all else for the GUI thread. The run works on a copy of the plan;
/// the project itself is only touched in the GUI thread. All steps report through this object.
class RunInsertionThread : public IpInsertBase
{
public:
    /// The function writes the project's file, and returns whether it did.
    RunInsertionThread(MainAppCfgDB &project, VivadoIntf *link, std::function<bool()> saveProject);
    ~RunInsertionThread() override;

    void Start();

    /// The step that is running goes on to its end.
    void Cancel();
    /// Cancels, ends the batch shell at once, lets go of the project, and logs no more. A debug core that
    /// isn't whole yet leaves the design also when the link closes next.
    void Abandon();
    bool IsAbandoned() const { return abandoned; }

private:
    struct Steps;

    void Init();
    void PassOnCancel();
    void Run();
    void CompareFrequencies();
    int CreateTempDir(const QTemporaryDir &temporary);
    int BuildAndInsert();
    int MakeCore(QString &cachedNetlist);
    int AnnounceCore();
    int InsertCore(const QString &cachedNetlist);
    /// Then the next bitstream has the core, whatever becomes of the run.
    bool IsExported() const;
    bool TakeUpCore();
    bool TakeOut();
    /// Left whole is a design that has all of the core, or nothing.
    void LogOutcome(int result, bool stopped, bool leftWhole);
    int Implement();
    void Say(const QString &text, LogMessage::Type type, bool msgBox);
    /// In the GUI thread, unless the run is abandoned.
    void ChangeProject(const std::function<void(MainAppCfgDB &)> &change);

    MainAppCfgDB &project;
    CoreCopy cfg; // what is built
    VivadoIntf *const vivadoIntf;
    const std::function<bool()> saveProject;
    const bool netlistFlow;
    const bool versal;
    const bool implement;

    std::mutex stepsMutex; // they come and go in the run's thread
    std::unique_ptr<Steps> steps;
    std::optional<ProjectSections> announced; // what the project's file says of the core
    QString takeOutScript;
    std::atomic<bool> inserting = false; // then the script stays as it is
    std::atomic<bool> cancelled = false;
    std::atomic<bool> abandoned = false;
    std::atomic<bool> explained = false; // a box has told why the run fails
    QString toolError;                   // the first line of the first error that had no box
};
