#pragma once

#include <optional>
#include <QByteArray>
#include <QString>

// A template, such as zmi_top_x.vhd, is used up: it is deleted when read, and zmi_top.vhd takes its place.

/// Reads a template and deletes it. Nothing when it can't be read.
std::optional<QByteArray> TakeTemplate(const QString &path);
/// Without the "_x" before the extension; any other stays.
QString FilledName(const QString &templatePath);
