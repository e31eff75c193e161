#pragma once

#include <QString>

class QLabel;
class QPixmap;
class QWidget;

// What a form asks of the application's look. Fonts and colours stand in the style sheet only.

// These show their text as it is, also one that looks like markup.
/// Over a whole page or dialog.
QLabel *PageTitle(const QString &text, QWidget *parent, const char *name = "");
/// Over a list or a table.
QLabel *Heading(const QString &text, QWidget *parent, const char *name = "");
/// With a line below it, over some rows of a form.
QLabel *SectionHeading(const QString &text, QWidget *parent, const char *name = "");

/// Turns a field, label or progress bar red, or back.
void ShowAsWrong(QWidget *widget, bool wrong = true);

/// A picture of the resources at its own size. Unlike QPixmap(file) it is sharp on a dense screen.
QPixmap Picture(const QString &file);
