#pragma once

#include "foundation/widgets/named.h"

#include <functional>
#include <QBoxLayout>
#include <QPointer>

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

/// Keeps the keys from the window's buttons while it lives, and then gives the focus back. A button that gets
/// disabled passes it on to the next one, such as "Close".
class ParkedFocus
{
public:
    explicit ParkedFocus(const QWidget *widget);
    ~ParkedFocus();
    Q_DISABLE_COPY_MOVE(ParkedFocus)

private:
    const QPointer<QWidget> focus;
};

/// Gives the window this size, or as much of it as its screen has room for.
void ResizeWithinScreen(QWidget &window, QSize wanted);
