// The main window without the local probe server, and two simulated appliances to connect it to.

#include "app/main_window.h"
#include "applianceclient/vantel_client.h"
#include "foundation/system/termination_request.h"
#include "foundation/tests/standins/zp_server_process.h"
#include "foundation/widgets/application.h"
#include "foundation/widgets/default_styles.h"
#include "foundation/widgets/log_window.h"
#include "fpga/catalogue/fpga_db.h"

#include <cstdio>
#include <QMenu>
#include <QScreen>

static QString DrawPassword()
{
    return QString::number(QRandomGenerator::system()->generate64(), 36).right(8);
}

/// Those that the program hides, or has in no menu.
static void OfferAllActions(MainWindow &window)
{
    auto *tools = window.findChild<QMenu *>("menuTools");
    tools->addSeparator();
    for (const char *name : {"action_Settings", "action_Browse_Remote_Files", "action_Emergency",
                             "action_Firmware_Update", "action_Ibert_Mode"}) {
        if (auto *action = window.findChild<QAction *>(name)) {
            action->setVisible(true);
            tools->addAction(action);
        }
    }
}

int main(int argc, char *argv[])
{
    const QTemporaryDir settings;
    qputenv("XDG_CONFIG_HOME", settings.filePath("config").toLocal8Bit());
    qputenv("XDG_CONFIG_DIRS", settings.filePath("config").toLocal8Bit());
    qputenv("XDG_DATA_HOME", settings.filePath("data").toLocal8Bit());
    Application application(argc, argv);
    const TerminationRequest termination;
    application.setApplicationName(appName);
    SetApplicationLook();

    const QList<ZpServerProcess::Account> accounts{{"admin", DrawPassword(), true}, {"user", DrawPassword()}};
    ZpServerProcess first(accounts, {"--appliance", "--name", "Simulated Vantel 1"});
    ZpServerProcess second(accounts, {"--appliance", "--name", "Simulated Vantel 2"});
    for (ZpServerProcess *appliance : {&first, &second}) {
        if (!appliance->IsReady()) {
            fputs("A simulated appliance didn't start.\n", stderr);
            return EXIT_FAILURE;
        }
        printf("Appliance at %s (process %lld)\n", qPrintable(appliance->getAddress()),
               appliance->getProcess().processId());
    }
    for (const ZpServerProcess::Account &account : accounts)
        printf("Account %s, password %s\n", qPrintable(account.name), qPrintable(account.password));
    fflush(stdout);

    LogWindow log;
    FpgaDb::GetInstance()->ReadFpgaDb(FpgaDbIndexFile());
    CurrentProject project;
    Neighbours neighbours(project);
    for (const ZpServerProcess *appliance : {&first, &second})
        neighbours.vantelIntf.getVantelClient()->VantelAdd(QHostAddress(appliance->getAddress()));
    MainWindow window(project, log, neighbours, MainAppArgParser(application.arguments()));
    OfferAllActions(window);
    window.resize(window.size().boundedTo(window.screen()->availableSize() * 0.95));
    QObject::connect(&window, &MainWindow::Closed, &application, &QCoreApplication::exit);
    QObject::connect(&termination, &TerminationRequest::Received, &window, &MainWindow::EndUnasked);
    return application.exec();
}
