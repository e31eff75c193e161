#pragma once

#include "foundation/widgets/named.h"

#include <functional>
#include <QBoxLayout>

class CircularProgressIndicator;
class QLabel;
class QPushButton;
class ZemLogWidget;

// What the forms of the appliance's windows are made of.

/// At the end of the row. Return doesn't press it unless it is made the default.
QPushButton *AddButton(QBoxLayout *row, QWidget *owner, const char *name, const QString &text,
                       const std::function<void()> &clicked);

/// For a text of the appliance's, in which no tag may take effect.
QLabel *PlainLabel(QWidget *parent, const char *name, const QString &text = {});

/// Hidden until ShowBusy.
CircularProgressIndicator *BusySpinner(QWidget *parent, const char *name);
void ShowBusy(CircularProgressIndicator &spinner, bool busy);

/// For the lines that an appliance sends while it works.
ZemLogWidget *ReportView(QWidget *parent, const char *name);

/// Gives the window this size, or as much of it as its screen has room for.
void ResizeWithinScreen(QWidget &window, QSize wanted);
