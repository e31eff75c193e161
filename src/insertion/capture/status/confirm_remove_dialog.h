#pragma once

#include <QDialog>

class QCheckBox;
class QLabel;

/// Asks whether something is really to be removed.
class ConfirmRemoveDialog : public QDialog
{
    Q_OBJECT

public:
    explicit ConfirmRemoveDialog(QWidget *parent = nullptr);

    void SetText(const QString &text);
    QString Text() const;
    /// Whether "Don't ask again" is ticked.
    bool AutoConfirm() const;

private:
    QLabel *textLabel;
    QCheckBox *autoConfirm;
};
