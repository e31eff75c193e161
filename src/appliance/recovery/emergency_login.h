#pragma once

#include <QDialog>

class QLineEdit;

/// Asks for the administrator's login that a recovery action needs.
class EmergencyLogin : public QDialog
{
    Q_OBJECT

public:
    explicit EmergencyLogin(QWidget *parent = nullptr);

    bool ExecutePressed() const { return result() == Accepted; }
    QString getUserName() const;
    /// Hashed.
    QByteArray getPassword() const;

private:
    QLineEdit *userName_lineEdit;
    QLineEdit *password_lineEdit;
};
