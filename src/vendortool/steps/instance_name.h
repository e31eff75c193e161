#pragma once

#include <QRegularExpression>

/// The debug core's name becomes names of files, of HDL entities and of cells, so it must suit them all.
inline bool IsValidInstanceName(const QString &name)
{
    static const QRegularExpression pattern("\\A[A-Za-z](?:_?[A-Za-z0-9])*\\z");
    return pattern.match(name).hasMatch();
}

/// For whoever is told that a name was refused.
inline constexpr char instanceNameRule[] =
    "An instance name begins with a letter, followed by letters, digits and single underscores, "
    "and doesn't end with an underscore.";
