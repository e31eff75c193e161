#include "debugging/equations/line_edit_with_context_menu.h"

#include <QKeyEvent>
#include <QMenu>
#include <QRegularExpression>

constexpr int editingKeys[] = {Qt::Key_Backspace, Qt::Key_Delete, Qt::Key_Return, Qt::Key_Home, Qt::Key_End,
                               Qt::Key_Left,      Qt::Key_Right,  Qt::Key_Up,     Qt::Key_Down};

LineEditWithContextMenu::LineEditWithContextMenu(QWidget *parent) : LineEditWithRadix(parent)
{
    connect(this, &QLineEdit::editingFinished, this, [this] {
        SetValue(Value());
        clicked = false;
    });
}

void LineEditWithContextMenu::SetValue(const QString &newValue)
{
    value = Format().Checked(newValue).value_or(newValue);
    setText(value);
}

QSize LineEditWithContextMenu::minimumSizeHint() const
{
    constexpr int mostDigits = 32;
    const QFontMetrics metrics = fontMetrics();
    QSize size = LineEditWithRadix::minimumSizeHint(); // for one character, the widest of all
    size.rwidth() += metrics.horizontalAdvance(QString(std::min(Format().MaxLength(), mostDigits), '0')) + 2 -
                     metrics.maxWidth();
    return size;
}

void LineEditWithContextMenu::contextMenuEvent(QContextMenuEvent *event)
{
    auto *menu = new QMenu(this);
    menu->setAttribute(Qt::WA_DeleteOnClose);
    for (const QChar letter : QStringView(u"X01RFBN")) {
        menu->addAction(probeWidth == 1 ? QString(letter) : tr("all %1").arg(letter), this,
                        [this, letter] { emit SetAll(letter); });
    }
    if (probeWidth > 1) {
        menu->addSeparator();
        QMenu *radixes = menu->addMenu(tr("Radix"));
        for (const TriggerRadixRow &row : triggerRadixes) {
            QString text = Value();
            const bool possible = Format().Convert(text, row.value) == 0;
            radixes->addAction(tr(row.label), this, [this, &row] { emit RadixChanged(row.value); })
                ->setEnabled(possible);
        }
    }
    menu->popup(event->globalPos());
}

void LineEditWithContextMenu::focusOutEvent(QFocusEvent *event)
{
    clicked = false;
    LineEditWithRadix::focusOutEvent(event);
}

/// A value always fills its places, so a further digit would be one too many. That's why the first click
/// selects all of it, unless the mouse has selected a part.
void LineEditWithContextMenu::mouseReleaseEvent(QMouseEvent *event)
{
    LineEditWithRadix::mouseReleaseEvent(event);
    const bool first = event->button() == Qt::LeftButton && !std::exchange(clicked, true);
    if (first && !isModified() && !hasSelectedText())
        selectAll();
}

/// Qt would select a word, and the sign of a number is none.
void LineEditWithContextMenu::mouseDoubleClickEvent(QMouseEvent *) { selectAll(); }

void LineEditWithContextMenu::keyPressEvent(QKeyEvent *event)
{
    if (std::ranges::count(editingKeys, event->key()))
        LineEditWithRadix::keyPressEvent(event);
    else if (event->modifiers() == Qt::ControlModifier)
        ControlKey(event);
    else if (event->text() == "x" && text() == "0" && !hasSelectedText() &&
             Format().Digits().bitsPerDigit > 1)
        insert("x"); // the next key tells whether it is a digit: in "0x1F" it is none
    else
        Type(event->text().toUpper());
}

void LineEditWithContextMenu::ControlKey(QKeyEvent *event)
{
    if (event->key() == Qt::Key_C) {
        copy();
    } else if (event->key() == Qt::Key_V) {
        Paste();
    }
    for (const TriggerRadixRow &row : triggerRadixes) {
        if (row.key == event->key())
            emit RadixChanged(row.value);
    }
}

/// Of what is too long the last places stay.
void LineEditWithContextMenu::Paste()
{
    static const QRegularExpression prefix("^(0x)+(?=[^xX])"); // also one behind a typed one
    paste();
    QString pasted = text();
    pasted.removeIf(
        [this](QChar c) { return !Format().Digits().characters.contains(c, Qt::CaseInsensitive); });
    if (Format().Digits().bitsPerDigit > 1)
        pasted.remove(prefix);
    setText(pasted.toUpper().right(Format().MaxLength()));
    setModified(true);
}

void LineEditWithContextMenu::Type(const QString &character)
{
    if (character.size() != 1 || !Format().Digits().characters.contains(character))
        return;
    if (Format().IsNumber() && text() == "X")
        selectAll(); // it stands for no number, and can't be a part of one
    // Only another X makes digits of it.
    if (text() == "0x" && cursorPosition() == 2 && !hasSelectedText()) {
        selectAll();
        if (character == "X")
            insert("0X");
    }
    if (hasSelectedText() || Format().HasRoom(text(), character))
        insert(character);
}
