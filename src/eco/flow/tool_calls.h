#pragma once

#include "vendortool/hdl/template_text.h"

#include <QStringList>

class VivadoIntf;

// How the ECO talks to the vendor tool: without a time limit, from any thread.

struct ToolReply {
    bool ok = false;
    QString text; // the reply, or why there is none
};

ToolReply SendToTool(VivadoIntf &link, const QString &command);
/// The values of the script's tags are Tcl already.
ToolReply SourceInTool(VivadoIntf &link, const QString &script, const TagValues &values = {});

/// A script of the folder "scripts".
QString EcoScript(const QString &name);
/// A value of the line with which such a script answers: "success=1,conflictCntr=2,...".
QString ResultValue(const QString &resultLine, const QString &key);
