#pragma once

#include <optional>
#include <QString>
#include <Qt>

class CfgObject;
class WavePanel;
class WavesCfg;

/// Selects rows of a panel by the rules of lists: a click selects one row, with Control it adds or removes
/// it, and with Shift it selects all from the row that was selected on its own before.
class WaveSelection
{
public:
    /// The panel is borrowed.
    explicit WaveSelection(WavePanel *panel);

    /// Takes an object id, or nothing for the place below the rows. Other modifiers change nothing.
    void Select(std::optional<quint32> rowId, Qt::KeyboardModifiers modifiers);
    void Add(quint32 rowId);
    /// Of the selected rows the one clicked last, else the first; nothing without any.
    std::optional<quint32> Current() const;
    void SelectAll();
    /// From the first or last selected row on, by keys.
    void SelectNeighbour(bool up, Qt::KeyboardModifiers modifiers);

    /// Selects the next wave whose name matches, in the way that the search was last set up, and brings it
    /// into view, also out of folded groups. Without one nothing is selected, and the answer is false.
    bool Find(const QString &text, bool forward);

private:
    void SelectOnly(const CfgObject *row);
    void SelectRange(const CfgObject *end);
    void Unfold(const CfgObject *row);

    WavePanel *panel;
    WavesCfg *wavesCfg;
    std::optional<quint32> anchor; // by object id: the row clicked last
};
