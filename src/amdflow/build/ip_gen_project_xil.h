#pragma once

#include "vendortool/steps/ip_insert_base.h"

class ShellIntf;

/// The project that the batch shell holds while the core is built.
class IPGenProjectXil : public IpInsertBase
{
public:
    explicit IPGenProjectXil(ShellIntf *shell) : shell(shell) {}

    void SetPart(const QString &name) { part = name; }
    void SetOutputDir(const QString &path) { folder = path; }
    /// The project in which only the pins are looked at has a row of its own.
    void SetIoProject(bool value) { ioProject = value; }

    int Create();
    int Close();

private:
    void StartGui();
    int CreateAndSave(QString &reply);

    ShellIntf *shell;
    QString part;
    const QString projectName = "Zembrel_PRJ";
    bool ioProject = false;
};
