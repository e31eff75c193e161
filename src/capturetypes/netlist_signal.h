#pragma once

#include <QString>

/// A net or bus as the design names it, with its width in bits.
class NetlistSignal
{
public:
    QString Name() const { return name; }
    void SetName(const QString &value) { name = value; }
    int Width() const { return width; }
    void SetWidth(int value) { width = value; }

private:
    QString name;
    int width = 1;
};
