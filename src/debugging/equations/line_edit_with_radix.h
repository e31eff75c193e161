#pragma once

#include "capturetypes/trigger_radix.h"

#include <QLineEdit>

/// A field that names its radix in small letters at its right end.
class LineEditWithRadix : public QLineEdit
{
public:
    using QLineEdit::QLineEdit;

    void SetRadix(TriggerRadix newRadix);
    TriggerRadix Radix() const { return radix; }

protected:
    void paintEvent(QPaintEvent *event) override;

private:
    TriggerRadix radix = TriggerRadix::Binary;
};
