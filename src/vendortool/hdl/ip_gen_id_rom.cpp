#include "vendortool/hdl/ip_gen_id_rom.h"

#include "config/core_copy.h"
#include "foundation/files/replace_file.h"
#include "foundation/results/message_code.h"
#include "vendortool/hdl/core_ports.h"

#include <QtEndian>

static constexpr quint32 romFormat = 1;
static constexpr int romWords = 128;

int IPGenIdRom::WriteRomContentFile(const QString &path) const
{
    const CfgDBCoreInsertion &core = cfg->coreInsertion;
    const CfgDBCaptureUnits &units = *core.CaptureUnits();
    const QByteArray uuid = core.Uuid().toRfc4122();

    QList<quint32> words{romFormat};
    for (int at = 0; at < uuid.size(); at += 4)
        words << qFromBigEndian<quint32>(uuid.constData() + at);
    words << core.IpType() << core.LinkSettings()->UpstreamSettings()->NrTransceiverLinks()
          << units.NrOfCaptureUnits();
    for (int u = 0; u < units.NrOfCaptureUnits(); ++u) {
        const CfgDBCaptureUnit &unit = *units.CaptureUnitByIndex(u);
        words << unit.NrOfDataGroups() << TrigPortWidth(unit) << DataPortWidth(unit) << unit.FifoDepth();
    }

    QByteArray text;
    for (int address = 0; address < romWords; ++address)
        text += QByteArray::number(words.value(address), 16).rightJustified(8, '0') + '\n';
    return words.size() <= romWords && ReplaceFile(path, text) ? 0 : MessageCode::IdRomNotCreated;
}
