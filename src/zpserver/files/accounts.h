#pragma once

#include "foundation/results/zem_res.h"

struct Account {
    QString userName;
    QByteArray password; // its digest
    int role = 0;        // 1 is an administrator
    QString fullName;
    QString emailAddress;
};

/// The accounts as their file has them right now: the program adds its own while the server runs.
class Accounts
{
public:
    /// A file that is missing or damaged holds no account.
    explicit Accounts(const QString &serverFolder);

    /// Null for an unknown name.
    Account *Find(const QString &userName);
    /// Refused unless there is such an account with this password.
    ZemRes Check(const QString &userName, const QByteArray &password);
    ZemRes CheckAdministrator(const QString &userName);
    ZemRes Store() const;

    QList<Account> list;

private:
    const QString fileName;
};
