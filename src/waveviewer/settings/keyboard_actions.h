#pragma once

#include <QKeySequence>
#include <QList>

/// One thing that the viewer does at the press of a key.
struct KeyboardAction {
    QString id; // such as SC_ZOOM_IN
    QString description;
    QList<QKeySequence> shortcuts;

    bool operator==(const KeyboardAction &) const = default;

    /// As the user reads them, and as files hold them.
    QString getShortCutsString() const;
};

/// A named set of keyboard shortcuts.
struct KeyboardActions {
    QString name;
    bool readOnly = false; // not to be edited: the set that comes with the program
    QList<KeyboardAction> actions;

    bool operator==(const KeyboardActions &) const = default;

    /// The shortcut that a key makes with the modifiers held; empty for keys that can't be one, such as
    /// Escape.
    static QKeySequence MakeKeySequence(int key, Qt::KeyboardModifiers modifiers);

    /// Whether the key asks for the action of this id.
    bool Match(const QString &id, int key, Qt::KeyboardModifiers modifiers) const;
    QList<QKeySequence> getShortcuts(const QString &id) const;

    /// Says for each of the action's keys which other actions have it too; empty when there are none.
    QString FindDuplicates(const KeyboardAction &action) const;
};
