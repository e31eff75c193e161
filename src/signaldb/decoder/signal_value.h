#pragma once

#include "signaldb/decoder/find_value.h"
#include "signaldb/decoder/value_type.h"

#include <QString>

class SignalInfo;

/// One value of a signal as the decoder found it. It points into decoded blocks and is moved from value to
/// value; who keeps a value copies its bytes.
class SignalValue
{
public:
    explicit SignalValue(const SignalInfo *info) : info(info) {}
    virtual ~SignalValue() = default;

    void setResult(const FindValueResult &value) { result = value; }

    /// When the signal took the value.
    quint64 getTimestamp() const { return *result.timestamp; }
    /// The stored bytes. Of a summary these are all of its parts.
    const uchar *getValueBuffer() const { return result.value; }

    /// The bytes of one facet; null when a summary doesn't tell it.
    virtual const uchar *Value(ValueType type) const = 0;
    /// As many as the signal has, but one for whether a summarised signal changed.
    virtual quint32 WidthInBits(ValueType type) const;

    /// Empty when there is no such facet or radix.
    QString toStr(ValueType type, ValueRadix radix) const;
    /// These bytes with the signal's width.
    QString toStr(const uchar *bytes, ValueRadix radix) const;

protected:
    const SignalInfo *info;

private:
    FindValueResult result;
};

/// A stored value.
class SignalValueRaw : public SignalValue
{
public:
    using SignalValue::SignalValue;
    const uchar *Value(ValueType) const override { return getValueBuffer(); }
};

/// What a signal of one bit did in a window of time.
class SignalValueFoldedBit : public SignalValue
{
public:
    using SignalValue::SignalValue;
    const uchar *Value(ValueType type) const override;
};

/// What a wider signal did in a window of time. Smallest and largest compare as unsigned numbers.
class SignalValueFoldedBus : public SignalValue
{
public:
    using SignalValue::SignalValue;
    const uchar *Value(ValueType type) const override;
    quint32 WidthInBits(ValueType type) const override;

private:
    bool HasToggled() const;
};
