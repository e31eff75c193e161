// What the way to the capture hardware costs at the start, and whether the connection panel and the main
// window stay alive while it hangs. Each start is a new process, with new settings and a server of its own.
// Wanted: the window within 1 s, and at most a tenth later than without an interface; "Valid IP" for the
// example within 1.5 s; no pause of panel or window above 100 ms.

#include "app/main_window.h"
#include "appliance/connection/vantel_connection_ui.h"
#include "appliance/vantel_client_intf.h"
#include "debugging/settings/capture_settings_widget.h"
#include "foundation/settings/app_volatile_settings.h"
#include "foundation/tests/standins/impatient_user.h"
#include "foundation/tests/standins/test_files.h"
#include "foundation/tests/standins/zp_server_process.h"
#include "foundation/widgets/default_styles.h"
#include "foundation/widgets/log_window.h"
#include "fpga/catalogue/fpga_db.h"

#include <benchmark/benchmark.h>
#include <csignal>
#include <QApplication>
#include <QElapsedTimer>
#include <QLineEdit>
#include <QTimer>

/// What a window without an interface would be spared: its making, and its first events.
static int StartInterfaceAlone()
{
    SetApplicationLook();
    CurrentProject project;
    project.Cfg()->SetLocalServer(true);
    QElapsedTimer clock;
    clock.start();
    VantelClientIntf intf(true);
    const VantelConnection connection(project.Cfg(), &intf);
    QCoreApplication::processEvents();
    printf("%f\n", double(clock.nsecsElapsed()) / 1e6);
    fflush(stdout);
    return 0;
}

/// As the program starts. Prints a line when the goal is reached: "window" or "valid".
static int StartUntil(const QString &goal, const QString &projectFile)
{
    SetApplicationLook();
    LogWindow log;
    FpgaDb::GetInstance()->ReadFpgaDb(FpgaDbIndexFile());
    CurrentProject project;
    project.Cfg()->SetLocalServer(true);
    const QStringList words = goal == "valid" ? QStringList{"bench", "-project", projectFile} : QStringList();
    Neighbours neighbours(project);
    MainWindow window(project, log, neighbours, MainAppArgParser(words));
    const auto reached = [&] {
        return goal == "valid" ? AppVolatileSettings::GetInstance()->Value(VolatileKeys::IpValidId)
                               : window.isVisible();
    };
    while (!reached())
        QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
    window.repaint();
    puts("reached");
    fflush(stdout);
    return 0;
}

static double MillisecondsUntil(const QString &goal)
{
    const QTemporaryDir home;
    QFile::copy(ExampleProject(), home.filePath("example.vpf"));
    qputenv("XDG_CONFIG_HOME", home.filePath("config").toLocal8Bit());
    qputenv("XDG_DATA_HOME", home.filePath("data").toLocal8Bit());
    qputenv(ProbeServer::addressVariable, ZpServerProcess::RandomAddress().toLatin1());
    QElapsedTimer clock;
    clock.start();
    QProcess program;
    program.start(QCoreApplication::applicationFilePath(), {"--until", goal, home.filePath("example.vpf")});
    program.waitForReadyRead();
    const double time = double(clock.nsecsElapsed()) / 1e6;
    program.waitForFinished();
    const QByteArray line = program.readAllStandardOutput().trimmed();
    if (line.isEmpty())
        qFatal("The start didn't come as far as \"%s\".", qPrintable(goal));
    return goal == "interface" ? line.toDouble() : time;
}

static void Start(benchmark::State &state)
{
    QMap<QString, QList<double>> times;
    for (auto _ : state) {
        for (const char *goal : {"interface", "window", "valid"})
            times[goal] += MillisecondsUntil(goal);
    }
    const auto median = [&](const char *goal) {
        std::ranges::sort(times[goal]);
        return times[goal][times[goal].size() / 2];
    };
    state.counters["window_ms"] = median("window");
    state.counters["against_no_interface"] = median("window") / (median("window") - median("interface"));
    state.counters["valid_ip_ms"] = median("valid");
}
BENCHMARK(Start)->Iterations(11)->Unit(benchmark::kMillisecond);

/// In milliseconds, while the GUI thread delivers events.
static double LongestPauseDuring(const std::function<void()> &work)
{
    qint64 longest = 0;
    QElapsedTimer pause;
    QTimer pulse;
    QObject::connect(&pulse, &QTimer::timeout, [&] { longest = std::max(longest, pause.restart()); });
    pulse.start(5);
    pause.start();
    work();
    return double(longest);
}

static void PanelWithHangingAppliance(benchmark::State &state)
{
    const QTemporaryDir home;
    qputenv("XDG_DATA_HOME", home.path().toLocal8Bit());
    ZpServerProcess appliance({{"ann", "secret"}}, {"--appliance"});
    VantelClient client;
    client.VantelAdd(QHostAddress(appliance.getAddress()));
    client.DiscoverServers(false, false);
    VtCfgLink *const link = client.getVtCfg()->GetVantel(0)->getLinks().first();
    link->setUserName("ann");
    link->setPassword(ZpServerProcess::Digest("secret"));
    if (client.ConnectUser(link).HasError())
        return state.SkipWithError("The login failed.");

    SetApplicationLook();
    VantelConnectionUi panel(client);
    panel.resize(1200, 800);
    panel.show();
    HandOver().WaitFor(std::chrono::milliseconds(500));
    kill(pid_t(appliance.getProcess().processId()), SIGSTOP);

    state.counters["longest_pause_ms"] = LongestPauseDuring([&] {
        for (auto _ : state) {
            HandOver().WaitFor(std::chrono::seconds(7));
            panel.hide(); // showing it starts a scan
            panel.show();
        }
    });
    appliance.Kill();
}
BENCHMARK(PanelWithHangingAppliance)->Iterations(2)->Unit(benchmark::kSecond);

/// An engineer types settings of a capture, and then runs it.
static void WindowWithHangingServer(benchmark::State &state)
{
    const QTemporaryDir home;
    const QString projectFile = home.filePath("example.vpf");
    QFile::copy(ExampleProject(), projectFile);
    qputenv("XDG_DATA_HOME", home.path().toLocal8Bit());
    ZpServerProcess server({}, {}, ProbeServer::Folder());
    qputenv(ProbeServer::addressVariable, server.getAddress().toLatin1());

    SetApplicationLook();
    LogWindow log;
    FpgaDb::GetInstance()->ReadFpgaDb(FpgaDbIndexFile());
    CurrentProject project;
    project.Cfg()->SetLocalServer(true);
    Neighbours neighbours(project);
    MainWindow window(project, log, neighbours, MainAppArgParser({"bench", "-project", projectFile}));
    const auto *const valid = AppVolatileSettings::GetInstance();
    while (!valid->Value(VolatileKeys::IpValidId))
        QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
    CaptureSettingsWidget &panel = *window.findChild<CaptureSettingsWidget *>();
    panel.WaitForRanges();
    kill(pid_t(server.getProcess().processId()), SIGSTOP);

    state.counters["longest_pause_ms"] = LongestPauseDuring([&] {
        for (auto _ : state) {
            auto *const field = panel.findChild<QLineEdit *>("numberOfSegments_lineEdit");
            field->setText("3");
            emit field->editingFinished();
            HandOver().WaitFor(std::chrono::seconds(3));
            const ImpatientUser user;
            panel.StartCapture();
        }
    });
    server.Kill();
}
BENCHMARK(WindowWithHangingServer)->Iterations(2)->Unit(benchmark::kSecond);

int main(int argc, char *argv[])
{
    qputenv("QT_QPA_PLATFORM", "offscreen");
    QApplication application(argc, argv);
    application.setApplicationName(appName);
    if (const QStringList words = application.arguments(); words.value(1) == "--until")
        return words.value(2) == "interface" ? StartInterfaceAlone()
                                             : StartUntil(words.value(2), words.value(3));
    benchmark::Initialize(&argc, argv);
    benchmark::RunSpecifiedBenchmarks();
}
