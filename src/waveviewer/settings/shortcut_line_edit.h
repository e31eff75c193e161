#pragma once

#include <QLineEdit>

/// Records the key combinations that the user presses, in place of text.
class ShortcutLineEdit : public QLineEdit
{
    Q_OBJECT

public:
    explicit ShortcutLineEdit(QWidget *parent);

signals:
    void NewShortcut(const QKeySequence &shortcut);

protected:
    void keyPressEvent(QKeyEvent *event) override;
    void keyReleaseEvent(QKeyEvent *event) override;
    void focusOutEvent(QFocusEvent *event) override;

private:
    void ShowKeys(const QKeySequence &shortcut);

    Qt::KeyboardModifiers held;
};
