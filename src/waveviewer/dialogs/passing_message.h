#pragma once

#include <QLabel>

/// Shows a failure in red for two seconds.
void ShowPassingMessage(QLabel *label, const QString &text);
