#pragma once

#include "fpga/catalogue/fpga_pin_list.h"

#include <atomic>
#include <QStringList>

class XmlReader;

/// One part of the device catalogue: a device in a package at a speed grade.
///
/// The part reads its pins when somebody first asks for them. That may be any thread: once they are there,
/// they never change. Where they can't be read, every answer is empty and the next question tries again.
class Fpga
{
public:
    struct Names {
        QString device;
        QString package;
        QString speedGrade;
        QString tileType;
        QString part; // the full name, by which projects know the part
    };

    Fpga(Names names, std::shared_ptr<const XmlReader> reader);

    const QString &Part() const { return names.part; }
    const QString &Device() const { return names.device; }
    const QString &Package() const { return names.package; }
    const QString &SpeedGrade() const { return names.speedGrade; }
    const QString &TileType() const { return names.tileType; }

    // These read the pins when they aren't there yet.
    const std::vector<std::unique_ptr<FpgaPin>> &Pins() const { return LoadedPins().Pins(); }
    QList<const FpgaPin *> NonMgtPins() const { return LoadedPins().NonMgtPins(); }
    /// The transceiver pins of a bank, by lane.
    QList<const FpgaPinMgt *> MgtPins(const QString &bank) const;
    const std::vector<FpgaQuad> &Quads() const { return LoadedPins().Quads(); }
    /// The names of all quads, in the order of their characters.
    QStringList QuadBanks() const;
    const FpgaQuad *FindQuad(const QString &quadIndex) const { return LoadedPins().FindQuad(quadIndex); }

    // These answer from the pins that have been read already.
    QString SlrForBank(const QString &bank) const;
    /// Leaves out the banks without a region.
    QStringList SlrsForBanks(const QStringList &banks) const;
    const FpgaPin *FpgaPinFromPinLocation(const QString &location) const;
    /// The kind of transceiver, such as "GTH", that the pin at this ball belongs to.
    QString MgtTypeFromPinLocation(const QString &location) const;

    static QString MgtTypeFromPinName(const QString &name);

private:
    const FpgaPinList &LoadedPins() const;
    const FpgaPinList &PinsReadSoFar() const;

    Names names;
    std::shared_ptr<const XmlReader> reader;
    mutable std::unique_ptr<const FpgaPinList> pins;
    mutable std::atomic<bool> pinsRead = false;
    mutable bool failureReported = false;
};
