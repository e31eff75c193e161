#pragma once

#include "vendortool/hdl/ip_gen_id_rom.h"
#include "vendortool/steps/ip_insert_base.h"

class IPCache;

// The bases of the steps that IPGen runs. A vendor's flow derives from each.

/// The vendor tool's project in which the core's IP is made.
class IPGenProject : public IpInsertBase
{
public:
    void SetFamily(const QString &name) { family = name; }
    void SetPart(const QString &name) { part = name; }
    void SetOutputDir(const QString &path) { folder = path; }

    virtual int Create() = 0;
    virtual int Close() = 0;

protected:
    QString family;
    QString part;
    const QString projectName = "Zembrel_PRJ";
};

class IPGenMemories : public IpInsertBase
{
public:
    void SetCfg(MainAppCfgDB *project, IPCache * = nullptr) { idRom.SetCfg(project); }
    void SetOutputDir(const QString &path)
    {
        folder = path;
        memoryFolder = path + "/src";
    }

    int Generate()
    {
        BeginStep(FlowStep::GenerateMemories);
        return EndStep(GenerateIdentificationROM());
    }

protected:
    virtual int GenerateIdentificationROM() = 0;

    QString memoryFolder;
    IPGenIdRom idRom;
};

class IPGenTransceivers : public IpInsertBase
{
public:
    void SetCfg(MainAppCfgDB *project, IPCache * = nullptr) { cfg = project; }
    /// The templates lie in its sub-folder "src".
    void SetTempDir(const QString &path) { folder = path; }

    virtual int Generate() = 0;

protected:
    MainAppCfgDB *cfg = nullptr;
};

/// The generator of link errors that a developer can have built in.
class IPGenVio : public IpInsertBase
{
public:
    void SetOutputDir(const QString &path) { folder = path + "/src"; }
    int Generate() { return GenerateVioErrGen(); }

protected:
    virtual int GenerateVioErrGen() = 0;
};

class IPGenRunSynthesis : public IpInsertBase
{
public:
    virtual int Run(const QString &outputFolder) = 0;
    /// For any thread.
    virtual void Cancel(bool cancel) = 0;
};
