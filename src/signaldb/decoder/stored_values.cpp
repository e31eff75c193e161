#include "signaldb/decoder/stored_values.h"

#include "signaldb/decoder/preload_data_criteria.h"
#include "signaldb/format/file_index_item.h"
#include "signaldb/signal_data_base_decoder.h"

#include <algorithm>

namespace
{
constexpr quint64 endOfTime = ~0ULL;
}

StoredValues::StoredValues(SignalDataBaseDecoder *decoder, quint32 signalId)
    : decoder(decoder), signalId(signalId), blocks(decoder->GetBlockIndex({signalId, 0, 0, endOfTime}))
{
}

bool StoredValues::Read(quint32 maxCount, const Visitor &visit)
{
    const quint64 first = std::max(nextTime, blocks[block]->getTimestamp());
    const quint64 last = block + 1 < blocks.size() ? blocks[block + 1]->getTimestamp() - 1 : endOfTime;
    const QList<ValueRun> runs = decoder->GetValueRuns(signalId, 0, first, last);
    if (runs.isEmpty() || decoder->Unreadable())
        return false;

    const ValueRun &run = runs.first();
    const quint32 count = std::min(maxCount, run.Count());
    for (quint32 i = 0; i < count; ++i) {
        if (!visit(run.Times()[i], run.Values() + size_t(i) * run.ValueLength()))
            return false;
    }
    if (count < run.Count())
        nextTime = run.Times()[count];
    else
        ++block;
    return true;
}
