#pragma once

#include <QDialog>

/// A dialog in which a key presses no button that nobody has chosen. When one gets disabled, Qt would hand
/// its focus on to the next, which may be "Remove All".
class KeySafeDialog : public QDialog
{
public:
    using QDialog::QDialog;

protected:
    bool focusNextPrevChild(bool next) override
    {
        const QWidget *const from = focusWidget();
        return (!from || from->isEnabled()) && QDialog::focusNextPrevChild(next);
    }
};
