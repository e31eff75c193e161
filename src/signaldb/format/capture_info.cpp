#include "signaldb/format/capture_info.h"

#include "signaldb/format/dyn_int.h"

#include <QIODevice>

namespace
{
/// A counter takes two bits of its item's flags: it is there, and it overflowed. The second one has no value.
template <typename T>
quint8 Flags(const std::optional<CaptureCounter<T>> &counter)
{
    return quint8(counter ? 1 | int(counter->overflow) << 1 : 0);
}

template <typename T>
void AppendValue(QByteArray &record, const std::optional<CaptureCounter<T>> &counter)
{
    if (counter && !counter->overflow)
        DynInt::Append(record, counter->counter);
}
} // namespace

int RuvirCaptureInfo::WriteToFile(QIODevice *file) const
{
    if (!items)
        return -1;
    QByteArray record;
    DynInt::Append(record, quint64(items->size()));
    for (const CiListItem &item : *items) {
        record.append(char(Flags(item.timeStamp) | Flags(item.lostTriggers) << 2));
        AppendValue(record, item.timeStamp);
        AppendValue(record, item.lostTriggers);
    }
    return file->write(record) == record.size() ? 0 : -1;
}
