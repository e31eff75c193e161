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

VtCfgUser *VtUserAccounts::GetAccount(int index) const
{
    return index >= 0 && index < Count() ? accounts[size_t(index)].get() : nullptr;
}

ZemResV<VtCfgUser *> VtUserAccounts::GetAccount(const QString &userName) const
{
    ZemResV<VtCfgUser *> result;
    const auto found = std::ranges::find(accounts, userName, &VtCfgUser::getUserName);
    if (found == accounts.end())
        result.AddErr(ZemErrCodes::UnknownUserName);
    else
        result.setValue(found->get());
    return result;
}

bool VtUserAccounts::Add(const VtCfgUser &account)
{
    for (const auto &known : accounts)
        if (known->getUserName() == account.getUserName() && known->getPassword() == account.getPassword())
            return false;
    accounts.push_back(std::make_unique<VtCfgUser>(account));
    return true;
}

void VtUserAccounts::Update(const VtCfgUser &account)
{
    for (const auto &known : accounts)
        if (known->getUserName() == account.getUserName())
            known->UpdateDetails(account);
}

void VtUserAccounts::UpdatePassword(const VtCfgUser &account, const QByteArray &password)
{
    for (const auto &known : accounts)
        if (known->getUserName() == account.getUserName())
            known->setPassword(password);
}

void VtUserAccounts::Delete(const VtCfgUser &account)
{
    const auto found = std::ranges::find(accounts, account.getUserName(), &VtCfgUser::getUserName);
    if (found != accounts.end())
        accounts.erase(found);
}
