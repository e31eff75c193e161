#pragma once

#include <QDialog>
#include <QThread>

/// For a dialog that nobody waits for, in place of Qt::WA_DeleteOnClose. That would also delete a dialog
/// which the program closes while a box, a menu or a drag of its own is on the stack: this one then stays,
/// hidden, until it is closed again or its parent goes.
inline void DeleteWhenClosed(QDialog *dialog)
{
    const int levelOutside = QThread::currentThread()->loopLevel();
    QObject::connect(dialog, &QDialog::finished, dialog, [dialog, levelOutside] {
        if (QThread::currentThread()->loopLevel() <= levelOutside)
            dialog->deleteLater();
    });
}
