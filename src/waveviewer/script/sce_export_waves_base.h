#pragma once

#include "foundation/commands/script_cmd.h"

/// Rides on "export", and is told how far the export has come: in the GUI thread, and only while the command
/// runs.
class SceExportWavesBase : public ScriptCmdExtension
{
public:
    /// The command's first word when the file goes there. The names of waves follow, which may hold blanks.
    static constexpr char besideTheCapture[] = "SESSION_FOLDER";
    static constexpr char betweenWords[] = "<<<***>>>";

    void SetProgress(short percent) { ProgressHandler(percent); }

protected:
    virtual void ProgressHandler(short percent) = 0;
};
