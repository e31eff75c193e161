#include "applianceclient/records/vt_cfg_user.h"

#include <QCryptographicHash>
#include <QDomDocument>

QByteArray VtCfgUser::GetHashedPassword(const QString &password)
{
    return QCryptographicHash::hash(password.toUtf8(), QCryptographicHash::Sha512).toHex();
}

QString VtCfgUser::getRoleStr() const { return QStringList{"Standard", "Administrator"}.value(getRole()); }

void VtCfgUser::UpdateDetails(const VtCfgUser &other)
{
    const VtCfgLock lock;
    fullName = other.fullName;
    role = other.role;
    emailAddress = other.emailAddress;
}

void VtCfgUser::StoreElements(QDomDocument *document, QDomElement *parent) const
{
    QDomElement element = document->createElement("UserAccount");
    element.setAttribute("userName", getUserName());
    element.setAttribute("password", QString::fromUtf8(getPassword()));
    if (!getVantelSerialNr().isEmpty())
        element.setAttribute("vantel", getVantelSerialNr());
    parent->appendChild(element);
}

void VtCfgUser::ReadElements(const QDomElement *element)
{
    if (element->tagName() != "UserAccount")
        return;
    userName = element->attribute("userName", "-");
    password = element->attribute("password").toUtf8();
    vantelSerialNr = element->attribute("vantel");
}
