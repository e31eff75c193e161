#pragma once

#include <QString>

/// Something that has a name in the engineer's design: a cell or a net.
class NetlistItem
{
public:
    /// The parent is the cell around the item, and outlives it. The top has none.
    explicit NetlistItem(const NetlistItem *parent) : parent(parent) {}
    virtual ~NetlistItem() = default;

    const NetlistItem *Parent() const { return parent; }
    /// Relative to the parent.
    void SetName(const QString &value) { name = value; }
    const QString &Name() const { return name; }
    /// Whether the cells inside have been asked for.
    void SetChildrenValid(bool valid) { childrenValid = valid; }
    bool ChildrenValid() const { return childrenValid; }

    /// The name by which the vendor tool knows the item. The top's is empty.
    QString Path() const { return parent ? parent->PathPrefix() + name : QString(); }
    /// What the paths of the items inside begin with.
    QString PathPrefix() const { return parent ? Path() + separator : QString(); }

    /// One for all items. Set it before a second thread reads paths.
    static void SetSeparator(const QString &value) { separator = value; }
    static const QString &Separator() { return separator; }

private:
    static inline QString separator;

    const NetlistItem *parent;
    QString name;
    bool childrenValid = false;
};
