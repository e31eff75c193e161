#pragma once

#include <QLabel>
#include <QLineEdit>
#include <QValidator>

// What the forms of the insertion pages have in common.

/// A child under the name by which style sheets and tests find it. The arguments go before the parent.
template <class Widget, class... Arguments>
Widget *Named(const char *name, QWidget *parent, const Arguments &...arguments)
{
    auto *widget = new Widget(arguments..., parent);
    widget->setObjectName(name);
    return widget;
}

/// A bold line. It shows names as they are, also those that look like markup.
inline QLabel *Heading(const char *name, QWidget *parent, const QString &text, int pointSize)
{
    auto *label = Named<QLabel>(name, parent, text);
    label->setTextFormat(Qt::PlainText);
    QFont font = label->font();
    font.setBold(true);
    font.setPointSize(pointSize);
    label->setFont(font);
    return label;
}

/// The name of what a form shows. A long one doesn't widen the form.
inline QLabel *FormTitle(QWidget *form, const QString &text)
{
    QLabel *title = Heading("title_label", form, text, 12);
    title->setAlignment(Qt::AlignCenter);
    title->setWordWrap(true);
    title->setMinimumWidth(1);
    return title;
}

inline QLineEdit *MegahertzField(const char *name, QWidget *parent)
{
    auto *field = Named<QLineEdit>(name, parent);
    field->setValidator(new QRegularExpressionValidator(QRegularExpression(R"((\d*|\d*\.\d*))"), field));
    return field;
}
