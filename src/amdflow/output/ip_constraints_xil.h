#pragma once

#include "vendortool/steps/ip_constraints.h"

/// The pinout in the words of an XDC file, and the core's timing in the engineer's design.
class IPConstraintsXil : public IPConstraints
{
public:
    int Start() override;
    /// The argument doesn't count: the clock is left out when Start() has found it in the design.
    int GenerateMGTPinout(bool withClock) override;

protected:
    QString MakePinLocation(const QString &pin, const QString &port) override;
    QString MakeIoStandard(const QString &port, const QString &standard) override;
    void MakeMiscClkConstraints(QTextStream *stream, const QString &port, const QString &period) override;
    int GenerateTiming() override;

private:
    bool refClockShared = false;
};
