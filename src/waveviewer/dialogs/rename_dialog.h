#pragma once

#include <QDialog>

class QLabel;
class QLineEdit;
class QPushButton;

/// Asks for one line of text. A button beside OK can offer something else in its place.
class RenameDialog : public QDialog
{
    Q_OBJECT

public:
    explicit RenameDialog(QWidget *parent = nullptr);

    void setLabelText(const QString &text);
    void setTextValue(const QString &text);
    QString textValue() const;

    void setActionText(const QString &text);
    void setActionVisible(bool visible);

signals:
    /// The dialog is closed then, but not accepted.
    void ActionClicked();

protected:
    void showEvent(QShowEvent *event) override;

private:
    QLabel *label;
    QLineEdit *lineEdit;
    QPushButton *action;
};
