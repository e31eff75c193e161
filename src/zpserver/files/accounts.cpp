#include "zpserver/files/accounts.h"

#include "foundation/system/probe_server.h"
#include "zpserver/refusal.h"

#include <QDomDocument>
#include <QSaveFile>

Accounts::Accounts(const QString &serverFolder) : fileName(ProbeServer::AccountsFile(serverFolder))
{
    QFile file(fileName);
    QDomDocument document;
    if (!file.open(QIODevice::ReadOnly) || !document.setContent(&file))
        return;
    for (QDomElement entry = document.firstChildElement("UserAccounts").firstChildElement("UserAccount");
         !entry.isNull(); entry = entry.nextSiblingElement("UserAccount"))
        list.append({entry.attribute("userName"), entry.attribute("password").toUtf8(),
                     entry.attribute("role").toInt(), entry.attribute("fullName"),
                     entry.attribute("emailAddress")});
}

Account *Accounts::Find(const QString &userName)
{
    const auto found = std::ranges::find(list, userName, &Account::userName);
    return found == list.end() ? nullptr : &*found;
}

ZemRes Accounts::Check(const QString &userName, const QByteArray &password)
{
    const Account *account = Find(userName);
    if (account && !password.isEmpty() && account->password == password)
        return {};
    return Refusal(QString("Unknown username or wrong password for '%1'.").arg(userName),
                   ZemErrCodes::UnknownUserName);
}

ZemRes Accounts::CheckAdministrator(const QString &userName)
{
    if (const Account *account = Find(userName); account && account->role == 1)
        return {};
    return Refusal(
        QString("Administrator credentials are required, but user '%1' is a standard user.").arg(userName),
        ZemErrCodes::AdministratorRequired);
}

ZemRes Accounts::Store() const
{
    QDomDocument document;
    QDomNode root = document.appendChild(document.createElement("UserAccounts"));
    for (const Account &account : list) {
        QDomElement entry = root.appendChild(document.createElement("UserAccount")).toElement();
        entry.setAttribute("userName", account.userName);
        entry.setAttribute("password", QString::fromUtf8(account.password));
        entry.setAttribute("role", account.role);
        entry.setAttribute("fullName", account.fullName);
        entry.setAttribute("emailAddress", account.emailAddress);
    }
    const QByteArray text = document.toByteArray();
    if (!QDomDocument().setContent(text)) // written like this, it would lock everybody out
        return Refusal("The account holds characters that can't be stored.");

    QSaveFile file(fileName);
    if (file.open(QIODevice::WriteOnly) && file.setPermissions(QFile::ReadOwner | QFile::WriteOwner) &&
        file.write(text) == text.size() && file.flush() && file.commit())
        return {};
    return Refusal(QString("Failed to write the user accounts: %1.").arg(file.errorString()));
}
