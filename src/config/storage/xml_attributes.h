#pragma once

#include "foundation/text/xml_element.h"

#include <cmath>
#include <QLocale>
#include <QXmlStreamWriter>
#include <type_traits>

// A class of the project file lists its attributes once, for the writer and the reader:
//
//     void CfgDBRuvir::VisitAttributes(auto attribute, auto &probe)
//     {
//         attribute("Name", probe.name);
//         attribute("Width", probe.width, KeepWhenMissing);
//     }
//
// Numbers are decimal, flags are 1 and 0. What is missing or no number of the field's range reads as 0, false
// or an empty text.

enum AttributeRule {
    AlwaysWritten = 0,
    KeepWhenMissing = 1,  // reading a file without the attribute leaves the field as it is
    LeaveOutWhenZero = 2, // 0, false and the empty text aren't written
    Optional = KeepWhenMissing | LeaveOutWhenZero,
};

/// Writes attributes of the element that has begun last.
class AttributeWriter
{
public:
    explicit AttributeWriter(QXmlStreamWriter &xml) : xml(xml) {}

    template <class T>
    void operator()(const QString &name, const T &field, AttributeRule rule = AlwaysWritten) const
    {
        if (!(rule & LeaveOutWhenZero) || field != T{})
            xml.writeAttribute(name, Text(field));
    }

private:
    template <class T>
    static QString Text(const T &field)
    {
        if constexpr (std::is_same_v<T, QString>)
            return Allowed(field);
        else if constexpr (std::is_same_v<T, double>)
            return QString::number(field, 'f', QLocale::FloatingPointShortest);
        else if constexpr (std::is_signed_v<T> || std::is_enum_v<T>)
            return QString::number(qlonglong(field));
        else
            return QString::number(qulonglong(field));
    }

    /// A name may hold characters that no XML has. The writer would spoil all that follows them.
    static QString Allowed(QString text)
    {
        text.removeIf([](QChar character) {
            return character < u' ' ? !QStringView(u"\t\n\r").contains(character) : character >= u'\uFFFE';
        });
        return text.isValidUtf16() ? text : QString::fromUtf8(text.toUtf8());
    }

    QXmlStreamWriter &xml;
};

class AttributeReader
{
public:
    explicit AttributeReader(const XmlElement &element) : element(element) {}

    template <class T>
    void operator()(const QString &name, T &field, AttributeRule rule = AlwaysWritten) const
    {
        if (!(rule & KeepWhenMissing) || element.HasAttribute(name))
            field = Value<T>(element.Attribute(name));
    }

private:
    template <class T>
    static T Value(const QString &text)
    {
        if constexpr (std::is_same_v<T, QString>)
            return text;
        else if constexpr (std::is_same_v<T, bool>)
            return text.toInt() != 0;
        else if constexpr (std::is_same_v<T, double>)
            return std::isfinite(text.toDouble()) ? text.toDouble() : 0;
        else if constexpr (std::is_enum_v<T>)
            return T(Value<std::underlying_type_t<T>>(text));
        else if constexpr (sizeof(T) == 8)
            return std::is_signed_v<T> ? T(text.toLongLong()) : T(text.toULongLong());
        else
            return std::is_signed_v<T> ? T(text.toInt()) : T(text.toUInt());
    }

    const XmlElement &element;
};

/// Writes an element. The function writes its attributes, then its child elements.
void WriteElement(QXmlStreamWriter &xml, const QString &name, auto content)
{
    xml.writeStartElement(name);
    content(AttributeWriter(xml));
    xml.writeEndElement();
}

/// An element that consists of the object's attributes.
template <class T>
void WriteAttributes(QXmlStreamWriter &xml, const QString &name, const T &object)
{
    WriteElement(xml, name, [&](auto attribute) { T::VisitAttributes(attribute, object); });
}

template <class T>
void ReadAttributes(const XmlElement &element, T &object)
{
    T::VisitAttributes(AttributeReader(element), object);
}
