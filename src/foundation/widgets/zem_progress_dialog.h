#pragma once

#include <QDialog>
#include <QTimer>

class QLabel;
class QProgressBar;
class QPushButton;

/// The progress of a long operation. It appears by itself when the operation lasts longer than the minimum
/// duration. Cancel, Escape and closing the window only emit canceled(): the owner ends the operation and
/// hides or deletes the dialog.
class ZemProgressDialog : public QDialog
{
    Q_OBJECT

public:
    explicit ZemProgressDialog(QWidget *parent = nullptr, Qt::WindowFlags flags = {});
    ZemProgressDialog(const QString &labelText, const QString &cancelButtonText, int minimum, int maximum,
                      QWidget *parent = nullptr, Qt::WindowFlags flags = {});

signals:
    void canceled();

public slots:
    /// The bar shows activity without a value.
    void setBusy(const bool &enable);
    void setMaximum(const int &maximum);
    void setMinimum(const int &minimum);
    void setValue(const int &progress);
    void setLabelText(const QString &text);
    void setMinimumDuration(const int &milliseconds) { showDelay = milliseconds; }
    void setCancelVisible(const bool &value);
    void show();
    void on_cancel_pushButton_clicked();
    void ShowDialog();
    void setVisible(bool visible) override;
    void reject() override;

private:
    QLabel *label;
    QProgressBar *bar;
    QPushButton *cancelButton;
    int showDelay = 4000; // milliseconds
    QTimer showTimer;
};
