#pragma once

#include <QWidget>

class QLabel;

/// A message with a picture that tells its kind.
class StatusLine : public QWidget
{
    Q_OBJECT

public:
    enum StatusType { StatusInfo = 0, StatusWarning = 1, StatusError = 2, StatusHint = 3 };

    explicit StatusLine(QWidget *parent = nullptr);

    void SetType(StatusType type);
    void SetText(const QString &text);

private:
    QLabel *iconLabel;
    QLabel *textLabel;
};
