#include "applianceclient/records/vt_user_accounts.h"

#include "applianceclient/records/child_elements.h"
#include "applianceclient/records/data_file.h"
#include "capturetypes/zem_err_codes.h"
#include "foundation/files/replace_file.h"

#include <cstdio>
#include <QTemporaryFile>
#include <unistd.h>

static QString BackupFile() { return VtUserAccounts::StoreFile() + ".bak"; }

/// Null when the file can't be read or is no XML.
static QDomDocument ReadDocument(const QString &path)
{
    QFile file(path);
    QDomDocument document;
    return file.open(QIODevice::ReadOnly) && document.setContent(&file) ? document : QDomDocument();
}

/// A temporary file is its owner's alone from its creation, and stays so under its final name.
static bool ReplacePrivateFile(const QString &path, const QDomDocument &document)
{
    const QByteArray content = document.toByteArray(1);
    QTemporaryFile file(path);
    if (!file.open() || file.write(content) != content.size() || !file.flush() || fsync(file.handle()) != 0 ||
        std::rename(QFile::encodeName(file.fileName()), QFile::encodeName(path)) != 0)
        return false;
    file.setAutoRemove(false);
    return true;
}

QString VtUserAccounts::StoreFile() { return DataFile("ClientAccounts.bin"); }

ZemRes VtUserAccounts::Read(bool *opened)
{
    accounts.clear();
    const QFileInfo file(StoreFile());
    if (opened)
        *opened = file.isReadable();
    if (!file.exists())
        return {};

    QDomDocument document = ReadDocument(StoreFile());
    if (document.isNull())
        document = ReadDocument(BackupFile());
    if (document.isNull())
        return ZemErrCodes::Failure(ZemErrCodes::AccountsFileInvalid);
    for (const QDomElement &element : ChildElements(document.documentElement(), "UserAccount"))
        accounts.emplace_back(std::make_unique<VtCfgUser>())->ReadElements(&element);
    return {};
}

ZemRes VtUserAccounts::Store() const
{
    QDomDocument document;
    QDomElement root = document.appendChild(document.createElement("UserAccounts")).toElement();
    for (const auto &account : accounts)
        account->StoreElements(&document, &root);

    if (const QDomDocument former = ReadDocument(StoreFile()); !former.isNull())
        ReplacePrivateFile(BackupFile(), former);
    else if (ReadDocument(BackupFile()).isNull())
        SetFileAside(StoreFile()); // it may still be repaired
    if (!ReplacePrivateFile(StoreFile(), document))
        return ZemErrCodes::Failure(ZemErrCodes::CfgOpenForWrite,
                                    QString("Failed to write file %1.").arg(StoreFile()));
    return {};
}

static VtCfgUser *Find(const std::vector<std::unique_ptr<VtCfgUser>> &accounts, const QString &userName,
                       const QString &vantelSerialNr)
{
    const auto found = std::ranges::find_if(accounts, [&](const auto &account) {
        return account->getUserName() == userName && account->getVantelSerialNr() == vantelSerialNr;
    });
    return found == accounts.end() ? nullptr : found->get();
}

VtCfgUser *VtUserAccounts::Own(const QString &userName) const
{
    return Find(accounts, userName, vantelSerialNr);
}

QStringList VtUserAccounts::UserNames() const
{
    QStringList names;
    for (const auto &account : accounts)
        names += account->getUserName();
    return names;
}

ZemResV<VtCfgUser *> VtUserAccounts::GetAccount(const QString &userName) const
{
    ZemResV<VtCfgUser *> result;
    VtCfgUser *const own = Own(userName);
    VtCfgUser *const account = own ? own : Find(accounts, userName, {});
    if (account)
        result.setValue(account);
    else
        result.AddErr(ZemErrCodes::UnknownUserName);
    return result;
}

bool VtUserAccounts::Add(const VtCfgUser &account)
{
    const VtCfgUser *const known = GetAccount(account.getUserName()).getValue();
    if (known && known->getPassword() == account.getPassword())
        return false;
    VtCfgUser *own = Own(account.getUserName());
    if (!own)
        own = accounts.emplace_back(std::make_unique<VtCfgUser>(account)).get();
    own->setPassword(account.getPassword());
    own->setVantelSerialNr(vantelSerialNr);
    return true;
}

bool VtUserAccounts::UpdatePassword(const VtCfgUser &account, const QByteArray &password)
{
    return AccountExists(account.getUserName()) && Add({account.getUserName(), password});
}

bool VtUserAccounts::Delete(const VtCfgUser &account)
{
    const VtCfgUser *const own = Own(account.getUserName());
    return std::erase_if(accounts, [&](const auto &known) { return known.get() == own; }) > 0;
}
