#include "foundation/widgets/zem_password_line_edit.h"

#include "foundation/widgets/zem_msg_box.h"

#include <QAction>
#include <QIcon>
#include <QSignalBlocker>
#include <QToolButton>

static QIcon HiddenIcon() { return QIcon(":/ZemBaseIcons/resources/icons/eye-off.png"); }
static QIcon ShownIcon() { return QIcon(":/ZemBaseIcons/resources/icons/eye-on.png"); }

ZemPasswordLineEdit::ZemPasswordLineEdit(QWidget *parent) : QLineEdit(parent)
{
    setEchoMode(Password);
    QAction *reveal = addAction(HiddenIcon(), TrailingPosition);
    eye = qobject_cast<QToolButton *>(reveal->associatedObjects().constLast());
    eye->setCursor(Qt::PointingHandCursor);
    connect(eye, &QToolButton::pressed, this, &ZemPasswordLineEdit::onPressed);
    connect(eye, &QToolButton::released, this, &ZemPasswordLineEdit::onReleased);
    connect(this, &QLineEdit::textChanged, this, &ZemPasswordLineEdit::TextChanged);
}

void ZemPasswordLineEdit::setSavedPassword(bool saved)
{
    savedPassword = saved;
    stash.reset();
    if (hasFocus())
        SetAside();
}

void ZemPasswordLineEdit::SetAside()
{
    if (!savedPassword)
        return;
    const QSignalBlocker quiet(this);
    stash = text();
    setText({}); // clear() could be undone, which would show the password
}

void ZemPasswordLineEdit::onPressed()
{
    if (savedPassword && !displaySavedPassword) {
        ZemMsgBox::information(this, QString(), tr("Saved passwords are not displayed."));
        eye->setDown(false); // the mouse was let go over the box
        return;
    }
    eye->setIcon(ShownIcon());
    setEchoMode(Normal);
}

void ZemPasswordLineEdit::onReleased()
{
    eye->setIcon(HiddenIcon());
    setEchoMode(Password);
}

void ZemPasswordLineEdit::TextChanged(const QString &)
{
    if (!savedPassword)
        return;
    savedPassword = false;
    displaySavedPassword = true;
    stash.reset();
}

void ZemPasswordLineEdit::dragEnterEvent(QDragEnterEvent *event)
{
    // Dropped text would mix with the stored password, and the eye then show both.
    if (!savedPassword || stash)
        QLineEdit::dragEnterEvent(event);
}

void ZemPasswordLineEdit::focusInEvent(QFocusEvent *event)
{
    SetAside();
    QLineEdit::focusInEvent(event);
}

void ZemPasswordLineEdit::focusOutEvent(QFocusEvent *event)
{
    if (savedPassword && stash) {
        const QSignalBlocker quiet(this);
        setText(*stash);
        stash.reset();
    }
    QLineEdit::focusOutEvent(event);
}
