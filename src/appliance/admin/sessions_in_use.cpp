#include "appliance/admin/sessions_in_use.h"

#include "appliance/admin/admin_page.h"
#include "appliance/issue_cmd.h"
#include "applianceclient/commands/vt_cmd_session.h"
#include "applianceclient/records/vt_cfg_vantel.h"

QString SessionsInUse(const VtCmdEmit &send, VtCfgLink *link)
{
    const auto read = [&] {
        auto *command = new VtCmdSessionsInfoForVantel;
        command->setCfgVantel(link->getCfgVantel());
        return !RunCmd(send, command).HasError();
    };
    if (!link->getVantelConnected() || !read()) // a former update has logged the administrator out
        return AdminPage::tr("Which sessions are in use can't be read.");

    QStringList inUse;
    const VtCfgLock lock;
    for (const VtCfgSession *session : link->getCfgVantel()->getSessions()) {
        const VtCfgSessionState &state = session->getState();
        if (state.getInUse())
            inUse += AdminPage::tr("Session '%1', used by %2 on %3")
                         .arg(session->getName(), state.getUser(), state.getClientName());
    }
    return inUse.isEmpty()
               ? AdminPage::tr("No session is in use.")
               : AdminPage::tr("These sessions lose what they are doing:") + '\n' + inUse.join('\n');
}
