#include "foundation/text/xml_element.h"

XmlElement XmlElement::Root(const QByteArray &text, QString *problem)
{
    QXmlStreamReader xml(text);
    xml.readNextStartElement();
    XmlElement root(xml, 0);
    while (!xml.atEnd()) // what follows must be well-formed too
        xml.readNext();
    if (problem && xml.hasError())
        *problem = QString("%1\n\nLine : %2\nColumn : %3\n")
                       .arg(xml.errorString(), QString::number(xml.lineNumber()),
                            QString::number(xml.columnNumber()));
    return root;
}

XmlElement::XmlElement(QXmlStreamReader &xml, int depth)
    : name(xml.name().toString()), attributes(xml.attributes())
{
    constexpr int maxDepth = 100; // far beyond any real file; a damaged one mustn't exhaust the stack
    while (xml.readNextStartElement()) {
        if (depth < maxDepth)
            children.push_back(XmlElement(xml, depth + 1));
        else
            xml.skipCurrentElement();
    }
}
