#pragma once

#include <QPoint>
#include <QPointer>
#include <QWidget>

class FloatingWidget;
class QDialog;
class QFrame;
class QMouseEvent;
class QVBoxLayout;

/// The place of a floating panel in its page. While the panel floats, a button stands here that docks it
/// again.
class FloatingWidgetHost : public QWidget
{
    Q_OBJECT

public:
    explicit FloatingWidgetHost(QWidget *parent = nullptr);
    ~FloatingWidgetHost() override;

    void SetGuest(FloatingWidget *newGuest);
    void RemoveGuest();
    FloatingWidget *Guest() const { return guest; }

    /// Names the panel on the dock button.
    void SetTitle(const QString &newTitle) { title = newTitle; }

public slots:
    void dragItemMousePressEvent(QMouseEvent *event);
    void dragItemMouseReleaseEvent(QMouseEvent *event);
    void dragItemMouseMoveEvent(QMouseEvent *event);
    void dragItemMouseDoubleClickEvent(QMouseEvent *event);
    void Close(int result);
    void DockButtonClicked(bool checked);

private:
    void ShowDragPicture();
    void UndockWidget(bool maximized);
    void DockWidget();
    void AddDockButton();

    QVBoxLayout *contents;
    QString title;
    QPointer<FloatingWidget> guest;
    QPointer<QDialog> floatingWindow; // null while the panel is docked
    QPointer<QFrame> dockButtonFrame;

    bool dragging = false;
    QPoint pressPosition; // in the handle's coordinates
};
