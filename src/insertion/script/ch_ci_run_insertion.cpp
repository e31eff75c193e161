#include "insertion/script/ch_ci_run_insertion.h"

#include "foundation/commands/script_setters.h"
#include "insertion/progress/insertion_progress_impl.h"
#include "insertion/run/run_insertion.h"
#include "insertion/script/job_answers.h"

namespace
{

using Implementation = InsertionProgressImpl;

struct ImplementationFlag {
    const char *name;
    bool (Implementation::*get)() const;
    void (Implementation::*set)(bool);
    const char *confirmation;
};
constexpr ImplementationFlag implementationFlags[] = {
    {"implement_design", &Implementation::GetImplementDesign, &Implementation::SetImplementDesign,
     "Set implement design to %1."},
    {"generate_bitstream", &Implementation::GetGenerateBitstream, &Implementation::SetGenerateBitstream,
     "Set generate bitstream to %1."},
};

} // namespace

chCiRunInsertion::chCiRunInsertion(RunInsertion *step) : PanelScriptHandler("run_insertion"), step(step)
{
    AddFields();
    AddImplementation();
    AddRun();
}

void chCiRunInsertion::AddFields()
{
    Get("vivado_installation_folder", [this] { return step->GetEdaInstallationFolder(); });
    Set("vivado_installation_folder", [this](const QString &folder) {
        return ValueAnswer(step->SetEdaInstallationFolder(folder), folder, "Set Vivado folder to \"%1\".",
                           "Failed to set Vivado folder to \"%1\".\nIt has no program \"vivado\".");
    });
    Get("instance_name", [this] { return step->GetInstanceName(); });
    Set("instance_name", TextSetter(step, &RunInsertion::SetInstanceName, instanceNameSet));
    Get("output_folder", [this] { return step->GetOutputFolder(); });
    Set("output_folder", TextSetter(step, &RunInsertion::SetOutputFolder, outputFolderSet));
    Get("use_cache", [this] { return ScriptAnswer::Flag(step->GetUseCache()); });
    Set("use_cache", FlagSetter("use_cache", "Set use cache to %1.", [this](bool on) {
            step->SetUseCache(on);
            return step->GetUseCache() == on;
        }));
}

void chCiRunInsertion::AddImplementation()
{
    for (const ImplementationFlag &flag : implementationFlags) {
        const auto get = [this, flag] { return (step->GetInsertionProgressImpl()->*flag.get)(); };
        const auto set = [this, flag](bool on) {
            (step->GetInsertionProgressImpl()->*flag.set)(on);
            return true; // a bitstream reads as "false" until the design is implemented, too
        };
        AddForNetlistFlow(
            flag.name, [get] { return ScriptAnswer::Flag(get()); },
            FlagSetter(flag.name, flag.confirmation, set));
    }
    AddForNetlistFlow(
        "implementation_name", [this] { return step->GetInsertionProgressImpl()->GetImplementationName(); },
        [this](const QString &name) {
            QString reason;
            const int status = step->GetInsertionProgressImpl()->SetImplementationName(name, &reason);
            return StatusAnswer(status, "Selected implementation " + name + '.',
                                WithReason("Failed to select implementation " + name + '!', reason));
        });
}

void chCiRunInsertion::AddForNetlistFlow(const QString &name, Getter get, Setter set)
{
    const ScriptAnswer refusal =
        ScriptAnswer::Refusal(QString("'%1' is only usable with the netlist flow.").arg(name));
    Get(name, [=, this] { return step->GetInsertionProgressImpl() ? get() : refusal; });
    Set(name,
        [=, this](const QString &value) { return step->GetInsertionProgressImpl() ? set(value) : refusal; });
}

void chCiRunInsertion::AddRun()
{
    Get("running", [this] { return ScriptAnswer::Flag(step->GetRunning()); });
    Get("status", [this] { return step->GetRunning() ? step->GetStatus() : QString("Idle"); });
    Execute("select", [this](const ScriptCmd &) {
        step->Select();
        return "Selected run insertion.";
    });
    Execute("start", [this](const ScriptCmd &) {
        if (step->GetRunning())
            return ScriptAnswer::Refusal("Already running!");
        const int code = step->Start();
        const QString failure = WithReason("Failed to start the insertion.", step->Refusal());
        return code == 0 ? ScriptAnswer("Started.") : JobFailure(failure, code, step->GetInstanceName());
    });
    Execute("stop", [this](const ScriptCmd &) -> ScriptAnswer {
        if (!step->GetRunning())
            return ScriptAnswer::Refusal("Not running!");
        step->Stop();
        return "Stopping, this can take a while....";
    });
}
