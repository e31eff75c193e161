#include "scripting/console/popup_completer.h"
#include "scripting/console/q_console.h"

#include <QCoreApplication>
#include <QMenu>
#include <QMimeData>
#include <QTextBlock>

static QString SelectedText(const QTextCursor &cursor)
{
    return cursor.selectedText().replace(QChar::ParagraphSeparator, '\n');
}

void QConsole::keyPressEvent(QKeyEvent *event)
{
    if (event->matches(QKeySequence::Cut))
        return cut();
    if (HandleDeletion(event) || HandleMove(event))
        return;
    const int key = event->key();
    if (key == Qt::Key_Return || key == Qt::Key_Enter) {
        if (isSelectionInEditionZone())
            handleReturnKeyPress();
    } else if (key == Qt::Key_Tab) {
        if (isSelectionInEditionZone())
            handleTabKeyPress();
    } else {
        const bool isShortcut = (event->modifiers() & ~Qt::ShiftModifier) == Qt::ControlModifier;
        if (!isShortcut && !event->text().isEmpty() && event->text().front().isPrint())
            PrepareTyping();
        QPlainTextEdit::keyPressEvent(event);
    }
}

void QConsole::inputMethodEvent(QInputMethodEvent *event)
{
    if (!event->commitString().isEmpty() || !event->preeditString().isEmpty())
        PrepareTyping();
    QPlainTextEdit::inputMethodEvent(event);
}

void QConsole::PrepareTyping()
{
    if (!isSelectionInEditionZone())
        moveCursor(QTextCursor::End);
}

/// False for a key that deletes nothing.
bool QConsole::HandleDeletion(QKeyEvent *event)
{
    const bool wholeLine = event->key() == Qt::Key_Escape || event->matches(QKeySequence::DeleteCompleteLine);
    QTextCursor doomed = wholeLine ? CurrentCommand() : textCursor();
    const auto reach = [&doomed](QTextCursor::MoveOperation move) {
        if (!doomed.hasSelection())
            doomed.movePosition(move, QTextCursor::KeepAnchor);
    };
    if (event->matches(QKeySequence::DeleteStartOfWord))
        reach(QTextCursor::PreviousWord);
    else if (event->matches(QKeySequence::DeleteEndOfWord))
        reach(QTextCursor::NextWord);
    else if (event->matches(QKeySequence::DeleteEndOfLine))
        reach(QTextCursor::EndOfBlock);
    else if (wholeLine || event->key() == Qt::Key_Backspace || event->matches(QKeySequence::Backspace))
        reach(QTextCursor::PreviousCharacter); // an empty line goes itself
    else if (event->matches(QKeySequence::Delete))
        reach(QTextCursor::NextCharacter);
    else
        return false;
    if (doomed.selectionStart() >= EditionStart())
        doomed.removeSelectedText();
    return true;
}

/// False for a key that is no special move. No move ends inside a prompt.
bool QConsole::HandleMove(QKeyEvent *event)
{
    const bool plain = (event->modifiers() & ~Qt::KeypadModifier) == Qt::NoModifier;
    const auto mode =
        event->modifiers() & Qt::ShiftModifier ? QTextCursor::KeepAnchor : QTextCursor::MoveAnchor;
    const QTextCursor cursor = textCursor();
    switch (event->key()) {
    case Qt::Key_Up:
    case Qt::Key_Down: {
        const int step = event->key() == Qt::Key_Up ? -1 : 1;
        if (plain && cursor.position() >= EditionStart())
            Recall(step);
        else if (plain)
            MoveToOtherLine(step);
        return plain;
    }
    case Qt::Key_Home:
        moveCursor(QTextCursor::StartOfBlock, mode);
        break;
    case Qt::Key_Left:
        QPlainTextEdit::keyPressEvent(event);
        break;
    case Qt::Key_Right:
        return !cursor.hasSelection() && cursor.atBlockEnd() && HasPrompt(cursor.block().next());
    default:
        return false;
    }
    StepOutOfPrompt(mode);
    return true;
}

void QConsole::StepOutOfPrompt(QTextCursor::MoveMode mode)
{
    QTextCursor cursor = textCursor();
    if (!HasPrompt(cursor.block()) || cursor.positionInBlock() >= prompt.size())
        return;
    cursor.setPosition(cursor.block().position() + int(prompt.size()), mode);
    setTextCursor(cursor);
}

/// From an earlier command to the next command, else to the next line.
void QConsole::MoveToOtherLine(int step)
{
    const QTextCursor start = textCursor();
    QTextCursor cursor = start;
    const auto move = step < 0 ? QTextCursor::Up : QTextCursor::Down;
    bool moved = cursor.movePosition(move);
    while (moved && HasPrompt(start.block()) && !HasPrompt(cursor.block()))
        moved = cursor.movePosition(move);
    if (moved || step > 0)
        setTextCursor(cursor);
    StepOutOfPrompt(QTextCursor::MoveAnchor);
}

/// From line to line of a command that is being written. False for one line, and for what was recalled.
bool QConsole::MoveInInput(int step)
{
    const QString input = SelectedText(Input());
    if (!input.contains('\n') || input == history.value(historyPosition))
        return false;
    QTextCursor cursor = textCursor();
    cursor.movePosition(step < 0 ? QTextCursor::Up : QTextCursor::Down);
    cursor.setPosition(std::max(cursor.position(), EditionStart()));
    setTextCursor(cursor);
    return true;
}

/// Passes over entries that are the same as the input.
void QConsole::Recall(int step)
{
    if (MoveInInput(step) || history.isEmpty())
        return;
    QTextCursor input = Input();
    const QString current = SelectedText(input);
    const qsizetype last = step < 0 ? 0 : history.size() - 1;
    do
        historyPosition = std::clamp<qsizetype>(historyPosition + step, 0, history.size() - 1);
    while (historyPosition != last && history[historyPosition] == current);
    input.insertText(history[historyPosition]);
    setTextCursor(input);
}

/// Executes each command between the prompt and the end of the cursor's line. One that isn't complete goes on
/// to a new line.
void QConsole::handleReturnKeyPress()
{
    moveCursor(QTextCursor::EndOfBlock);
    QTextCursor typed = textCursor();
    typed.setPosition(EditionStart(), QTextCursor::KeepAnchor);
    const QStringList lines = SelectedText(typed).split('\n');

    QString command;
    bool executed = false;
    for (const QString &line : lines) {
        command += line;
        if (command.isEmpty())
            continue;
        if (isCommandComplete(command)) {
            execCommand(std::exchange(command, {}), false, true);
            // A command that closes the program does so before the next one begins.
            QCoreApplication::sendPostedEvents(nullptr, QEvent::MetaCall);
            executed = true;
        } else {
            command += '\n';
        }
    }
    if (!command.isEmpty())
        insertPlainText(executed ? command : "\n");
    else if (!executed)
        execCommand({}, false, true);
}

void QConsole::handleTabKeyPress()
{
    if (!Complete(&QConsole::suggestCommand, " ") && !Complete(&QConsole::suggestPath, ""))
        insertPlainText("\t");
}

/// False when there is no candidate. A letter typed into the list narrows it.
bool QConsole::Complete(Suggest suggest, const QString &afterChoice)
{
    QString prefix;
    const QStringList candidates = (this->*suggest)(getCurrentCommand(), prefix);
    if (candidates.size() <= 1) {
        if (!candidates.isEmpty())
            replaceCurrentCommand(prefix + candidates.first());
        return !candidates.isEmpty();
    }
    PopupCompleter popup(candidates, this);
    if (popup.Choose(*this)) {
        replaceCurrentCommand(prefix + popup.getChosenText() + afterChoice);
    } else if (QKeyEvent *key = popup.getClosingKey()) {
        keyPressEvent(key);
        if (key->key() != Qt::Key_Enter)
            Complete(suggest, afterChoice);
    }
    return true;
}

void QConsole::mousePressEvent(QMouseEvent *event)
{
    QPlainTextEdit::mousePressEvent(event);
    if (!textCursor().hasSelection())
        StepOutOfPrompt(QTextCursor::MoveAnchor);
}

void QConsole::cut()
{
    if (isSelectionInEditionZone())
        QPlainTextEdit::cut();
    else
        copy();
}

void QConsole::insertFromMimeData(const QMimeData *source)
{
    if (!isSelectionInEditionZone())
        return;
    insertPlainText(source->text());
    ensureCursorVisible();
}

void QConsole::dragMoveEvent(QDragMoveEvent *event)
{
    const QTextCursor target = cursorForPosition(event->position().toPoint());
    if (target.position() >= EditionStart())
        event->accept(cursorRect(target));
    else
        event->ignore(cursorRect(target));
}

/// Always copies: a move would take the text out of earlier output.
void QConsole::dropEvent(QDropEvent *event)
{
    setTextCursor(cursorForPosition(event->position().toPoint()));
    insertFromMimeData(event->mimeData());
    event->setDropAction(Qt::CopyAction);
    event->accept();
}

void QConsole::contextMenuEvent(QContextMenuEvent *event)
{
    QMenu menu(this);
    menu.addAction(tr("Cut"), QKeySequence("Ctrl+X"), this, &QConsole::cut);
    menu.addAction(tr("Copy"), QKeySequence("Ctrl+Ins"), this, &QConsole::copy);
    menu.addAction(tr("Paste"), QKeySequence("Ctrl+V"), this, &QConsole::paste);
    menu.addSeparator();
    menu.addAction(tr("Select All"), QKeySequence("Ctrl+A"), this, &QConsole::selectAll);
    menu.addSeparator();
    menu.addAction(tr("Clear console"), this, &QConsole::ClearConsoleAddPrompt);
    menu.exec(event->globalPos());
}
