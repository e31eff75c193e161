#pragma once

#include <map>
#include <QList>
#include <QString>

/// What a writer knows about one signal.
class SignalDefinition
{
public:
    /// As the file stores it. SwapParity is a flag beside SwappedBus: set while the bits stand in the reverse
    /// of the order that the first bus of a chain of swaps has.
    enum SignalType : qint32 {
        Bit = 1,
        Bus = 2,
        BusBit = 4,
        CreatedBus = 8,
        SwappedBus = 0x10,
        SwapParity = 0x2000,
    };

    SignalType getType() const { return type; }
    void setType(SignalType value) { type = value; }
    QString getName() const { return name; }
    void setName(const QString &value) { name = value; }
    int getId() const { return id; }
    void setId(int value) { id = value; }

    int getWidthInBits() const { return widthInBits; }
    int getWidthInBytes() const { return (widthInBits + 7) / 8; }
    void setWidthInBits(int value) { widthInBits = value; }

    /// Where the signal's lowest bit lies in a sample row, counted from bit 0 of byte 0.
    int getBitOffset() const { return bitOffset; }
    void setBitOffset(int value) { bitOffset = value; }

    /// The bus that a BusBit belongs to, or that a SwappedBus was made from.
    int getParentId() const { return parentId; }
    void setParentId(int value) { parentId = value; }

    /// The signals that a CreatedBus is made of, bit 0 first.
    QList<int> getChildIds() const { return childIds; }
    void addChildId(int value) { childIds.append(value); }

    /// Another signal of this width that always has the same values; 0 for none. The two share their blocks
    /// in the file, and only the other one is given values.
    int getSharedId() const { return sharedId; }
    void setSharedId(int value) { sharedId = value; }

private:
    SignalType type = Bit;
    QString name;
    int id = 0;
    int parentId = 0;
    QList<int> childIds;
    int sharedId = 0;
    int widthInBits = 1;
    int bitOffset = 0;
};

/// The signals of one writing, in the order of their ids.
class SignalDefinitions
{
public:
    /// Takes the place of a signal of the same id.
    void AddSignal(const SignalDefinition &definition)
    {
        definitions.insert_or_assign(definitions.end(), definition.getId(),
                                     definition); // mostly the last one
    }
    int NextSignalId() const { return getSignalCount() + 1; }

    /// Null for an unknown id.
    const SignalDefinition *SignalFromId(int id) const
    {
        const auto found = definitions.find(id);
        return found == definitions.end() ? nullptr : &found->second;
    }

    const std::map<int, SignalDefinition> &getAllSignals() const { return definitions; }
    int getSignalCount() const { return int(definitions.size()); }
    void Clear() { definitions.clear(); }

private:
    std::map<int, SignalDefinition> definitions;
};
