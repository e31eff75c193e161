#pragma once

#include <QRandomGenerator>
#include <QString>

/// Tells which capture units and data groups of different debug cores are the same, whatever they are called
/// and hold. Each new one has its own, and a copy keeps it. One from a file that names none is unknown.
class Identity
{
public:
    Identity() : value(QRandomGenerator::global()->generate64() | 1) {}
    explicit Identity(const QString &text) : value(text.toULongLong(nullptr, 16)) {}
    /// Empty when it is unknown.
    QString Text() const { return IsKnown() ? QString::number(value, 16) : QString(); }

    bool IsKnown() const { return value != 0; }
    bool operator==(const Identity &other) const = default;

private:
    quint64 value;
};
