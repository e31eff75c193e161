#pragma once

#include <QMimeData>
#include <QPlainTextEdit>

/// A field for text of several lines.
class NotesEdit : public QPlainTextEdit
{
public:
    using QPlainTextEdit::QPlainTextEdit;

protected:
    /// Qt 6.4 crashes when somebody pastes while the clipboard is empty.
    void insertFromMimeData(const QMimeData *source) override
    {
        if (!source->formats().isEmpty())
            QPlainTextEdit::insertFromMimeData(source);
    }
};
