#pragma once

#include <QMap>
#include <QString>

/// The values of a template's tags, by their names without the angle brackets.
using TagValues = QMap<QByteArray, QString>;

/// Replaces every <name> that has a value, in one pass: a value that looks like a tag stays as it is.
QByteArray ReplaceTemplate(const QByteArray &text, const TagValues &values);

/// A script of the program's resources, filled. The values are Tcl already.
QString FilledScript(const QString &path, const TagValues &values = {});

inline QString Decimal(qint64 number) { return QString::number(number); }
