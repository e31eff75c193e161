#include "scripting/console/q_console.h"

#include <QFontDatabase>
#include <QRegularExpression>
#include <QScrollBar>
#include <QTextBlock>

static constexpr QColor promptColor(0xFF, 0xFF, 0xFF);
static constexpr QColor errorColor(0xFF, 0x55, 0x55);
static constexpr QColor outputColor(0x87, 0xCD, 0xDE);

static QTextCharFormat InColor(const QColor &color)
{
    QTextCharFormat format;
    format.setForeground(color);
    return format;
}

/// A path with a drive letter has backslashes that mean nothing to the language.
static QString correctPathName(QString command)
{
    static const QRegularExpression driveLetter(R"((^|[\s"{])[A-Za-z]:\\)");
    return command.contains(driveLetter) ? command.replace('\\', '/') : command;
}

static QString WithoutLastLineFeed(const QString &text)
{
    return text.endsWith('\n') ? text.chopped(1) : text;
}

QConsole::QConsole(QWidget *parent, const QString &welcomeText) : SteadyTextEdit(parent)
{
    QFont fixed = QFontDatabase::systemFont(QFontDatabase::FixedFont);
    if (QFontDatabase::hasFamily("Monaco"))
        fixed.setFamily("Monaco");
    setFont(fixed);
    setTabStopDistance(4 * QFontMetricsF(fixed).horizontalAdvance('a'));
    setLineWrapMode(NoWrap);
    setUndoRedoEnabled(false);
    if (Qt::mightBeRichText(welcomeText))
        appendHtml(welcomeText);
    else
        appendPlainText(welcomeText);
}

void QConsole::setPrompt(const QString &newPrompt, bool display)
{
    prompt = newPrompt;
    if (display)
        displayPrompt();
}

void QConsole::displayPrompt()
{
    setUndoRedoEnabled(false); // forgets all that could be undone
    QTextCursor end(document());
    end.movePosition(QTextCursor::End);
    if (!end.atBlockStart())
        end.insertBlock();
    end.insertText(prompt, InColor(promptColor));
    promptBlock = end.blockNumber();
    outputLineOpen = false;
    setTextCursor(end);
    horizontalScrollBar()->setValue(0);
    setUndoRedoEnabled(true);
}

/// Begins a new line.
void QConsole::Append(const QString &text, const QColor &color)
{
    QTextCursor end(document());
    end.movePosition(QTextCursor::End);
    end.insertText(outputLineOpen || document()->isEmpty() ? text : '\n' + text, InColor(color));
    outputLineOpen = false;
    verticalScrollBar()->setValue(verticalScrollBar()->maximum());
}

void QConsole::AppendText(const QString &text)
{
    Append(WithoutLastLineFeed(text), outputColor);
    outputLineOpen = !text.endsWith('\n');
}

/// Whoever is typing goes on behind the new prompt.
void QConsole::MessageChannel(const QString &msg)
{
    outputLineOpen = false;
    if (executing) // the prompt follows the result
        return Append(WithoutLastLineFeed(msg), outputColor);

    QTextCursor input = Input();
    const QString typed = input.selectedText();
    const int anchor = textCursor().anchor() - EditionStart();
    const int position = textCursor().position() - EditionStart();
    input.removeSelectedText(); // a line that stays there looks as if it had been executed
    Append(WithoutLastLineFeed(msg), outputColor);
    displayPrompt();
    insertPlainText(typed);
    if (std::min(anchor, position) >= 0) { // else it was in earlier output
        QTextCursor cursor = textCursor();
        cursor.setPosition(EditionStart() + anchor);
        cursor.setPosition(EditionStart() + position, QTextCursor::KeepAnchor);
        setTextCursor(cursor);
    }
}

bool QConsole::execCommand(const QString &command, bool writeCommand, bool showPrompt, QString *result)
{
    if (writeCommand) {
        if (document()->characterCount() - 1 != EditionStart())
            displayPrompt();
        moveCursor(QTextCursor::End);
        insertPlainText(command);
    }
    setUndoRedoEnabled(false);
    horizontalScrollBar()->setValue(0);
    int code = 0;
    const bool wasExecuting = std::exchange(executing, true);
    const QString text = interpretCommand(correctPathName(command), &code);
    executing = wasExecuting;
    if (result)
        *result = text;

    outputLineOpen = false;
    if (!text.isEmpty())
        Append(WithoutLastLineFeed(text), code == 0 ? outputColor : errorColor);
    if (showPrompt && !executing)
        displayPrompt();
    return code == 0;
}

int QConsole::sourceScript(const QString &fileName, bool writeCommand, bool showPrompt)
{
    static const QRegularExpression special(R"(([\\$\["]))");
    execCommand(QString("source \"%1\"").arg(QString(fileName).replace(special, R"(\\1)")), writeCommand,
                showPrompt);
    return 0;
}

QString QConsole::interpretCommand(const QString &command, int *)
{
    history += command;
    historyPosition = history.size();
    emit commandExecuted(history.last());
    return {};
}

void QConsole::ClearConsole()
{
    clear();
    promptBlock = 0;
    outputLineOpen = false;
}

void QConsole::ClearConsoleAddPrompt()
{
    ClearConsole();
    displayPrompt();
}

void QConsole::ClearHistory()
{
    history.clear();
    historyPosition = 0;
}

int QConsole::EditionStart() const
{
    return document()->findBlockByNumber(promptBlock).position() + int(prompt.size());
}

bool QConsole::HasPrompt(const QTextBlock &line) const { return line.text().startsWith(prompt); }

/// A cursor that has all of the edition zone selected.
QTextCursor QConsole::Input() const
{
    QTextCursor input(document());
    input.setPosition(EditionStart());
    input.movePosition(QTextCursor::End, QTextCursor::KeepAnchor);
    return input;
}

/// A cursor that has it selected.
QTextCursor QConsole::CurrentCommand() const
{
    const QTextBlock line = textCursor().block();
    QTextCursor command(line);
    if (HasPrompt(line))
        command.setPosition(line.position() + int(prompt.size()));
    command.movePosition(QTextCursor::EndOfBlock, QTextCursor::KeepAnchor);
    return command;
}

QString QConsole::getCurrentCommand() const { return CurrentCommand().selectedText(); }

void QConsole::replaceCurrentCommand(const QString &command)
{
    QTextCursor current = CurrentCommand();
    current.insertText(command, InColor(promptColor));
    setTextCursor(current);
}
