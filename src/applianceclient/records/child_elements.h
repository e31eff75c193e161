#pragma once

#include <QDomElement>
#include <QList>

/// The children of this name, in the order of the document.
inline QList<QDomElement> ChildElements(const QDomElement &parent, const QString &name)
{
    QList<QDomElement> children;
    for (QDomElement child = parent.firstChildElement(name); !child.isNull();
         child = child.nextSiblingElement(name))
        children.append(child);
    return children;
}
