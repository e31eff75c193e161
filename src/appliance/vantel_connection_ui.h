#pragma once

class ZemCmd;

/// The panel in which the user chooses an appliance and connects to it.
class VantelConnectionUi
{
public:
    virtual ~VantelConnectionUi() = default;

    /// Takes up what the appliance client has for the user to see.
    virtual void Handle(ZemCmd *cmd) = 0;
};
