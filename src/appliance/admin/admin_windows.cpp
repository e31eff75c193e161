#include "appliance/admin/admin_windows.h"

#include "appliance/admin/admin_panel.h"
#include "appliance/remotefiles/remote_file_browser_ui.h"
#include "applianceclient/vantel_client.h"

#include <QApplication>

void FillInAdminWindows(VantelClient &client)
{
    client.getWindows().adminPanel = [&client](VtCfgLink *link) {
        AdminPanel panel(client.Emitter(), link, client.getShutDownToken());
        QObject::connect(&panel, &AdminPanel::Log, &client, &VantelClient::Log);
        panel.exec();
        link->EndAdministration();
    };
    client.getWindows().copyWithProgress = [&client](VtCfgLink *link, const QString &remotePath,
                                                     const QString &folder, bool &cancelled) {
        RemoteFileBrowserUi browser(client.Emitter(), link, QApplication::activeModalWidget()); // never shown
        return browser.DownloadFile(remotePath, folder, false, cancelled);
    };
}
