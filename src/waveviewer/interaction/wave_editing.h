#pragma once

#include "waveviewer/display/refresh_flags.h"
#include "waveviewer/model/object_reorder.h"

#include <optional>

class WavePanel;
enum class ColorKind;
enum ValueRadix : quint32;

/// The commands that change how the selected rows look and where they stand. Without a selection they do
/// nothing.
class WaveEditing
{
public:
    /// The panel is borrowed.
    explicit WaveEditing(WavePanel *panel);

    void WaveCopy() { Remember(false); }
    void WaveCut() { Remember(true); }
    /// Behind the first selected row.
    void WavePaste();
    void WaveDelete();
    void SwapSignals();
    /// Asks for a name.
    void WaveMakeGroup();
    void WaveSplitGroup();
    /// Asks for a text.
    void AddSeparator();

    /// To the clipboard, a line for each row.
    void CopyTexts(bool names, bool values);
    /// Of one row, which is selected.
    void WaveRenameDialog(std::optional<quint32> rowId);
    /// Asks for a height.
    void WaveSetHeight();
    /// Asks for a colour, but for the default ones.
    void SetColor(ColorKind kind);
    void SetRadix(ValueRadix radix);
    /// Text or levels.
    void ShowLiteral();
    /// Curves, for which a dialog asks for more.
    void ShowAnalog();

    void ToggleShortLongSignalName();

    /// Changes rows while no refresh reads them, has them stored and shows the result.
    void Change(RefreshFlags refresh, const std::function<void()> &change);

    ObjectReorder &GetReorder() { return reorder; }
    /// Those that are still there; with the refresh lock held.
    QList<CfgObject *> Rows(const QList<quint32> &rowIds) const;

private:
    void Remember(bool move);
    /// Rows are known by their ids while the user answers a dialog.
    QList<quint32> SelectedIds() const;

    WavePanel *panel;
    WavesCfg *wavesCfg;
    ObjectReorder reorder;
};
