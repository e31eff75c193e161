#include "app/save_with_captures.h"

#include "app/main_window.h"
#include "config/captures_for_copy.h"
#include "config/waves_of_core.h"
#include "debugging/page/design_debugging.h"
#include "foundation/hand_over.h"
#include "foundation/logging/user_feedback.h"
#include "foundation/post_work.h"
#include "foundation/widgets/zem_progress_dialog.h"
#include "foundation/work_stop.h"

#include <QCoreApplication>
#include <QFileInfo>
#include <thread>

using namespace std::chrono_literals;

static QString Text(const char *text) { return QCoreApplication::translate("MainWindow", text); }

/// False when the user gave up waiting for it, or the program ends.
static bool CopyWithProgress(CapturesForCopy &captures, QString &problem, MainWindow *window)
{
    ZemProgressDialog progress(Text("Copying the captures..."), Text("Abort"), 0, 100, window);
    progress.setWindowModality(Qt::ApplicationModal);
    const HandOver done;
    std::jthread copying([&](const std::stop_token &stop) {
        DoStoppable(stop, [&] {
            problem = captures.Copy([&](int percent) {
                PostWork(&progress, [&progress, percent] { progress.setValue(percent); });
            });
        });
        done.MarkDone();
    });
    QObject::connect(&progress, &ZemProgressDialog::canceled, [&] { copying.request_stop(); });
    QObject::connect(window, &MainWindow::Closed, &progress, [&] { copying.request_stop(); });
    if (!done.WaitFor(500ms)) {
        progress.show();
        done.Wait(WaitEvents::All);
    }
    return !copying.get_stop_token().stop_requested();
}

/// Whether there is one.
static bool TellProblem(const QString &problem)
{
    if (!problem.isEmpty())
        emit UserFeedback::GetInstance()->ShowDialogMessage(
            "Project file error", Text("The captures could not be copied.") + '\n' + problem,
            UserFeedback::Critical, true);
    return !problem.isEmpty();
}

static int SaveCopy(CurrentProject &project, const QString &path, MainAppCfgDB::ForeignFile foreignFile,
                    MainWindow *window)
{
    const QString former = project.FilePath();
    PlanAndCores &states = project.Cfg()->States();
    CapturesForCopy captures(path);
    QString problem;
    while (captures.Choose(states)) {
        if (!CopyWithProgress(captures, problem, window) || project.FilePath() != former ||
            TellProblem(problem))
            return MainAppCfgDB::NotWritten;
    }
    captures.Refer(states);
    if (const int result = project.Save(path, foreignFile); result != 0) {
        captures.ReferBack(states);
        return result;
    }
    captures.Keep();
    // Usual names may lead to those of a former copy.
    for (const StoredCapture &replaced : CapturesOf(states, path))
        UnlinkUsualNames(path, PlaceOf(replaced.file));
    for (const CfgDBWaveViewer *const waves : states.Debugged().designDebugging.WaveViewers()) {
        if (waves->IsCapture() && !waves->IsOutdated())
            LinkUsualNames(path, waves->SdfFile());
    }
    if (std::ranges::any_of(states.Debugged().designDebugging.WaveViewers(), &CfgDBWaveViewer::IsRemoteFile))
        emit UserFeedback::GetInstance()->ShowLogMessage(
            Text("The waves on the Vantel belong to both projects now: the next capture of either replaces "
                 "them."),
            LogMessage::Warning);
    return 0;
}

int SaveWithCaptures(CurrentProject &project, const QString &path, MainAppCfgDB::ForeignFile foreignFile,
                     DesignDebugging &page, MainWindow *window)
{
    const auto name = [](const QFileInfo &file) { return file.path() + '/' + file.completeBaseName(); };
    if (project.FilePath().isEmpty() || name(QFileInfo(project.FilePath())) == name(QFileInfo(path)))
        return project.Save(path, foreignFile);
    int result = 0;
    page.WithWavesClosed([&] { result = SaveCopy(project, path, foreignFile, window); });
    return result;
}
