#include "foundation/widgets/look.h"

#include <QIcon>
#include <QImageReader>
#include <QLabel>
#include <QStyle>

static QLabel *HeadingOfKind(const char *kind, const QString &text, QWidget *parent, const char *name)
{
    auto *label = new QLabel(text, parent);
    label->setObjectName(name);
    label->setTextFormat(Qt::PlainText);
    label->setProperty("heading", kind);
    label->setIndent(0); // a label with a border would indent its text
    return label;
}

QLabel *PageTitle(const QString &text, QWidget *parent, const char *name)
{
    return HeadingOfKind("page", text, parent, name);
}

QLabel *Heading(const QString &text, QWidget *parent, const char *name)
{
    return HeadingOfKind("plain", text, parent, name);
}

QLabel *SectionHeading(const QString &text, QWidget *parent, const char *name)
{
    return HeadingOfKind("section", text, parent, name);
}

void ShowAsWrong(QWidget *widget, bool wrong)
{
    if (widget->property("error").toBool() == wrong)
        return;
    widget->setProperty("error", wrong);
    // The style sheet doesn't watch properties. A combo box has its text in a child.
    const QWidgetList parts = widget->findChildren<QWidget *>(Qt::FindDirectChildrenOnly) << widget;
    for (QWidget *part : parts) {
        part->style()->unpolish(part);
        part->style()->polish(part);
    }
    widget->update();
}

QPixmap Picture(const QString &file) { return QIcon(file).pixmap(QImageReader(file).size()); }
