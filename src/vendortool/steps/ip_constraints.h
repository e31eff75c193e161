#pragma once

#include "vendortool/steps/ip_insert_base.h"

#include <memory>
#include <QSaveFile>
#include <QTextStream>

struct CoreCopy;
class VivadoIntf;

/// Places the debug core's ports on their package pins. A vendor's flow words the lines.
class IPConstraints : public IpInsertBase
{
public:
    void SetCfg(const CoreCopy *core) { cfg = core; }
    void SetVivadoIntf(VivadoIntf *link) { vivadoIntf = link; }
    /// The folder that receives the pinout file.
    void SetTempDir(const QString &path) { folder = path; }

    /// Writes the pinout file. In the netlist flow the engineer's design reads it, and then the timing.
    virtual int Start();

    // The pinout alone needs no link. Each of the three logs its failure.
    int CreatePinoutFile();
    virtual int GenerateMGTPinout(bool withClock);
    /// Only now, and only when all went well, does the file replace an old one.
    int ClosePinoutFile();

    static QString PinoutFileName(const CoreCopy &core);

protected:
    virtual QString MakePinLocation(const QString &pin, const QString &port) = 0;
    virtual QString MakeIoStandard(const QString &port, const QString &standard) = 0;
    /// For each leg of the reference clock. The period is in nanoseconds.
    virtual void MakeMiscClkConstraints(QTextStream *stream, const QString &port, const QString &period) = 0;
    virtual int GenerateTiming() = 0;

    const CoreCopy *cfg = nullptr;
    VivadoIntf *vivadoIntf = nullptr;

private:
    int WritePinout();
    void GenerateI2CPinout();
    int Apply();

    std::unique_ptr<QSaveFile> pinoutFile;
    QString pinout;
};
