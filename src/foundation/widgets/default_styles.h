#pragma once

/// Gives the whole program its look: call it once, before the first window is made.
void SetApplicationLook();
