#pragma once

class QRect;
class QScreen;

/// Gives the whole program its look, and its fields for whole numbers nothing but digits: call it once,
/// before the first window is made.
void SetApplicationLook();

/// What a window may fill so that its title bar and its lower edge stay in sight.
QRect RoomForWindow(const QScreen &screen);
