#pragma once

#include <QDialog>

/// The connection panel with a "Close" button. It borrows the panel for its own life.
class VantelConnectionUiDialog : public QDialog
{
    Q_OBJECT

public:
    VantelConnectionUiDialog(QWidget &panel, QWidget *parent);
    ~VantelConnectionUiDialog() override;

private:
    QWidget &panel;
};
