#pragma once

#include "fpga/catalogue/fpga_pin.h"

#include <memory>
#include <QList>
#include <vector>

/// A transceiver quad: the transceiver pins that share a bank.
class FpgaQuad
{
public:
    /// The bank; the name that people and settings use for the quad.
    QString QuadIndex() const { return pins.isEmpty() ? QString() : pins.first()->Bank(); }

    void AddPin(const FpgaPinMgt *pin) { pins.append(pin); }
    const QList<const FpgaPinMgt *> &Pins() const { return pins; }
    /// The pin with this role (see FpgaPinMgt::Role), or null.
    const FpgaPinMgt *GetPin(int type, int index, int polarity) const;

private:
    QList<const FpgaPinMgt *> pins; // owned by the pin list
};

/// All pins of a part in the order of its file, the transceiver pins among them grouped into quads.
class FpgaPinList
{
public:
    void AddPin(std::unique_ptr<FpgaPin> pin);
    void AddPin(std::unique_ptr<FpgaPinMgt> pin);

    const std::vector<std::unique_ptr<FpgaPin>> &Pins() const { return pins; }
    const QList<const FpgaPin *> &NonMgtPins() const { return nonMgtPins; }
    const std::vector<FpgaQuad> &Quads() const { return quads; }
    const FpgaQuad *FindQuad(const QString &quadIndex) const;

private:
    std::vector<std::unique_ptr<FpgaPin>> pins;
    QList<const FpgaPin *> nonMgtPins;
    std::vector<FpgaQuad> quads;
};
