#pragma once

#include "waveviewer/model/cfg_row.h"

#include <algorithm>
#include <functional>
#include <mutex>
#include <vector>

class CfgObject;
using CfgObjects = std::vector<std::unique_ptr<CfgObject>>;

/// One row of the viewer: a wave, a group of rows or a separator. Rows form a tree, whose root is the
/// WavesCfg.
///
/// A row has an id of its own, which no other row of the program ever gets.
class CfgObject
{
public:
    enum ObjectType : quint32 { Undefined = 0, Wave = 1, Separator = 2, Group = 4 };

    virtual ~CfgObject();
    CfgObject &operator=(const CfgObject &) = delete;

    /// A copy with all that is inside, each under a new id and outside of the tree.
    std::unique_ptr<CfgObject> New() const;
    /// The rows as they were stored.
    static std::unique_ptr<CfgObject> New(const StoredRow &stored);

    /// Undefined for the root.
    ObjectType getObjectType() const { return objectType; }
    quint32 getObjectId() const { return objectId; }

    // What is stored.
    QString getName() const { return row.name; }
    void setName(const QString &value);
    /// In pixels, spacing included. A row never gets lower than a mouse can find.
    quint32 getHeight() const { return row.height; }
    void setHeight(quint32 value) { Change(row.height, std::max(value, leastHeight)); }
    static constexpr quint32 leastHeight = 8;
    /// Whether the rows inside are shown.
    bool getExpanded() const { return row.expanded; }
    void setExpanded(bool value) { Change(row.expanded, value); }
    QColor getNameColor() const { return row.nameColor; }
    void setNameColor(const QColor &value) { Change(row.nameColor, value); }

    // What the display notes.
    bool getSelected() const { return selected; }
    void setSelected(bool value) { selected = value; }
    /// The pixels above the row; see WavesCfg::UpdateVerticalOffsets().
    quint32 getVerticalOffset() const { return verticalOffset; }
    void setVerticalOffset(quint32 value) { verticalOffset = value; }
    /// In pixels; 0 when the name hasn't been measured.
    int getNameStringWidth() const { return nameStringWidth; }
    void setNameStringWidth(int value) { nameStringWidth = value; }

    // The tree.

    /// The row around this one, or the root; null outside of the tree.
    CfgObject *getParent() const { return parent; }
    /// 0 at the top level.
    int getIndentLevel() const { return parent ? parent->getIndentLevel() + 1 : -1; }
    /// The rows directly inside, from top to bottom: those of a group, or the bits of a bus.
    const CfgObjects &getChildren() const { return children; }
    bool HasChildren() const { return !children.empty(); }
    bool IsInside(const CfgObject *ancestor) const;
    size_t IndexOf(const CfgObject *child) const;

    /// Puts rows before the child at this place, or at the end.
    void Insert(size_t index, CfgObjects rows);
    /// At the end.
    void addChild(std::unique_ptr<CfgObject> row);
    /// Takes out those that the condition picks; all without one.
    CfgObjects TakeChildren(const std::function<bool(const CfgObject *)> &pick = {});

    /// What the file keeps of this row and of all inside. It costs nothing while nothing changed. In any
    /// thread, as long as no rows come, go or move.
    std::shared_ptr<const StoredRow> Stored() const;

protected:
    explicit CfgObject(ObjectType type);
    CfgObject(const CfgObject &other);

    template <typename T>
    void Change(T &field, const T &value)
    {
        if (field == value)
            return;
        {
            const std::lock_guard lock(storing);
            field = value;
        }
        Changed();
    }

    CfgRow row;

private:
    void Changed();
    std::shared_ptr<const StoredRow> Store() const;

    // Rows may be stored while another thread changes them.
    static inline std::mutex storing;

    ObjectType objectType;
    quint32 objectId;
    CfgObject *parent = nullptr;
    CfgObjects children;

    bool selected = false;
    quint32 verticalOffset = 0;
    int nameStringWidth = 0;

    // When a row has it, so have all rows inside.
    mutable std::shared_ptr<const StoredRow> stored;
};

/// Visits the rows inside from top to bottom, those inside folded ones only when asked to.
template <typename Visit>
void ForEachRow(const CfgObject &around, bool alsoFolded, const Visit &visit)
{
    for (const std::unique_ptr<CfgObject> &row : around.getChildren()) {
        visit(row.get());
        if (alsoFolded || row->getExpanded())
            ForEachRow(*row, alsoFolded, visit);
    }
}

/// A heading that folds the rows inside it.
class GroupCfg : public CfgObject
{
public:
    GroupCfg() : CfgObject(Group) {}
};

/// A line of text between the waves.
class SeparatorCfg : public CfgObject
{
public:
    SeparatorCfg() : CfgObject(Separator) {}
};
