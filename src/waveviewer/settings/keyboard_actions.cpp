#include "waveviewer/settings/keyboard_actions.h"

#include <algorithm>

QString KeyboardAction::getShortCutsString() const
{
    QStringList texts;
    for (const QKeySequence &shortcut : shortcuts)
        texts.append(shortcut.toString());
    return texts.join(", ");
}

QKeySequence KeyboardActions::MakeKeySequence(int key, Qt::KeyboardModifiers modifiers)
{
    const bool accepted = (key >= Qt::Key_Space && key <= Qt::Key_ydiaeresis) ||
                          (key >= Qt::Key_Insert && key <= Qt::Key_PageDown) ||
                          (key >= Qt::Key_F1 && key <= Qt::Key_F35);
    if (!accepted)
        return {};
    modifiers &= Qt::ShiftModifier | Qt::ControlModifier | Qt::AltModifier;
    return QKeyCombination(modifiers, Qt::Key(key));
}

bool KeyboardActions::Match(const QString &id, int key, Qt::KeyboardModifiers modifiers) const
{
    const QKeySequence pressed = MakeKeySequence(key, modifiers);
    if (pressed.isEmpty())
        return false;
    const QList<QKeySequence> shortcuts = getShortcuts(id);
    // Many keyboards have signs such as + on the upper half of a key: there Shift only serves to reach them.
    const bool isSign = key > Qt::Key_Space && key <= Qt::Key_ydiaeresis && !QChar(key).isLetter();
    return shortcuts.contains(pressed) ||
           (isSign && shortcuts.contains(MakeKeySequence(key, modifiers & ~Qt::ShiftModifier)));
}

QList<QKeySequence> KeyboardActions::getShortcuts(const QString &id) const
{
    QList<QKeySequence> shortcuts;
    for (const KeyboardAction &action : actions)
        if (action.id == id)
            shortcuts += action.shortcuts;
    return shortcuts;
}

QString KeyboardActions::FindDuplicates(const KeyboardAction &action) const
{
    QStringList report;
    for (const KeyboardAction &other : actions) {
        if (other.id == action.id)
            continue;
        for (const QKeySequence &shortcut : other.shortcuts)
            if (action.shortcuts.contains(shortcut))
                report.append(QString("Action \"%1\" contains the same shortcut \"%2\".")
                                  .arg(other.description, shortcut.toString()));
    }
    return report.join('\n');
}
