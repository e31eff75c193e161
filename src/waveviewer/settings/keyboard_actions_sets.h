#pragma once

#include "waveviewer/settings/keyboard_actions.h"

/// The keyboard shortcut sets that the user can choose from: the one of the program comes first, then the
/// user's own, which are kept in a file.
///
/// Whoever uses them has a copy. After somebody else stored the sets, read them again.
class KeyboardActionsSets
{
public:
    KeyboardActionsSets() { ReadCfg(); }

    QList<KeyboardActions> sets;

    void ReadCfg();
    /// Writes the user's sets. -1 when that failed: then the file is as it was.
    int Store() const;

    /// The first set of this name, or null.
    const KeyboardActions *getKeyboardActionsSet(const QString &name) const;
    /// The set that the user has chosen, else the program's own.
    const KeyboardActions &Selected() const;

    /// The file of the user's sets. Its folder exists.
    static QString CfgFile();
};
