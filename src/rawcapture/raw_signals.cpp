#include "rawcapture/raw_signals.h"

#include "rawcapture/korvan_cfg_action.h"

#include <algorithm>
#include <QDir>
#include <QSet>

namespace
{

bool AreFree(const QList<int> &ids, const SignalDefinitions &definitions)
{
    return QSet<int>(ids.begin(), ids.end()).size() == ids.size() &&
           std::ranges::all_of(ids, [&](int id) { return id > 0 && !definitions.SignalFromId(id); });
}

void AddActionCreateBus(const KorvanCfgAction &action, SignalDefinitions &definitions)
{
    const QList<int> members = action.getSrcIds();
    const SignalDefinition *first = definitions.SignalFromId(members.value(0));
    const int id = action.getDstIds().value(0);
    if (!first || !AreFree({id}, definitions))
        return;

    SignalDefinition bus;
    bus.setType(SignalDefinition::CreatedBus);
    bus.setName(action.getNewBusName());
    bus.setWidthInBits(int(members.size()));
    bus.setId(id);
    bus.setBitOffset(first->getBitOffset());
    for (int bit = 0; bit < members.size(); ++bit) {
        const SignalDefinition *member = definitions.SignalFromId(members[bit]);
        if (!member || member->getWidthInBits() != 1 || member->getBitOffset() != bus.getBitOffset() + bit)
            return;
        bus.addChildId(members[bit]);
    }
    definitions.AddSignal(bus);
}

void AddActionExpandBus(const KorvanCfgAction &action, SignalDefinitions &definitions)
{
    const SignalDefinition *bus = definitions.SignalFromId(action.getSrcIds().value(0));
    if (!bus)
        return;
    const QList<int> ids = action.getDstIds().mid(0, bus->getWidthInBits());
    if (ids.size() < bus->getWidthInBits() || !AreFree(ids, definitions))
        return;
    for (int bit = 0; bit < ids.size(); ++bit) {
        SignalDefinition signal;
        signal.setType(SignalDefinition::BusBit);
        signal.setName(QString("%1[%2]").arg(bus->getName(), QString::number(bit)));
        signal.setId(ids[bit]);
        signal.setParentId(bus->getId());
        signal.setBitOffset(bus->getBitOffset() + bit);
        definitions.AddSignal(signal);
    }
}

} // namespace

QList<CaptureConfigVantel::Signal> SignalsInSampleOrder(const CaptureConfigVantel &config)
{
    QList<CaptureConfigVantel::Signal> ordered;
    for (quint32 i = 0; i < config.SignalCount(); ++i)
        ordered.append(*config.SignalAt(i));
    std::stable_partition(ordered.begin(), ordered.end(), std::mem_fn(&CaptureConfigVantel::Signal::trigger));
    return ordered;
}

std::optional<quint32> RawSampleWidth(const CaptureConfigVantel &config)
{
    constexpr quint64 largestSample = 65536;
    quint64 bits = config.getDataPadding();
    for (quint32 i = 0; i < config.SignalCount(); ++i) {
        if (config.SignalAt(i)->width == 0)
            return {};
        bits += config.SignalAt(i)->width;
    }
    const quint64 bytes = 2 * ((bits + 15) / 16);
    return bytes <= largestSample ? std::optional(quint32(bytes)) : std::nullopt;
}

SignalDefinitions DefineRawSignals(const CaptureConfigVantel &config)
{
    SignalDefinitions definitions;
    KorvanCfgCheck::WaveList waves;
    int offset = 0;
    for (const CaptureConfigVantel::Signal &captured : SignalsInSampleOrder(config)) {
        SignalDefinition signal;
        signal.setType(captured.width == 1 ? SignalDefinition::Bit : SignalDefinition::Bus);
        signal.setName(captured.name);
        signal.setWidthInBits(int(captured.width));
        signal.setId(definitions.NextSignalId());
        signal.setBitOffset(offset);
        offset += signal.getWidthInBits();
        definitions.AddSignal(signal);
        waves.append({quint32(signal.getId()), captured.width, captured.name});
    }

    // One that doesn't fit is left to the viewer, which finds its signals again.
    const QFileInfo database(config.getSamplesFile());
    QFile layout(database.dir().filePath(database.completeBaseName() + ".cfg"));
    KorvanCfgCheck::CfgCheck check;
    if (!layout.open(QIODevice::ReadOnly) || !check.ValidCfg(waves, layout.readAll(), layout.fileName()))
        return definitions;
    for (const KorvanCfgCheck::CfgAction &checked : check.getActionList()) {
        const KorvanCfgAction action(checked);
        if (action.getAction() == KorvanCfgAction::ActionCreateBus)
            AddActionCreateBus(action, definitions);
        else if (action.getAction() != KorvanCfgAction::ActionSwapBus)
            AddActionExpandBus(action, definitions);
    }
    return definitions;
}
