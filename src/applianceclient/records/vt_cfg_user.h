#pragma once

#include "applianceclient/records/vt_cfg_lock.h"

#include <QString>

class QDomDocument;
class QDomElement;

/// An account of an appliance, or one that the login store remembers.
class VtCfgUser
{
public:
    enum Role : qint32 { Standard = 0, Administrator = 1 };

    VtCfgUser() = default;
    VtCfgUser(const QString &userName, const QByteArray &password) : userName(userName), password(password) {}

    /// The bytes that stand for a typed password on the wire and in the login store.
    static QByteArray GetHashedPassword(const QString &password);

    QString getUserName() const { return userName; }
    void setUserName(const QString &value) { userName = value; }
    /// The bytes that log in. They are never logged.
    QByteArray getPassword() const { return password; }
    void setPassword(const QByteArray &value) { password = value; }
    QString getFullName() const { return fullName; }
    void setFullName(const QString &value) { fullName = value; }
    QString getEmailAddress() const { return emailAddress; }
    void setEmailAddress(const QString &value) { emailAddress = value; }
    Role getRole() const { return role; }
    void setRole(Role value) { role = value; }
    QString getRoleStr() const;
    /// Of a stored login: the appliance that it is for. Empty in one that is older than that distinction.
    QString getVantelSerialNr() const { return vantelSerialNr; }
    void setVantelSerialNr(const QString &value) { vantelSerialNr = value; }
    bool getOnline() const { return online; }
    void setOnline(bool value) { online = value; }

    /// Takes over full name, role and e-mail address.
    void UpdateDetails(const VtCfgUser &other);

    void StoreElements(QDomDocument *document, QDomElement *parent) const;
    void ReadElements(const QDomElement *element);

private:
    Guarded<QString> userName;
    Guarded<QByteArray> password;
    Guarded<QString> fullName;
    Guarded<QString> emailAddress;
    Guarded<Role> role = Standard;
    Guarded<QString> vantelSerialNr;
    Guarded<bool> online;
};
