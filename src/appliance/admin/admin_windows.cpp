#include "appliance/admin/admin_windows.h"

#include "appliance/admin/admin_panel.h"
#include "appliance/remotefiles/remote_file_browser_ui.h"
#include "applianceclient/engine/vt_cmd_handler_main_gui_worker.h"
#include "applianceclient/vantel_client.h"

#include <QApplication>

void FillInAdminWindows(VantelClient &client)
{
    using Relay = VtCmdHandlerMainGuiWorker;
    client.getWindows().adminPanel = [&client](VtCfgLink *link, Relay &relay) {
        AdminPanel panel(link, client.getShutDownToken());
        QObject::connect(&panel, &AdminPanel::VtCmdSignal, &relay, &Relay::VtCmdSlot);
        QObject::connect(&panel, &AdminPanel::Log, &relay, &Relay::Log);
        panel.exec();
        link->EndAdministration();
    };
    client.getWindows().copyWithProgress = [&client](VtCfgLink *link, const QString &remotePath,
                                                     const QString &folder, bool &cancelled) {
        Relay relay(&client, link);
        RemoteFileBrowserUi browser(QApplication::activeModalWidget()); // never shown
        QObject::connect(&browser, &RemoteFileBrowserUi::VtCmdSignal, &relay, &Relay::VtCmdSlot);
        return browser.DownloadFile(remotePath, folder, false, cancelled);
    };
}
