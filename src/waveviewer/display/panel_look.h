#pragma once

#include <QColor>
#include <QFont>

// The colours and the font that the parts of a panel share.

/// The background of a row; behind a selected one with the selection over it.
QColor RowBackground(bool selected);
/// Whether the background is light, such as for printing.
bool IsOnPaper();
/// Of the lines and texts of rulers.
QColor RulerColor();

/// For texts that stay readable at few pixels: those of rulers and markers, and the values in waves.
QFont SmallFont(int height = 10);
