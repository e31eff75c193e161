#pragma once

#include "waveviewer/display/overlay.h"

class QDragMoveEvent;
class QDropEvent;
class QMimeData;
class WaveEditing;
class WavePanel;

/// Moves and copies rows of a panel with the mouse, and takes in signals from the list of all signals. A line
/// over the names shows where they will stand.
class DragAndDrop : public Overlay
{
    Q_OBJECT

public:
    /// Both are borrowed.
    DragAndDrop(WavePanel *panel, WaveEditing &editing);

    /// Drags the selected rows. Returns at once, in any thread.
    void StartDrag(bool copy);

protected:
    bool eventFilter(QObject *canvas, QEvent *event) override;
    void paintEvent(QPaintEvent *event) override;

private:
    /// Beside a row, or below all rows.
    struct Place {
        std::optional<quint32> rowId;
        bool above = false;
        QPoint line; // where the line begins
    };
    Place PlaceAt(int y) const;

    void RunDrag(bool copy);
    QPixmap PictureOfRows() const;
    bool IsWelcome(const QMimeData &data) const;
    void DragMove(QDragMoveEvent *event);
    void Drop(const QDropEvent *event);

    WavePanel *panel;
    WaveEditing &editing;

    // Of the panel's own drag, while it runs.
    QByteArray token;
    QList<quint32> draggedRows;
    std::optional<Place> shown;
};
