#include "signaldb/decoder/signal_value.h"

#include "signaldb/format/signal_info.h"
#include "signaldb/mem_to_str.h"

#include <cstring>

namespace
{
const uchar *Flag(bool value)
{
    static constexpr uchar flags[] = {0, 1};
    return &flags[value];
}
} // namespace

quint32 SignalValue::WidthInBits(ValueType) const { return info->getWidthInBits(); }

QString SignalValue::toStr(ValueType type, ValueRadix radix) const
{
    return MemToStr::ToStr(Value(type), WidthInBits(type), radix);
}

QString SignalValue::toStr(const uchar *bytes, ValueRadix radix) const
{
    return MemToStr::ToStr(bytes, info->getWidthInBits(), radix);
}

const uchar *SignalValueFoldedBit::Value(ValueType type) const
{
    const uchar parts = *getValueBuffer();
    switch (type) {
    case ValueFirst:
        return Flag(parts & 1);
    case ValueCurrent:
    case ValueLast:
        return Flag(parts & 2);
    case ValueToggle:
        return Flag(parts & 4);
    default:
        return nullptr;
    }
}

const uchar *SignalValueFoldedBus::Value(ValueType type) const
{
    const quint32 length = info->getWidthInBytes();
    const uchar *first = getValueBuffer();
    switch (type) {
    case ValueFirst:
        return first;
    case ValueCurrent:
    case ValueLast:
        return first + length;
    case ValueMin:
        return first + 2 * length;
    case ValueMax:
        return first + 3 * length;
    case ValueToggle:
        return Flag(HasToggled());
    default:
        return nullptr;
    }
}

quint32 SignalValueFoldedBus::WidthInBits(ValueType type) const
{
    return type == ValueToggle ? 1 : SignalValue::WidthInBits(type);
}

bool SignalValueFoldedBus::HasToggled() const
{
    // All four parts are equal when each equals the one before it.
    const size_t length = info->getWidthInBytes();
    return std::memcmp(getValueBuffer(), getValueBuffer() + length, 3 * length) != 0;
}
