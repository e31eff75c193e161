#include "appliance/admin/admin_vantel_sessions_widget.h"

#include "appliance/admin/edit_session_dialog.h"
#include "appliance/form_parts.h"
#include "appliance/issue_cmd.h"
#include "appliance/row_table.h"
#include "applianceclient/commands/vt_cmd_session.h"
#include "applianceclient/records/vt_cfg_vantel.h"
#include "capturetypes/zem_err_codes.h"
#include "foundation/widgets/zem_msg_box.h"

namespace
{

enum Column { Uuid, Name, Slot, Connector, InUse, State, User, Guest };
using ConnectorId = VtCfgLogicalUnit::ConnectorId;

std::optional<ConnectorId> FirstConnector(const VtCfgSession &session)
{
    const VtCfgLogicalUnit *unit = session.LogicalUnitByIndex(0);
    const QList<ConnectorId> connectors = unit ? unit->getConnectorIds() : QList<ConnectorId>();
    return connectors.isEmpty() ? std::nullopt : std::optional(connectors.first());
}

QString SlotText(const VtCfgSession *session)
{
    const std::optional<ConnectorId> connector = FirstConnector(*session);
    return connector ? QString::number(connector->slotNr) : "-";
}

void SetSessionItem(ZemTableWidget &table, int row, const VtCfgSession &session)
{
    const VtCfgSessionState &state = session.getState();
    const auto whileInUse = [&](const QString &name) -> QString {
        return !state.getInUse() ? "-" : name.isEmpty() ? "?" : name;
    };
    const std::optional<ConnectorId> connector = FirstConnector(session);
    SetTexts(table, row,
             {QString::number(session.getUuid()),
              session.getName(),
              SlotText(&session),
              connector ? QString::number(connector->connectorNr) : "-",
              {},
              session.getStatusMessage(),
              whileInUse(state.getUser()),
              whileInUse(state.getClientName())});
    SetLamp(table, row, InUse, session.getIsFunctional() ? GreenIf(state.getInUse()) : Lamp::Error);
}

} // namespace

AdminVantelSessionsWidget::AdminVantelSessionsWidget(const VtCmdEmit &send, VtCfgLink *link, QWidget *parent)
    : AdminPage("AdminVantelSessionsWidget", tr("Sessions"), send, link, parent)
{
    using Self = AdminVantelSessionsWidget;
    QHBoxLayout *buttons = AddRow();
    const auto add = [&](const char *name, const QString &text, void (Self::*act)(VtCfgSession &)) {
        AddButton(buttons, this, name, text, [this, act] {
            if (VtCfgSession *session = CurrentSession())
                (this->*act)(*session);
            else if (table->currentRow() >= 0) // another reader has found it gone
                PopulateTableFromVantel();
        });
    };
    add("cloneSession_pushButton", tr("Clone Session"), &Self::CloneSession);
    add("removeSession_pushButton", tr("Remove Session"), &Self::RemoveSession);
    buttons->addSpacing(10);
    add("editSession_pushButton", tr("Edit Session"), &Self::EditSession);
    buttons->addSpacing(10);
    add("closeGuestConnection_pushButton", tr("Close Guest Connection"), &Self::CloseGuestConnection);
    buttons->addStretch();
    table = RowTable(this, "sessions_tableWidget",
                     {{tr("UUID"), 100},
                      {tr("Name"), 100},
                      {tr("Slot"), 75},
                      {tr("Connector"), 75},
                      {tr("In Use"), 75},
                      {tr("State"), 100},
                      {tr("User"), 100},
                      {tr("Guest"), 100}});
    AddBody(table);
}

ZemRes AdminVantelSessionsWidget::Issue(VtCmdVantel *command)
{
    command->setCfgLink(link);
    return RunCmd(send, command);
}

VtCfgSession *AdminVantelSessionsWidget::CurrentSession() const
{
    const QTableWidgetItem *uuid = table->item(table->currentRow(), Uuid);
    return uuid ? link->getCfgVantel()->SessionByUuid(uuid->text().toUInt()) : nullptr;
}

void AdminVantelSessionsWidget::PopulateTableFromVantel()
{
    if (!isVisible()) // the panel was closed meanwhile
        return;
    if (!link->getVantelConnected())
        table->setRowCount(0); // and the read tells why
    if (ReadSessions())
        FillTable();
    SelectRow(*table, 0);
}

bool AdminVantelSessionsWidget::ReadSessions()
{
    VtCfgVantel &vantel = *link->getCfgVantel();
    const auto failed = [&](VtCmdVantel *command, const QString &text) {
        const ZemRes result = Issue(command);
        if (result.HasError() && !ZemErrCodes::IsGivenUp(result))
            emit Log(text.arg(vantel.getName()), ZemLog::CriticalError, isVisible());
        return result.HasError();
    };
    int count = 0;
    auto *readCount = new VtCmdSessionCount;
    readCount->setCount(&count);
    if (failed(readCount, tr("Failed read the number of sessions from the vantel %1.")))
        return false;

    std::vector<std::unique_ptr<VtCfgSession>> sessions;
    for (int index = 0; index < count; ++index) {
        auto *read = new VtCmdSessionGetInfo;
        read->setByIndex(true);
        read->setIndex(quint32(index));
        read->setVtCfgSession(sessions.emplace_back(std::make_unique<VtCfgSession>()).get());
        if (failed(read, tr("Failed read the session information from the vantel %1.")))
            return false;
    }

    const VtCfgLock lock;
    QList<quint32> listed;
    for (std::unique_ptr<VtCfgSession> &session : sessions)
        listed += vantel.UpdateSessionInfo(std::move(session))->getUuid();
    vantel.RemoveObsoleteSessions(listed);
    return true;
}

void AdminVantelSessionsWidget::FillTable()
{
    QList<VtCfgSession *> sessions = link->getCfgVantel()->getSessions();
    std::ranges::stable_sort(sessions, {}, SlotText);
    table->setRowCount(int(sessions.size()));
    for (int row = 0; row < sessions.size(); ++row)
        SetSessionItem(*table, row, *sessions[row]);
}

void AdminVantelSessionsWidget::CloneSession(VtCfgSession &session)
{
    VtCfgSession clone = session;
    clone.getState() = {};
    EditSessionDialog dialog(send, EditSessionDialog::Add, link, &clone, this);
    dialog.exec();
    PopulateTableFromVantel();
}

void AdminVantelSessionsWidget::EditSession(VtCfgSession &session)
{
    EditSessionDialog dialog(send, EditSessionDialog::Edit, link, &session, this);
    dialog.exec();
    table->SetText(table->currentRow(), Name, session.getName());
}

/// Each connector must keep a session.
bool AdminVantelSessionsWidget::RemoveSessionAllowed(const VtCfgSession &session) const
{
    const std::optional<ConnectorId> own = FirstConnector(session);
    if (!own)
        return true;
    int users = 0;
    for (const VtCfgSession *other : link->getCfgVantel()->getSessions())
        for (const VtCfgLogicalUnit *unit : other->getLogicalUnits())
            for (const ConnectorId connector : unit->getConnectorIds())
                users += connector.slotNr == own->slotNr && connector.connectorNr == own->connectorNr;
    return users > 1;
}

void AdminVantelSessionsWidget::RemoveSession(VtCfgSession &session)
{
    if (!RemoveSessionAllowed(session)) {
        ZemMsgBox::warning(this, tr("Session '%1' can not be removed.\nEvery slot / connecter pair must have "
                                    "at least one session defied.")
                                     .arg(session.getName()));
        return;
    }
    const QString question = tr("Are you sure you want to delete session '%1'?").arg(session.getName());
    if (ZemMsgBox::question(this, question) != QMessageBox::Yes)
        return;
    auto *command = new VtCmdSessionAddRemove;
    command->setRemoveSesion(true);
    command->setSession(&session);
    const ZemRes result = Issue(command);
    if (!result.HasError()) {
        link->getCfgVantel()->RemoveSession(&session);
        FillTable();
    }
    WarnIfFailed(this, result, tr("Failed to remove the session."));
    PopulateTableFromVantel();
}

void AdminVantelSessionsWidget::CloseGuestConnection(VtCfgSession &listed)
{
    const quint32 uuid = listed.getUuid();
    if (!ReadSessions() || !isVisible()) // somebody else may have the session by now
        return;
    FillTable();
    const VtCfgSession *const session = link->getCfgVantel()->SessionByUuid(uuid);
    if (!session || !session->getState().getInUse()) {
        ZemMsgBox::warning(this, tr("Sessions"),
                           tr("Session %1 can not be closed because it is not in use.").arg(uuid));
        return;
    }
    const QString question = tr("Closing a session will disconnect the guest should one still be connected.\n"
                                "Are you sure you want to proceed?");
    if (ZemMsgBox::question(this, tr("Sessions"), question) != QMessageBox::Yes)
        return;
    const int row = table->currentRow();
    auto *command = new VtCmdSessionConnection;
    command->setDisconnectForce(true);
    command->setUuid(uuid);
    WarnIfFailed(this, Issue(command), tr("Failed to close the guest's connection."));
    PopulateTableFromVantel();
    if (row < table->rowCount())
        SelectRow(*table, row);
}
