#pragma once

#include "foundation/widgets/steady_text_edit.h"

/// A command line with all that went before it, in one text. Only the edition zone, which is what follows the
/// last prompt, can be changed. The language is left to a subclass.
///
/// Keys, mouse and clipboard stand in q_console_input.cpp.
class QConsole : public SteadyTextEdit
{
    Q_OBJECT

public:
    /// The welcome text may be rich text. No prompt is shown yet.
    QConsole(QWidget *parent, const QString &welcomeText);

    void setPrompt(const QString &newPrompt, bool display);
    /// With writeCommand it is shown as if typed. True when it succeeded.
    bool execCommand(const QString &command, bool writeCommand, bool showPrompt, QString *result = nullptr);
    int sourceScript(const QString &fileName, bool writeCommand, bool showPrompt);

    /// The cursor's line without the prompt.
    QString getCurrentCommand() const;
    void replaceCurrentCommand(const QString &command);

public slots:
    void displayPrompt();
    void ClearConsole();
    void ClearConsoleAddPrompt();
    void ClearHistory();
    /// Plain text that a command writes. A line that it leaves open is continued by the next call.
    void AppendText(const QString &text);
    /// The text of a box that wasn't shown.
    void MessageChannel(const QString &msg);
    /// Only copies what lies outside the edition zone.
    void cut();

signals:
    void commandExecuted(const QString &command);

protected:
    virtual bool isCommandComplete(const QString &) { return true; }
    /// Gives the text to show, and a code other than 0 for a failure. This one only records the command.
    virtual QString interpretCommand(const QString &command, int *code);
    /// The prefix is what stays in front of the candidate that is chosen.
    virtual QStringList suggestCommand(const QString &, QString &) { return {}; }
    virtual QStringList suggestPath(const QString &, QString &) { return {}; }

    const QStringList &getHistory() const { return history; }

    void keyPressEvent(QKeyEvent *event) override;
    void inputMethodEvent(QInputMethodEvent *event) override;
    void mousePressEvent(QMouseEvent *event) override;
    void contextMenuEvent(QContextMenuEvent *event) override;
    void dragMoveEvent(QDragMoveEvent *event) override;
    void dropEvent(QDropEvent *event) override;
    void insertFromMimeData(const QMimeData *source) override;

private:
    using Suggest = QStringList (QConsole::*)(const QString &, QString &);

    void Append(const QString &text, const QColor &color);
    int EditionStart() const;
    bool isSelectionInEditionZone() const { return textCursor().selectionStart() >= EditionStart(); }
    bool HasPrompt(const QTextBlock &line) const;
    QTextCursor Input() const;
    QTextCursor CurrentCommand() const;

    bool HandleDeletion(QKeyEvent *event);
    bool HandleMove(QKeyEvent *event);
    void PrepareTyping();
    void StepOutOfPrompt(QTextCursor::MoveMode mode);
    void MoveToOtherLine(int step);
    bool MoveInInput(int step);
    void Recall(int step);
    void handleReturnKeyPress();
    void handleTabKeyPress();
    bool Complete(Suggest suggest, const QString &afterChoice);

    QString prompt;
    int promptBlock = 0;
    QStringList history;
    qsizetype historyPosition = 0;
    bool executing = false;
    bool outputLineOpen = false;
};
