#include "foundation/widgets/floating_widget_host.h"

#include "foundation/widgets/floating_widget.h"

#include <QBoxLayout>
#include <QCursor>
#include <QDataStream>
#include <QDialog>
#include <QDrag>
#include <QFrame>
#include <QMimeData>
#include <QMouseEvent>
#include <QPixmap>
#include <QPushButton>

constexpr int dragDistance = 10; // pixels that the mouse may move before the panel comes off

namespace
{

/// Leaves the keys to the panel. Any other dialog would press the panel's first button on Enter and close on
/// Escape.
class FloatingWindow : public QDialog
{
protected:
    void keyPressEvent(QKeyEvent *event) override { event->ignore(); }
};

} // namespace

FloatingWidgetHost::FloatingWidgetHost(QWidget *parent) : QWidget(parent), contents(new QVBoxLayout(this))
{
    contents->setContentsMargins(0, 0, 0, 0);
}

FloatingWidgetHost::~FloatingWidgetHost()
{
    delete floatingWindow; // deletes the panel too, as the host does with a docked one
}

void FloatingWidgetHost::SetGuest(FloatingWidget *newGuest)
{
    RemoveGuest();
    guest = newGuest;
    if (!guest)
        return;
    contents->addWidget(guest);
    connect(guest, &FloatingWidget::mousePressEventSignal, this,
            &FloatingWidgetHost::dragItemMousePressEvent);
    connect(guest, &FloatingWidget::mouseReleaseEventSignal, this,
            &FloatingWidgetHost::dragItemMouseReleaseEvent);
    connect(guest, &FloatingWidget::mouseMoveEventSignal, this, &FloatingWidgetHost::dragItemMouseMoveEvent);
    connect(guest, &FloatingWidget::mouseDoubleClickEventSignal, this,
            &FloatingWidgetHost::dragItemMouseDoubleClickEvent);
}

void FloatingWidgetHost::RemoveGuest()
{
    if (!guest)
        return;
    DockWidget();
    contents->removeWidget(guest);
    guest->disconnect(this);
    guest = nullptr;
}

void FloatingWidgetHost::dragItemMousePressEvent(QMouseEvent *event)
{
    pressPosition = event->position().toPoint();
    dragging = true;
}

void FloatingWidgetHost::dragItemMouseReleaseEvent(QMouseEvent *) { dragging = false; }

void FloatingWidgetHost::dragItemMouseMoveEvent(QMouseEvent *event)
{
    if (floatingWindow || !dragging)
        return;
    if ((event->position().toPoint() - pressPosition).manhattanLength() <= dragDistance)
        return;
    const QPointer<FloatingWidgetHost> self = this;
    ShowDragPicture();
    if (self) // anything may happen while the mouse is held
        UndockWidget(false);
}

void FloatingWidgetHost::dragItemMouseDoubleClickEvent(QMouseEvent *)
{
    if (floatingWindow)
        DockWidget();
    else
        UndockWidget(true);
}

void FloatingWidgetHost::Close(int) { DockWidget(); }

void FloatingWidgetHost::DockButtonClicked(bool) { DockWidget(); }

// The picture follows the mouse until it is let go. Nobody accepts it: the panel's window then opens at the
// mouse.
void FloatingWidgetHost::ShowDragPicture()
{
    const QPixmap picture = grab();
    QByteArray content;
    QDataStream stream(&content, QIODevice::WriteOnly);
    stream << picture << pos();
    auto *mimeData = new QMimeData;
    mimeData->setData("widget/floating", content);

    auto *drag = new QDrag(this);
    drag->setMimeData(mimeData);
    drag->setPixmap(picture);
    drag->setHotSpot(rect().center());
    drag->exec(Qt::MoveAction);
}

void FloatingWidgetHost::UndockWidget(bool maximized)
{
    if (!guest || floatingWindow)
        return;
    const QSize size = guest->size();

    floatingWindow = new FloatingWindow;
    floatingWindow->setWindowFlags(Qt::WindowMinMaxButtonsHint | Qt::WindowCloseButtonHint);
    floatingWindow->setAttribute(Qt::WA_QuitOnClose, false);
    floatingWindow->setWindowTitle(guest->Title());
    connect(floatingWindow, &QDialog::finished, this, &FloatingWidgetHost::Close);
    (new QVBoxLayout(floatingWindow))->addWidget(guest);

    floatingWindow->resize(size);
    floatingWindow->move(QCursor::pos() - QPoint(size.width() / 2, size.height() / 2));
    if (maximized)
        floatingWindow->setWindowState(Qt::WindowMaximized);
    floatingWindow->show();

    dragging = false;
    AddDockButton();
}

void FloatingWidgetHost::DockWidget()
{
    if (!floatingWindow)
        return;
    delete dockButtonFrame;
    if (guest)
        contents->addWidget(guest);
    floatingWindow->deleteLater(); // one of its events may have brought us here
    floatingWindow = nullptr;
}

void FloatingWidgetHost::AddDockButton()
{
    dockButtonFrame = new QFrame(this);
    dockButtonFrame->setFrameStyle(int(QFrame::Box) | QFrame::Sunken);
    const QString text = title.isEmpty() ? tr("Dock window.") : tr("Dock \"%1\" ").arg(title);
    auto *button = new QPushButton(text, dockButtonFrame);
    button->setMinimumSize(100, 50);
    connect(button, &QPushButton::clicked, this, &FloatingWidgetHost::DockButtonClicked);

    auto *row = new QHBoxLayout(dockButtonFrame);
    row->setContentsMargins(0, 0, 0, 0);
    row->addStretch();
    row->addWidget(button);
    row->addStretch();
    contents->addWidget(dockButtonFrame);
}
