#pragma once

#include "foundation/logging/log_message_type.h"

#include <QObject>

class CfgDBLinkSettings;
class CfgDBRunInsertion;
class FpgaDb;
class VivadoIntf;

/// A reference clock pin has one buffer. Where the engineer's design uses the link's pin already, the debug
/// core takes its clock from that buffer.
///
/// The questions to the tool return 0 or the link's code.
class RefClockSharing : public QObject
{
    Q_OBJECT

public:
    /// The link may be null.
    RefClockSharing(const CfgDBLinkSettings *linkSettings, const CfgDBRunInsertion *runInsertion,
                    const FpgaDb *catalogue, VivadoIntf *link, QObject *parent = nullptr);

    /// False, without a box, when there is no link or no synthesised design.
    bool IsRefClockShared();
    /// Tcl that returns an error text from the script when the design lacks the buffer, and changes nothing.
    /// The ratio is what the core expects of ODIV2: 1 or 2.
    QString FindBuffer(int ratio) const;
    /// Appends that, and Tcl that leaves the nets of the buffer's outputs in the variables buf_net and
    /// odiv2_net.
    void RouteSharedClock(QString &script, int ratio) const;

    /// The package pin of the positive leg; empty when the part has none.
    QString RefClockPin() const;
    /// The design's port on that pin, or "-".
    int RefClockPortFromRefClockPin(const QString &pin, QString &port);
    /// The first timing clock on that port, or nothing.
    int RefClockBufFromRefClockPin(const QString &pin, QString &clock);
    /// In nanoseconds.
    int RefClockPeriodFromRefClockBuf(const QString &clock, QString &period);

signals:
    void Log(const QString &text, LogMessage::Type type, bool msgBox);

private:
    int AskFirst(const char *procedure, const QString &argument, QString &answer);

    const CfgDBLinkSettings *linkSettings;
    const CfgDBRunInsertion *runInsertion;
    const FpgaDb *catalogue;
    VivadoIntf *link;
};
