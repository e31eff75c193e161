#pragma once

#include "applianceclient/records/vt_cfg_nic.h"
#include "applianceclient/records/vt_cfg_session.h"

/// An appliance that this program knows. Lookups give the first match or null.
class VtCfgVantel
{
public:
    VtCfgVantel() = default;
    Q_DISABLE_COPY_MOVE(VtCfgVantel)

    QString getName() const { return name; }
    void setName(const QString &value) { name = value; }
    QString getSerialNr() const { return serialNr; }
    void setSerialNr(const QString &value) { serialNr = value; }
    bool getOnline() const;

    // Network interfaces and links.
    /// Without append, the interface replaces an only one that has no name, as adding by address leaves it.
    VtCfgNic *AddNic(std::unique_ptr<VtCfgNic> nic, bool append);
    std::unique_ptr<VtCfgNic> TakeNic(VtCfgNic *nic) { return nics.Take(nic); }
    void DeleteNic(VtCfgNic *nic) { nics.Drop(nic); }
    int NicCount() const { return nics.Count(); }
    QList<VtCfgNic *> getNics() const { return nics.All(); }
    void GetNics(QList<VtCfgNic *> &list) const { list += nics.All(); }
    VtCfgNic *GetNic(const QString &nicName) const;
    VtCfgNic *GetNic(const QHostAddress &address) const;
    void SortNics() { nics.Sort(NicSortCriteria); }
    static bool NicSortCriteria(const VtCfgNic *a, const VtCfgNic *b) { return a->getName() < b->getName(); }

    QList<VtCfgLink *> getLinks() const;
    void GetLinks(QList<VtCfgLink *> &list) const { list += getLinks(); }
    VtCfgLink *GetLink(const QHostAddress &address) const;
    /// An interface goes with its last link. Whether the link was found.
    bool DeleteLink(VtCfgLink *link);

    // Accounts, as last read from the appliance.
    QList<VtCfgUser *> getUsers() const { return users.All(); }
    VtCfgUser *GetUser(const QString &userName) const;
    VtCfgUser *AddUser(std::unique_ptr<VtCfgUser> account) { return users.Append(std::move(account)); }
    /// Gives full name, role and e-mail address to every account of that name.
    void UpdateUser(const VtCfgUser &account);
    void DeleteUser(const VtCfgUser &account) { users.Drop(GetUser(account.getUserName())); }
    void DeleteUsers() { users.DropAll(); }

    // Sessions.
    VtCfgSession *AddSession(std::unique_ptr<VtCfgSession> session)
    {
        return sessions.Append(std::move(session));
    }
    int SessionCount() const { return sessions.Count(); }
    QList<VtCfgSession *> getSessions() const { return sessions.All(); }
    VtCfgSession *SessionByIndex(int index) const { return sessions.At(index); }
    VtCfgSession *SessionByUuid(quint32 uuid) const;
    void RemoveSession(VtCfgSession *session) { sessions.Drop(session); }
    void DeleteSessions() { sessions.DropAll(); }
    void RemoveObsoleteSessions(const QList<quint32> &currentUuids);
    /// Lists the session last, in place of the one of its uuid, whose project file names it takes over.
    VtCfgSession *UpdateSessionInfo(std::unique_ptr<VtCfgSession> session);

    /// For each link that holds a session that session, or null where this record doesn't know it.
    QList<VtCfgSession *> ConnectedSessions() const;
    /// Whether any link does.
    bool SessionConnected() const;

    void StoreElements(QDomDocument *document, QDomElement *parent) const;
    void ReadElements(const QDomElement *element);

private:
    Guarded<QString> name;
    Guarded<QString> serialNr;
    RecordList<VtCfgNic> nics;
    RecordList<VtCfgUser> users;
    RecordList<VtCfgSession> sessions;
};
