#pragma once

#include <QLineEdit>

/// A field for an IPv4 address. Empty, it shows "0.0.0.0", which the next key replaces.
class ZemIpv4LineEdit : public QLineEdit
{
    Q_OBJECT

public:
    explicit ZemIpv4LineEdit(QWidget *parent = nullptr);

    /// False, with nothing changed, for a text that is neither empty nor an address.
    bool setAddress(const QString &address);

    bool ValidAddress() const { return ValidAddress(text()); }
    static bool ValidAddress(const QString &address);

signals:
    void AddressChanged(QString address);

protected:
    void keyPressEvent(QKeyEvent *event) override;

private:
    void ShowInitialText();

    bool showsInitialText = false;
};
