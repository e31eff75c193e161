#include "waveviewer/settings/shortcut_line_edit.h"

#include "waveviewer/settings/keyboard_actions.h"

#include <QKeyEvent>

static Qt::KeyboardModifiers ModifierOf(int key)
{
    switch (key) {
    case Qt::Key_Shift:
        return Qt::ShiftModifier;
    case Qt::Key_Control:
        return Qt::ControlModifier;
    case Qt::Key_Alt:
    case Qt::Key_Meta:
        return Qt::AltModifier;
    default:
        return {};
    }
}

ShortcutLineEdit::ShortcutLineEdit(QWidget *parent) : QLineEdit(parent)
{
    setReadOnly(true); // nothing pasted or dropped either
}

void ShortcutLineEdit::keyPressEvent(QKeyEvent *event)
{
    held |= ModifierOf(event->key());
    const QKeySequence shortcut = KeyboardActions::MakeKeySequence(event->key(), held);
    ShowKeys(shortcut);
    if (!shortcut.isEmpty())
        emit NewShortcut(shortcut);
}

void ShortcutLineEdit::keyReleaseEvent(QKeyEvent *event)
{
    held &= ~ModifierOf(event->key());
    ShowKeys(event->text().isEmpty() ? QKeySequence() : KeyboardActions::MakeKeySequence(event->key(), held));
}

void ShortcutLineEdit::focusOutEvent(QFocusEvent *event)
{
    held = {}; // another window gets the release
    QLineEdit::focusOutEvent(event);
}

void ShortcutLineEdit::ShowKeys(const QKeySequence &shortcut)
{
    QString text = shortcut.toString();
    if (text.isEmpty()) {
        text += held & Qt::ShiftModifier ? "Shift+" : "";
        text += held & Qt::ControlModifier ? "Ctrl+" : "";
        text += held & Qt::AltModifier ? "Alt+" : "";
    }
    setText(text);
}
