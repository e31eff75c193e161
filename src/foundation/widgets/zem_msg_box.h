#pragma once

#include "foundation/logging/zem_log.h"

#include <QMessageBox>

/// Message boxes that any thread may call: the caller waits until the user has answered.
///
/// With boxes switched off (runs without a window, automation) nothing is shown and nobody waits: the text
/// goes out on MessageChannel and, unless it is a question, to the log, and the answer is Ok, or Yes to a
/// question.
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

    /// Whether a box with this text may be shown; when not, the text goes out on MessageChannel.
    static bool ShowDialogs(const QString &text);
    /// Whether somebody can be asked: always whoever has clicked or typed (WorkFor), else while boxes are on.
    static bool getShowDialogs();
    static void setShowDialogs(bool show);

signals:
    void MessageChannel(QString text);
    void Log(const QString &text, ZemLog::MessageType type, bool msgBox);
};
