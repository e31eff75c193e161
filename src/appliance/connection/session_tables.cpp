#include "appliance/connection/session_tables.h"

#include "appliance/connection/chosen_project_file.h"
#include "appliance/connection/context_menus.h"
#include "appliance/connection/project_file_widget.h"
#include "appliance/row_table.h"
#include "applianceclient/records/vt_cfg_vantel.h"

enum SessionColumn { Free = 4, Connected, State, SessionMenu };
static constexpr int projectFileColumn = 6;

using Connectors = QList<VtCfgLogicalUnit::ConnectorId>;

static QStringList SlotAndConnector(const Connectors &connectors)
{
    if (connectors.size() != 1)
        return {"?", "?"};
    return {QString::number(connectors[0].slotNr), QString::number(connectors[0].connectorNr)};
}

static QStringList SlotAndConnector(const VtCfgSession &session)
{
    const VtCfgLogicalUnit *const unit = session.LogicalUnitByIndex(0);
    return SlotAndConnector(unit ? unit->getConnectorIds().mid(0, 1) : Connectors());
}

static QString StateText(const VtCfgSession &session, bool usedByThisClient)
{
    const VtCfgSessionState &state = session.getState();
    if (!session.getIsFunctional())
        return session.getStatusMessage();
    if (usedByThisClient)
        return SessionTables::tr("User %1 is connected from this client.").arg(state.getUser());
    if (state.getInUse())
        return SessionTables::tr("User %1 connected from client %2.")
            .arg(state.getUser(), state.getClientName());
    return SessionTables::tr("Session ready to be used.");
}

SessionTables::SessionTables(const VtCmdEmit &send, QWidget *panel) : QObject(panel), send(send)
{
    sessionsTable = RowTable(panel, "vantelSessions_tableWidget",
                             {{tr("UUID"), 50},
                              {tr("Name"), 100},
                              {tr("Slot"), 50},
                              {tr("Connector"), 50},
                              {tr("Free"), 100, true},
                              {tr("Connected"), 100, true},
                              {tr("State"), 250},
                              {{}, 50, true}});
    unitsTable = RowTable(panel, "logicalUnits_tableWidget",
                          {{tr("UUID"), 100},
                           {tr("Name"), 100},
                           {tr("Memory"), 50},
                           {tr("Capture Units"), 50},
                           {tr("Slot"), 50},
                           {tr("Connector"), 50},
                           {tr("Project File"), 250},
                           {{}, 50, true}});
    connect(sessionsTable, &QTableWidget::currentCellChanged, this, &SessionTables::SelectSession);
    connect(sessionsTable, &QTableWidget::cellClicked, this, [this](int row, int column) {
        if (column == SessionMenu)
            ShowSessionMenu(row);
    });
}

VtCfgSession *SessionTables::Session(quint32 id) const
{
    return link && link->getVantelConnected() ? link->getCfgVantel()->SessionByUuid(id) : nullptr;
}

void SessionTables::Show(VtCfgLink *shownLink)
{
    if (std::exchange(link, shownLink) != shownLink)
        selectedId = link ? link->getSessionId() : 0;
    PopulateSessionsTable();
    SelectSession(sessionsTable->currentRow());
}

void SessionTables::PopulateSessionsTable()
{
    QList<VtCfgSession *> sessions;
    if (link && link->getVantelConnected())
        sessions = link->getCfgVantel()->getSessions();
    // By the text of the slot. The records change their order while they are refreshed.
    std::ranges::sort(sessions, {}, [](const VtCfgSession *session) {
        return std::pair(SlotAndConnector(*session).first(), session->getUuid());
    });

    const QSignalBlocker notByTheUser(sessionsTable);
    sessionsTable->setRowCount(int(sessions.size()));
    sessionIds.clear();
    for (const VtCfgSession *session : sessions) {
        SetSessionItem(int(sessionIds.size()), *session);
        sessionIds += session->getUuid();
    }
    SelectRow(*sessionsTable, qMax(0, int(sessionIds.indexOf(selectedId))));
}

void SessionTables::SetSessionItem(int row, const VtCfgSession &session)
{
    const bool usedByThisClient = session.getState().IsOwn();
    SetTexts(*sessionsTable, row,
             QStringList{QString::number(session.getUuid()), session.getName()} + SlotAndConnector(session));
    SetLamp(*sessionsTable, row, Free,
            session.getIsFunctional() ? GreenIf(!session.getState().getInUse()) : Lamp::Error);
    SetLamp(*sessionsTable, row, Connected, GreenIf(usedByThisClient));
    sessionsTable->SetText(row, State, StateText(session, usedByThisClient));
    SetGear(*sessionsTable, row);
}

void SessionTables::SelectSession(int row)
{
    if (row >= 0 && row < sessionIds.size()) {
        selectedId = sessionIds[row];
        const VtCfgLock lock;
        if (!link->getSessionConnected()) // else the id names the session that the link holds
            link->setSessionId(selectedId);
    }
    PopulateLogicalUnitsTable();
}

void SessionTables::ShowSessionMenu(int row)
{
    const VtCfgSession *const session = Session(sessionIds.value(row));
    if (!session)
        return;
    SessionContextMenu(send, link, session, sessionsTable).exec(QCursor::pos());
}

void SessionTables::PopulateLogicalUnitsTable()
{
    const VtCfgSession *const session = Session(selectedId);
    const QList<VtCfgLogicalUnit *> units =
        session ? session->getLogicalUnits() : QList<VtCfgLogicalUnit *>();
    unitsTable->setRowCount(int(units.size()));
    for (int row = 0; row < units.size(); ++row)
        SetLogicalUnitsItem(row, *session, *units[row]);
}

void SessionTables::SetLogicalUnitsItem(int row, const VtCfgSession &session, const VtCfgLogicalUnit &unit)
{
    const auto known = [](quint32 number) { return number ? QString::number(number) : "?"; };
    SetTexts(*unitsTable, row,
             QStringList{QString::number(unit.getUuid()), unit.getName(), known(unit.getMemory()),
                         known(quint32(unit.CaptureUnitCount()))} +
                 SlotAndConnector(unit.getConnectorIds()));
    SetGear(*unitsTable, row);

    auto *file = qobject_cast<ProjectFileWidget *>(unitsTable->cellWidget(row, projectFileColumn));
    if (!file) {
        file = new ProjectFileWidget(unitsTable);
        connect(file, &ProjectFileWidget::ProjectFileChanged, this, &SessionTables::ProjectFileChanged);
        unitsTable->setCellWidget(row, projectFileColumn, file);
    }
    const QString chosen = ChosenProjectFile(session, unit);
    file->setUuid(unit.getUuid());
    file->setSelectable(session.LogicalUnitCount() > 1);
    file->setFileName(chosen.isEmpty() ? defaultProjectFile : chosen);
}

/// Each appliance numbers its own units.
void SessionTables::ProjectFileChanged(quint32 unitId, const QString &fileName)
{
    const VtCfgSession *const session = Session(selectedId);
    if (VtCfgLogicalUnit *unit = session ? session->LogicalUnitByUuid(unitId) : nullptr)
        unit->setProjectFileName(fileName);
}
