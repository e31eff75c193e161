#pragma once

class QComboBox;
class QWidget;

/// A list of the target platforms, in which the index is the platform's number.
QComboBox *PlatformList(QWidget *parent);
