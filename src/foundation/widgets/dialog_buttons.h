#pragma once

#include <QString>

class QDialog;
class QHBoxLayout;

/// The last row of a dialog: "Cancel", and the button that accepts the dialog, which Return presses too.
QHBoxLayout *DialogButtons(QDialog *dialog, const QString &acceptName, const QString &acceptText);
