#pragma once

#include <QStringList>

// Whatever goes into Tcl or comes out of it passes through one of these. Names come from project files and
// designs, and must never become commands.

/// One word of a command. Letters, digits and _ . / : - * ? stay as they are; other texts get braces or
/// backslashes.
QString TclWord(const QString &text);
/// One item of a list that stands inside braces, where data[3] stays as it is too.
QString TclListItem(const QString &text);
/// Such items, with blanks between them.
QString TclListItems(const QStringList &texts);
/// One word in double quotes.
QString TclQuoted(const QString &text);

/// The items of a list, with or without braces around them. A list of lists is split level by level.
QStringList SplitTclList(QStringView list);
