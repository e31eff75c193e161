#pragma once

#include <QDialog>

/// Asks in which way the capture memory is to be shared out evenly.
class DistributeEvenlyDialog : public QDialog
{
    Q_OBJECT

public:
    explicit DistributeEvenlyDialog(QWidget *parent = nullptr);

    bool getBySize() const { return bySize; }
    bool getBySamples() const { return bySamples; }

private:
    bool bySize = false;
    bool bySamples = false;
};
