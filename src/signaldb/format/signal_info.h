#pragma once

#include "signaldb/format/signal_definition.h"

#include <memory>
#include <QHash>
#include <vector>

/// One signal as read from a file.
class SignalInfo
{
public:
    SignalDefinition::SignalType getType() const { return type; }
    /// The type with its flags, as the file stores it.
    void setType(SignalDefinition::SignalType value) { type = value; }
    quint32 getId() const { return id; }
    void setId(quint32 value) { id = value; }
    /// The bus that a BusBit belongs to, else 0.
    quint32 getParentId() const { return parentId; }
    void setParentId(quint32 value) { parentId = value; }
    /// The bus that a SwappedBus was made from, else 0.
    quint32 getBaseId() const { return baseId; }
    void setBaseId(quint32 value) { baseId = value; }
    QString getName() const { return name; }
    void setName(const QString &value) { name = value; }
    quint32 getWidthInBits() const { return widthInBits; }
    quint32 getWidthInBytes() const { return (widthInBits + 7) / 8; }
    void setWidthInBits(quint32 value) { widthInBits = value; }
    bool getSwappedBus() const { return type & SignalDefinition::SwapParity; }

    /// The bits of an expanded bus or the members of a created one, bit 0 first.
    QList<int> getChildIds() const { return childIds; }
    bool HasChildren() const { return !childIds.isEmpty(); }
    void AddChildId(quint32 value) { childIds.append(int(value)); }

private:
    friend class SignalInfoDb;

    SignalDefinition::SignalType type = SignalDefinition::Bit;
    quint32 id = 0;
    quint32 parentId = 0;
    quint32 baseId = 0;
    quint32 widthInBits = 1;
    QString name;
    QList<int> childIds;
};

/// The signals of an open file, in the order in which the file lists them.
class SignalInfoDb
{
public:
    /// Also makes the signal a child of its parent. False when the id is taken: the signal is dropped.
    bool AddSignal(SignalInfo signal);
    /// Counts the id as used, also when its signal is left out.
    void ReserveId(quint32 id) { lastId = lastId == noId ? id : std::max(lastId, id); }
    void Clear();

    /// Null for an unknown id.
    SignalInfo *GetSignalInfo(quint32 id) const { return byId.value(id); }
    QList<SignalInfo *> GetSignalInfoList() const;
    /// The highest id; all ones without a signal.
    quint32 GetLastSignalId() const { return lastId; }

private:
    void AddBit(SignalInfo &bus, const SignalInfo &bit) const;

    static constexpr quint32 noId = ~0u;

    std::vector<std::unique_ptr<SignalInfo>> allSignals;
    QHash<quint32, SignalInfo *> byId;
    quint32 lastId = noId;
};
