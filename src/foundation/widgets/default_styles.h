#pragma once

class QWidget;

/// Gives the whole program its look: call it once, before the first window is made.
void SetApplicationLook();

// Each replaces the widget's own style sheet.
void SetProgressBarStyle(QWidget *widget);
void SetSplitterHandleStyle(QWidget *widget);
/// Both of them.
void SetDefaultStyles(QWidget *widget);
