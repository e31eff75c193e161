#pragma once

#include "foundation/widgets/look.h"
#include "foundation/widgets/named.h"

#include <QLabel>
#include <QLineEdit>
#include <QValidator>

// What the forms of the insertion pages have in common.

/// The name of what a form shows. A long one doesn't widen the form.
inline QLabel *FormTitle(QWidget *form, const QString &text)
{
    QLabel *title = PageTitle(text, form, "title_label");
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
