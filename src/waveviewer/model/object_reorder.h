#pragma once

#include "waveviewer/model/waves_cfg.h"

/// Rearranges the rows of a waves configuration, and remembers what the user copied or cut.
///
/// Rows are placed at a target: before or after it; a group also takes rows in, at its top. The bits of a
/// bus stay together, so at a bit rows are placed beside the bus. Without a target the end is meant.
///
/// Where a list holds a row and others inside it, these go along with it and aren't treated on their own.
class ObjectReorder
{
public:
    explicit ObjectReorder(WavesCfg *wavesCfg) : wavesCfg(wavesCfg) {}

    /// Remembers rows, to be copied or moved by the next pastes.
    void SetSelectObjects(const QList<CfgObject *> &objects, bool move);
    /// Rows that were deleted since come back if they were hidden.
    void PasteSelectedObjects(CfgObject *target, bool above);

    /// Does nothing when the target is one of the rows. Those around the target stay where they are.
    void MoveWaves(bool above, CfgObject *target, const QList<CfgObject *> &objects);
    void CopyWaves(bool above, CfgObject *target, const QList<CfgObject *> &objects);
    /// Places new rows at a target.
    void Place(bool above, CfgObject *target, CfgObjects rows);
    /// Shows signals by their names in the database, as they look elsewhere or looked when they were hidden.
    void AddSignals(bool above, CfgObject *target, const QStringList &names);

    /// Puts the rows into a new group, in place of the first of them.
    GroupCfg *MakeGroup(const QString &name, const QList<CfgObject *> &objects);
    /// Puts what is inside in place of the group.
    void SplitGroup(GroupCfg *group);
    void AddSeparator(const QString &name, CfgObject *target);

    /// The waves that are deleted go to the hidden ones, unless another row shows the signal.
    void Delete(const QList<CfgObject *> &objects);
    /// Reverses the order of the rows, and gathers them where the first one is.
    void SwapObjects(const QList<CfgObject *> &objects);

private:
    CfgObjects Take(const QList<CfgObject *> &objects);

    WavesCfg *wavesCfg;
    QList<quint32> remembered; // by object id
    bool moveRemembered = true;
};
