#pragma once

#include "waveviewer/settings/display_settings.h"

#include <QDialog>

class QLineEdit;
class QPushButton;
class UserAction;

/// Edits the look of the viewer, stored at once, and the keyboard shortcuts, stored by "Done".
class GuiSettingsDialog : public QDialog
{
    Q_OBJECT

public:
    explicit GuiSettingsDialog(QWidget *parent = nullptr);

    /// The look when the dialog was opened.
    const DisplaySettings &getInitial() const { return initial; }

signals:
    void UserActionEvent(UserAction *action);

protected:
    /// Escape doesn't close the dialog.
    void keyPressEvent(QKeyEvent *event) override;

private:
    QWidget *MakeGlobalPage();
    void TakeNumbers();

    KorvanPersistentSettings *settings;
    const DisplaySettings initial;

    QPushButton *done;
    QLineEdit *height;
    QLineEdit *spacing;
};
