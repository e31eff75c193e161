#pragma once

#include <QMap>
#include <QStringList>

class VivadoIntf;

// How the ECO talks to the vendor tool: without a time limit, from any thread.

struct ToolReply {
    bool ok = false;
    QString text; // the reply, or why there is none
};

/// By the names of a script's placeholders, without their angle brackets. The values are Tcl already.
using Placeholders = QMap<QString, QString>;

ToolReply SendToTool(VivadoIntf &link, const QString &command);
/// Fills the placeholders in one pass, so that a value that looks like one stays as it is.
ToolReply SourceInTool(VivadoIntf &link, const QString &script, const Placeholders &values = {});

/// A script of the folder "scripts".
QString EcoScript(const QString &name);
/// A value of the line with which such a script answers: "success=1,conflictCntr=2,...".
QString ResultValue(const QString &resultLine, const QString &key);
/// For a placeholder that stands inside braces.
QString TclListItems(const QStringList &names);
