#pragma once

#include <QObject>

/// Lets the program end in order when the system asks it to: by Ctrl+C, at a log-out, or by kill. That is the
/// only way to end one without a window. A second request ends it at once.
class TerminationRequest : public QObject
{
    Q_OBJECT

public:
    explicit TerminationRequest(QObject *parent = nullptr);

signals:
    void Received();
};
