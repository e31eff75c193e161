#pragma once

#include "waveviewer/model/sdf_action.h"

#include <functional>

/// Leaves out the edits whose results nobody needs: neither the caller nor a later edit that is needed
/// itself.
QList<SdfAction> NeededActions(const QList<SdfAction> &actions,
                               const std::function<bool(int signalId)> &needed);

/// The edits whose results are in the database.
QList<SdfAction> EditsOf(const SdfIntf &sdfIntf);

/// The bus edits of one signal database, each after those whose results it uses.
class SdfActionTree
{
public:
    explicit SdfActionTree(SdfIntf *sdfIntf) : sdfIntf(sdfIntf) {}

    const QList<SdfAction> &AllActions() const { return actions; }
    void Clear() { actions.clear(); }

    /// Makes an edit that the user asks for and records it. Nothing is written when the database has the
    /// result, of an earlier edit for instance; the action gets its ids all the same. 0 or an error code.
    int Make(SdfAction &action, SdfIntf::Percent *progress = nullptr, bool *written = nullptr);

    /// Takes over the edits of a configuration file. Those whose sources nobody makes are left out.
    void PopulateTree(QList<SdfAction> stored);
    void KeepNeeded(const std::function<bool(int signalId)> &needed)
    {
        actions = NeededActions(actions, needed);
    }
    /// Adds the edits whose results are in the database, but aren't recorded.
    void AddMadeBefore();

    /// Makes the edits whose results the database lacks. Returns the result of the last one made. Show
    /// receives the text of the edit that begins, and an empty one at the end.
    int Exec(SdfIntf::Percent *progress, bool &executed,
             const std::function<void(const QString &text)> &show);

private:
    SdfIntf *sdfIntf;
    QList<SdfAction> actions;
};
