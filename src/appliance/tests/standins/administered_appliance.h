#pragma once

#include "appliance/admin/admin_windows.h"
#include "applianceclient/tests/standins/client_user.h"
#include "foundation/tests/standins/waiting.h"

#include <QFileDialog>
#include <QLineEdit>
#include <QTest>

/// A simulated appliance with the accounts "ann", an administrator, and "bob", and a client that knows only
/// it.
struct AdministeredAppliance {
    AdministeredAppliance() { FillInAdminWindows(*user.client); }

    static QList<ZpServerProcess::Account> Accounts() { return {{"ann", "secret", true}, {"bob", "word"}}; }

    template <typename Window>
    void ReadLog(Window &window)
    {
        QObject::connect(&window, &Window::Log, user.client.get(), &VantelClient::Log);
    }
    bool Logged(const QString &part) const { return user.log.join('\n').contains(part); }

    const bool forgotten = QFile::remove(VtCfg::CfgFile());
    ZpServerProcess server{Accounts(), {"--appliance", "--trace", "--name", "First"}};
    ClientUser user;
    VtCfgLink *link = user.Add(server);
};
