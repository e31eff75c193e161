#include "app/main_window.h"
#include "appliance/probeserver/local_server.h"
#include "foundation/app_version.h"
#include "foundation/system/termination_request.h"
#include "foundation/widgets/application.h"
#include "foundation/widgets/default_styles.h"
#include "foundation/widgets/log_window.h"
#include "foundation/widgets/zem_msg_box.h"
#include "fpga/catalogue/fpga_db.h"

#include <cstdio>
#include <cstdlib>
#include <QScreen>

static bool started = false;

/// Qt's own complaints are for its developers, and qDebug() is for ours. A fatal message before the start
/// means that there is no screen.
static void myMessageOutput(QtMsgType type, const QMessageLogContext &, const QString &text)
{
    if (type == QtDebugMsg || (type == QtFatalMsg && started))
        fprintf(stderr, "%s\n", qPrintable(text));
    else if (type == QtFatalMsg)
        fputs("ZembrelDashboard can't open its window: there is no display. "
              "Without one, start it with -ui_mode headless.\n",
              stderr);
    if (type == QtFatalMsg)
        std::_Exit(EXIT_FAILURE);
}

static bool ValidFpgaDb()
{
    if (QFile::exists(FpgaDbIndexFile()) || QFile::exists(FpgaDbCompressed()))
        return true;
    ZemMsgBox::critical(nullptr, "Application Corrupted",
                        QString("FPGA database components are missing.\nPlease re-install %1.").arg(appName));
    return false;
}

static void PlaceInTheMiddle(QWidget &window)
{
    const QScreen *screen = QGuiApplication::primaryScreen();
    if (!screen)
        return;
    QRect geometry({}, window.size());
    geometry.moveCenter(screen->availableGeometry().center());
    window.setGeometry(geometry.intersected(RoomForWindow(*screen)));
}

int main(int argc, char *argv[])
{
    QStringList words;
    for (int i = 0; i < argc; ++i)
        words += QString::fromLocal8Bit(argv[i]);
    const MainAppArgParser arguments(words);
    fputs(qPrintable(arguments.Output()), stdout);
    if (!arguments.ErrorText().isEmpty())
        fprintf(stderr, "%s\n", qPrintable(arguments.ErrorText()));
    if (arguments.Quit())
        return EXIT_SUCCESS;
    if (arguments.Refused())
        return EXIT_FAILURE;

    qInstallMessageHandler(myMessageOutput);
    if (!arguments.ShowsWindow())
        qputenv("QT_QPA_PLATFORM", "offscreen");
    Application application(argc, argv);
    started = true;
    const TerminationRequest termination;
    application.setApplicationName(appName);
    application.setWindowIcon(QIcon(":/images/ZembrelRuvir-PC-Icon.png"));
    application.setQuitOnLastWindowClosed(false); // a message box may come before the window
    SetApplicationLook();
    WorkFor::SetBoxes(arguments.ShowsDialogs());
    // What boxes would say while they are off is for whoever started the program.
    QObject::connect(ZemMsgBox::GetInstance(), &ZemMsgBox::MessageChannel,
                     [](const QString &text) { fprintf(stderr, "%s\n", qPrintable(text)); });

    if (!ValidFpgaDb())
        return EXIT_FAILURE;
    LogWindow log; // before anything that may have something to say
    FpgaDb::GetInstance()->ReadFpgaDb(FpgaDbIndexFile());

    LocalServer::ChooseAddress();
    CurrentProject project;
    project.Cfg()->SetLocalServer(true);
    Neighbours neighbours(project);
    MainWindow window(project, log, neighbours, arguments);
    PlaceInTheMiddle(window);
    QObject::connect(&window, &MainWindow::Closed, &application, &QCoreApplication::exit);
    QObject::connect(&termination, &TerminationRequest::Received, &window, &MainWindow::EndUnasked);
    return application.exec();
}
