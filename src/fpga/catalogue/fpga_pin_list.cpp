/*
 * Owns a part's pins and files each transceiver pin under its bank as it is added. The other lists
 * hold bare pointers to the owned pins, and a quad takes its name from its first pin.
 */
#include "fpga/catalogue/fpga_pin_list.h"

#include <algorithm>

const FpgaPinMgt *FpgaQuad::GetPin(int type, int index, int polarity) const
{
    for (const FpgaPinMgt *pin : pins) {
        if (pin->MgtPinType() == type && pin->MgtPinIndex() == index && pin->Polarity() == polarity)
            return pin;
    }
    return nullptr;
}

void FpgaPinList::AddPin(std::unique_ptr<FpgaPin> pin)
{
    // The pointer is taken before the move, which leaves pin null.
    nonMgtPins.append(pin.get());
    pins.push_back(std::move(pin));
}

void FpgaPinList::AddPin(std::unique_ptr<FpgaPinMgt> pin)
{
    auto quad = std::find_if(quads.begin(), quads.end(),
                             [&](const FpgaQuad &quad) { return quad.QuadIndex() == pin->Bank(); });
    // An empty quad has no bank yet; the pin added next gives it one.
    if (quad == quads.end())
        quad = quads.insert(quads.end(), FpgaQuad());
    quad->AddPin(pin.get());
    pins.push_back(std::move(pin));
}

const FpgaQuad *FpgaPinList::FindQuad(const QString &quadIndex) const
{
    for (const FpgaQuad &quad : quads) {
        if (quad.QuadIndex() == quadIndex)
            return &quad;
    }
    return nullptr;
}
