#pragma once

#include "waveviewer/actions/user_action_handler.h"

class Korvan;

/// Deals with the requests that are for the window, not for the waves.
class KorvanUah : public UserActionHandler
{
public:
    explicit KorvanUah(Korvan *korvan) : korvan(korvan) {}

    void Handle(UserAction *action) override;

private:
    Korvan *korvan;
};
