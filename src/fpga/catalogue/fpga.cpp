#include "fpga/catalogue/fpga.h"

#include "fpga/catalogue/xml_reader.h"

#include <algorithm>
#include <mutex>

Fpga::Fpga(Names names, std::shared_ptr<const XmlReader> reader)
    : names(std::move(names)), reader(std::move(reader))
{
}

QList<const FpgaPinMgt *> Fpga::MgtPins(const QString &bank) const
{
    const FpgaQuad *quad = FindQuad(bank);
    if (!quad)
        return {};
    QList<const FpgaPinMgt *> pins = quad->Pins();
    std::stable_sort(pins.begin(), pins.end(), [](const FpgaPinMgt *a, const FpgaPinMgt *b) {
        return a->MgtPinIndex() < b->MgtPinIndex();
    });
    return pins;
}

QStringList Fpga::QuadBanks() const
{
    QStringList banks;
    for (const FpgaQuad &quad : Quads())
        banks.append(quad.QuadIndex());
    banks.sort();
    return banks;
}

QString Fpga::SlrForBank(const QString &bank) const
{
    for (const auto &pin : PinsReadSoFar().Pins()) {
        if (pin->Bank() == bank)
            return pin->Slr();
    }
    return {};
}

QStringList Fpga::SlrsForBanks(const QStringList &banks) const
{
    QStringList slrs;
    for (const QString &bank : banks) {
        if (const QString slr = SlrForBank(bank); !slr.isEmpty())
            slrs.append(slr);
    }
    return slrs;
}

const FpgaPin *Fpga::FpgaPinFromPinLocation(const QString &location) const
{
    for (const auto &pin : PinsReadSoFar().Pins()) {
        if (pin->Location() == location)
            return pin.get();
    }
    return nullptr;
}

QString Fpga::MgtTypeFromPinLocation(const QString &location) const
{
    const FpgaPin *pin = FpgaPinFromPinLocation(location);
    return pin ? MgtTypeFromPinName(pin->Name()) : QString();
}

QString Fpga::MgtTypeFromPinName(const QString &name)
{
    // "MGTXTXP0_115" belongs to a GTX, "GTYP_TXP0_103" to a GTYP.
    const qsizetype mgt = name.indexOf(QLatin1String("MGT"));
    return mgt >= 0 ? name.mid(mgt + 1, 3) : name.section(u'_', 0, 0);
}

const FpgaPinList &Fpga::LoadedPins() const
{
    if (!pinsRead) {
        static std::mutex reading;
        const std::lock_guard lock(reading);
        if (!pinsRead) {
            auto read = std::make_unique<FpgaPinList>();
            ZemRes result = reader->ReadFpgaFile(names.part, *read);
            pins = std::move(read);
            pinsRead = !pins->Pins().empty();
            if (result.HasError() && !failureReported) {
                XmlReader::Log(result);
                failureReported = true;
            }
        }
    }
    return PinsReadSoFar();
}

const FpgaPinList &Fpga::PinsReadSoFar() const
{
    static const FpgaPinList none;
    return pinsRead ? *pins : none;
}
