#pragma once

#include "waveviewer/actions/user_action.h"

#include <QWidget>

/// The part of a column that shows rows. What the user does there becomes user actions; the widget itself
/// never acts.
class DrawingWidget : public QWidget
{
    Q_OBJECT

public:
    DrawingWidget(UserAction::Source source, QWidget *parent);

signals:
    void UserActionEvent(UserAction *action);
    /// Whoever takes the drag accepts it.
    void DragEnter(QDragEnterEvent *event);
    void DragMove(QDragMoveEvent *event);
    void DragDrop(QDropEvent *event);
    void Resized();

protected:
    void mousePressEvent(QMouseEvent *event) override;
    void mouseReleaseEvent(QMouseEvent *event) override;
    void mouseMoveEvent(QMouseEvent *event) override;
    void wheelEvent(QWheelEvent *event) override;
    void keyPressEvent(QKeyEvent *event) override { SendKey(*event, true); }
    void keyReleaseEvent(QKeyEvent *event) override { SendKey(*event, false); }
    void dragEnterEvent(QDragEnterEvent *event) override { emit DragEnter(event); }
    void dragMoveEvent(QDragMoveEvent *event) override { emit DragMove(event); }
    void dropEvent(QDropEvent *event) override;
    void resizeEvent(QResizeEvent *) override { emit Resized(); }

private:
    void SendKey(const QKeyEvent &event, bool press);

    UserAction::Source source;
};
