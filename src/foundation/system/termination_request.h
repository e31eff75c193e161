#pragma once

#include <QObject>

/// Lets the program end in order when the system asks it to: by Ctrl+C, at a log-out, or by kill. That is the
/// only way to end one without a window. One that no longer answers ends at once at the second request.
class TerminationRequest : public QObject
{
    Q_OBJECT

public:
    explicit TerminationRequest(QObject *parent = nullptr);

signals:
    void Received();
};
