#pragma once

#include <cmath>
#include <QDomElement>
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

class AttributeWriter
{
public:
    explicit AttributeWriter(const QDomElement &element) : element(element) {}

    template <class T>
    void operator()(const QString &name, const T &field, AttributeRule rule = AlwaysWritten)
    {
        if ((rule & LeaveOutWhenZero) && field == T{})
            return;
        if constexpr (std::is_same_v<T, QString> || std::is_same_v<T, double>)
            element.setAttribute(name, field);
        else if constexpr (std::is_signed_v<T> || std::is_enum_v<T>)
            element.setAttribute(name, qlonglong(field));
        else
            element.setAttribute(name, qulonglong(field));
    }

private:
    QDomElement element;
};

class AttributeReader
{
public:
    explicit AttributeReader(const QDomElement &element) : element(element) {}

    template <class T>
    void operator()(const QString &name, T &field, AttributeRule rule = AlwaysWritten) const
    {
        if (!(rule & KeepWhenMissing) || element.hasAttribute(name))
            field = Value<T>(element.attribute(name));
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

    QDomElement element;
};

template <class T>
void WriteAttributes(const QDomElement &element, const T &object)
{
    T::VisitAttributes(AttributeWriter(element), object);
}

template <class T>
void ReadAttributes(const QDomElement &element, T &object)
{
    T::VisitAttributes(AttributeReader(element), object);
}

/// Appends an empty child element.
inline QDomElement AddElement(QDomElement parent, const QString &name)
{
    return parent.appendChild(parent.ownerDocument().createElement(name)).toElement();
}

/// Calls the function with every child element, in the order of the file.
void ForEachElement(const QDomElement &parent, auto function)
{
    for (QDomElement child = parent.firstChildElement(); !child.isNull(); child = child.nextSiblingElement())
        function(child);
}
