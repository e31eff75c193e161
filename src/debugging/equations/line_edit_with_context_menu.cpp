#include "debugging/equations/line_edit_with_context_menu.h"

#include <QKeyEvent>
#include <QMenu>
#include <QRegularExpression>

namespace
{

struct RadixChoice {
    const char *radix;
    const char *label;
    Qt::Key key; // with Control
};
constexpr RadixChoice radixChoices[] = {
    {"bin", QT_TRANSLATE_NOOP("LineEditWithContextMenu", "Binary"), Qt::Key_B},
    {"dec", QT_TRANSLATE_NOOP("LineEditWithContextMenu", "Decimal"), Qt::Key_D},
    {"sdec", QT_TRANSLATE_NOOP("LineEditWithContextMenu", "Signed Decimal"), Qt::Key_S},
    {"hex", QT_TRANSLATE_NOOP("LineEditWithContextMenu", "Hexadecimal"), Qt::Key_H},
};

constexpr int editingKeys[] = {Qt::Key_Backspace, Qt::Key_Delete, Qt::Key_Return, Qt::Key_Home, Qt::Key_End,
                               Qt::Key_Left,      Qt::Key_Right,  Qt::Key_Up,     Qt::Key_Down};

} // namespace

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
        for (const RadixChoice &choice : radixChoices) {
            QString text = Value();
            const bool possible = Format().Convert(text, choice.radix) == 0;
            radixes->addAction(tr(choice.label), this, [this, choice] { emit RadixChanged(choice.radix); })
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

/// A value always fills its places, so a key finds room only where it replaces something. That's why the
/// first click selects all of it, unless the mouse has selected a part.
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
    for (const RadixChoice &choice : radixChoices) {
        if (choice.key == event->key())
            emit RadixChanged(choice.radix);
    }
}

void LineEditWithContextMenu::Paste()
{
    static const QRegularExpression separators("[\\s_]");
    const QString before = text();
    paste();
    const QString pasted = text().remove(separators).toUpper();
    setText(Format().Checked(pasted) ? pasted : before);
    setModified(true);
}

void LineEditWithContextMenu::Type(const QString &character)
{
    const ValueFormat format = Format();
    if (character.size() != 1 || !format.Characters().contains(character))
        return;
    if (format.IsDecimal() && text() == "X")
        selectAll(); // it stands for no number, and can't be a part of one
    if (hasSelectedText() || format.HasRoom(text()))
        insert(character);
}
