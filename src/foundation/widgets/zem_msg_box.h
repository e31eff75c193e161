#pragma once

#include "foundation/logging/zem_log.h"
#include "foundation/work_for.h"

#include <QMessageBox>

/// Message boxes that any thread may call: the caller waits until the user has answered.
///
/// Where nobody can be asked, WorkFor tells what becomes of a question. Nothing is shown then and nobody
/// waits: the text goes out on MessageChannel, and to the log unless the answer is Yes.
///
/// A box with buttons of its own is constructed and run with exec, as any QMessageBox, in the GUI thread.
class ZemMsgBox : public QMessageBox
{
    Q_OBJECT

public:
    using QMessageBox::QMessageBox;

    /// Sends the signals below. Lives in the GUI thread until the application object goes.
    static ZemMsgBox *GetInstance();

    static StandardButton information(QWidget *parent, const QString &title, const QString &text,
                                      StandardButtons buttons = Ok, StandardButton defaultButton = NoButton);
    static StandardButton question(QWidget *parent, const QString &title, const QString &text,
                                   StandardButtons buttons = StandardButtons(Yes | No),
                                   StandardButton defaultButton = NoButton);
    static StandardButton warning(QWidget *parent, const QString &title, const QString &text,
                                  StandardButtons buttons = Ok, StandardButton defaultButton = NoButton);
    static StandardButton critical(QWidget *parent, const QString &title, const QString &text,
                                   StandardButtons buttons = Ok, StandardButton defaultButton = NoButton);

    // The same under the application's display name as title.
    static StandardButton information(QWidget *parent, const QString &text, StandardButtons buttons = Ok,
                                      StandardButton defaultButton = NoButton);
    static StandardButton question(QWidget *parent, const QString &text,
                                   StandardButtons buttons = StandardButtons(Yes | No),
                                   StandardButton defaultButton = NoButton);
    static StandardButton warning(QWidget *parent, const QString &text, StandardButtons buttons = Ok,
                                  StandardButton defaultButton = NoButton);
    static StandardButton critical(QWidget *parent, const QString &text, StandardButtons buttons = Ok,
                                   StandardButton defaultButton = NoButton);

    /// WorkFor::CanAsk() for a box with this text, which goes out on MessageChannel when it can't be shown.
    static bool CanAsk(const QString &text);

signals:
    void MessageChannel(QString text);
    void Log(const QString &text, ZemLog::MessageType type, bool msgBox);
};
