#pragma once

#include "foundation/results/zem_res.h"

class DataProbesRemapping;
class QJsonArray;
class QJsonValue;

/// A probe remapping file (.pcf): JSON that lists what an engineer would do by hand in the remapping dialog.
/// remap_cfg_file_read.cpp reads it, remap_cfg_file_exec.cpp runs it.
class RemapCfgFile
{
public:
    struct Action {
        enum Kind { SelectCaptureUnit, SelectDataGroup, Reset, Rename, MakeBus };

        Kind kind;
        QString name = {};  // of what is selected, or the new one
        QString probe = {}; // to be renamed, or the first of the bus
        QString lastProbe = {};
    };

    /// Reads the whole file, so one with any fault does nothing.
    ZemRes ReadCfgFile(const QString &path);
    /// Stops at the first action that fails.
    ZemRes Exec(DataProbesRemapping &dialog) const;

private:
    struct Level;

    ZemRes ParseDocument(const QJsonValue &document);
    ZemRes ParseLevel(const Level &level, const QJsonValue &element);
    ZemRes ParseRuvirActions(const QJsonArray &elements);
    ZemRes ParseRuvirAction(const QString &key, const QJsonValue &value);

    QList<Action> actions;
};
