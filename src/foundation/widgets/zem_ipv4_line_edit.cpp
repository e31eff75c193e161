#include "foundation/widgets/zem_ipv4_line_edit.h"

#include <QHostAddress>
#include <QKeyEvent>

static const QString unsetAddress = QStringLiteral("0.0.0.0");

ZemIpv4LineEdit::ZemIpv4LineEdit(QWidget *parent) : QLineEdit(parent) { ShowInitialText(); }

bool ZemIpv4LineEdit::setAddress(const QString &address)
{
    if (!address.isEmpty() && !ValidAddress(address))
        return false;
    setText(address);
    showsInitialText = false;
    return true;
}

bool ZemIpv4LineEdit::ValidAddress(const QString &address)
{
    // QHostAddress also takes short forms such as 10.1.
    if (address.count('.') != 3 || address.contains("..") || address.startsWith('.') || address.endsWith('.'))
        return false;
    return address != unsetAddress && QHostAddress(address).protocol() == QAbstractSocket::IPv4Protocol;
}

void ZemIpv4LineEdit::keyPressEvent(QKeyEvent *event)
{
    if (showsInitialText) {
        clear();
        showsInitialText = false;
        setStyleSheet({});
    }
    QLineEdit::keyPressEvent(event);
    if (text().isEmpty())
        ShowInitialText();
    emit AddressChanged(text());
}

void ZemIpv4LineEdit::ShowInitialText()
{
    setText(unsetAddress);
    setCursorPosition(0);
    showsInitialText = true;
}
