#pragma once

/// The messages that the code uses. Their names stand beside their texts.
enum MessageCode : int {
#define NAMED(name, code, text) name = int(code),
#define MESSAGE(code, text)
#include "foundation/results/messages.inc"
#undef NAMED
#undef MESSAGE
};
