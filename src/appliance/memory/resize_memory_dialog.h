#pragma once

#include <QDialog>

class QLineEdit;

/// Asks for the new size of one capture unit's memory. All sizes are in MBytes.
class ResizeMemoryDialog : public QDialog
{
    Q_OBJECT

public:
    /// Available is the memory that no unit holds.
    ResizeMemoryDialog(qint64 available, qint64 currentSize, QWidget *parent = nullptr);

    bool getApply() const { return result() == Accepted; }
    int getNewSize() const;

private:
    QLineEdit *newSize_lineEdit;
};
