#pragma once

#include <QXmlStreamReader>
#include <vector>

/// An element of a file, with all that it holds.
///
/// It offers what a reader needs of QDomElement, and is parsed in less than half the time.
class XmlElement
{
public:
    /// The root of a document. When the text isn't well-formed, the problem says why and where.
    static XmlElement Root(const QByteArray &text, QString *problem = nullptr);

    const QString &Name() const { return name; }
    const std::vector<XmlElement> &Children() const { return children; }

    bool HasAttribute(const QString &attribute) const { return attributes.hasAttribute(attribute); }
    QString Attribute(const QString &attribute, const QString &textWhenAbsent = {}) const
    {
        return HasAttribute(attribute) ? attributes.value(attribute).toString() : textWhenAbsent;
    }

private:
    /// Reads on to the end of the element that the reader has reached.
    XmlElement(QXmlStreamReader &xml, int depth);

    QString name;
    QXmlStreamAttributes attributes;
    std::vector<XmlElement> children;
};
