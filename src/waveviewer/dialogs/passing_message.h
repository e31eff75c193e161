#pragma once

class QLabel;
class QString;

/// Shows a failure in red for two seconds.
void ShowPassingMessage(QLabel *label, const QString &text);
