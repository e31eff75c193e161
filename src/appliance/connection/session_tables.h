#pragma once

#include "applianceclient/commands/vt_cmd.h"

#include <QObject>

class VtCfgLogicalUnit;
class VtCfgSession;
class ZemTableWidget;

/// The lower two tables of the connection panel: the sessions of one appliance, and the logical units of the
/// selected session with their project files.
class SessionTables : public QObject
{
    Q_OBJECT

public:
    /// The panel owns the tables and lays them out.
    SessionTables(const VtCmdEmit &send, QWidget *panel);

    ZemTableWidget *SessionsTable() const { return sessionsTable; }
    ZemTableWidget *LogicalUnitsTable() const { return unitsTable; }

    /// What a logical unit gets unless the user chooses another file.
    void setDefaultProjectFile(const QString &path) { defaultProjectFile = path; }
    /// Draws both tables as the records are now; empty for null, and for a link that isn't logged in. While
    /// the link stays the same, so does the selected session.
    void Show(VtCfgLink *shownLink);

private:
    void PopulateSessionsTable();
    void SetSessionItem(int row, const VtCfgSession &session);
    void SelectSession(int row);
    void ShowSessionMenu(int row);
    void PopulateLogicalUnitsTable();
    void SetLogicalUnitsItem(int row, const VtCfgSession &session, const VtCfgLogicalUnit &unit);
    void ProjectFileChanged(quint32 unitId, const QString &fileName);
    /// Null when the appliance has none of that id.
    VtCfgSession *Session(quint32 id) const;

    const VtCmdEmit send;
    QString defaultProjectFile;
    VtCfgLink *link = nullptr;
    QList<quint32> sessionIds; // by row
    quint32 selectedId = 0;
    ZemTableWidget *sessionsTable;
    ZemTableWidget *unitsTable;
};
