#pragma once

#include <QPlainTextEdit>
#include <QResizeEvent>

/// Keeps its text cursor in sight while it gets smaller. Who has scrolled away from it goes on reading there.
class SteadyTextEdit : public QPlainTextEdit
{
public:
    using QPlainTextEdit::QPlainTextEdit;

protected:
    void resizeEvent(QResizeEvent *event) override
    {
        const bool inSight = QRect({}, event->oldSize()).intersects(cursorRect());
        QPlainTextEdit::resizeEvent(event);
        if (inSight)
            ensureCursorVisible();
    }
};
