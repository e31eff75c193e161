#pragma once

#include "foundation/logging/zem_log.h"
#include "foundation/widgets/steady_text_edit.h"

/// The log view: shows each line in the colour of its type, writes it to the log file when one is open, and
/// raises the message box that a line asks for.
class ZemLogWidget : public SteadyTextEdit, public ZemLog
{
    Q_OBJECT

public:
    explicit ZemLogWidget(QWidget *parent = nullptr);

public slots:
    void Log(const QString &text, ZemLog::MessageType type, bool msgBox = false) override;
    void ShowContextMenu(QPoint position);
    /// Clears the view, not the file.
    void ClearAll();

protected:
    void AppendHtmlText(const QString &html) override;
};
