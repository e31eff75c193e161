#include "waveviewer/dialogs/all_signals_tree_model.h"

#include "waveviewer/model/dragged_signals.h"
#include "waveviewer/model/text_width.h"

#include <QMimeData>
#include <QSet>

/// A signal or a group of them.
struct AllSignalsTreeModel::Item {
    QString name; // in the tree without the groups around it
    Item *around = nullptr;
    QString signal = {}; // the whole name; empty for a group
    std::vector<std::unique_ptr<Item>> inside = {};
    std::vector<Item *> shown = {}; // of those inside
    int row = 0;                    // among the shown ones
    bool expanded = false;

    Item *Add(const QString &newName)
    {
        inside.push_back(std::make_unique<Item>(Item{newName, this}));
        return inside.back().get();
    }
    /// Whether it is shown itself.
    bool ShowMatching(const QString &text)
    {
        shown.clear();
        for (const std::unique_ptr<Item> &item : inside) {
            if (!item->ShowMatching(text))
                continue;
            item->row = int(shown.size());
            shown.push_back(item.get());
        }
        return !shown.empty() || name.contains(text);
    }
    void AddSignalsTo(QStringList &names, QSet<QString> &known) const
    {
        if (!signal.isEmpty() && !known.contains(signal)) {
            known.insert(signal);
            names.append(signal);
        }
        for (const std::unique_ptr<Item> &item : inside)
            item->AddSignalsTo(names, known);
    }
};

AllSignalsTreeModel::AllSignalsTreeModel(QObject *parent) : QAbstractItemModel(parent), root(new Item) {}

AllSignalsTreeModel::~AllSignalsTreeModel() = default;

void AllSignalsTreeModel::setSignals(const QStringList &names, bool asList)
{
    beginResetModel();
    root = std::make_unique<Item>();
    // A "/" at the very start, or behind another one, belongs to the name that follows: no group is nameless.
    const auto nameStart = [](const QString &path) {
        qsizetype divider = path.lastIndexOf('/');
        while (divider > 0 && path[divider - 1] == '/')
            --divider;
        return divider > 0 ? divider + 1 : 0;
    };
    QHash<QString, Item *> groups; // by path
    const std::function<Item *(const QString &)> groupOf = [&](const QString &path) {
        Item *&group = groups[path];
        if (group)
            return group;
        const qsizetype start = nameStart(path);
        Item *around = start == 0 ? root.get() : groupOf(path.first(start - 1));
        return groups[path] = around->Add(path.sliced(start));
    };
    for (const QString &name : names) {
        const qsizetype start = asList ? 0 : nameStart(name);
        Item *around = start == 0 ? root.get() : groupOf(name.first(start - 1));
        around->Add(name.sliced(start))->signal = name;
    }
    root->ShowMatching(nameFilter);
    endResetModel();
}

void AllSignalsTreeModel::setNameFilter(const QString &text)
{
    beginResetModel();
    nameFilter = text;
    root->ShowMatching(text);
    endResetModel();
}

void AllSignalsTreeModel::setShortNames(bool value)
{
    beginResetModel();
    shortNames = value;
    endResetModel();
}

void AllSignalsTreeModel::setExpanded(const QModelIndex &group, bool value)
{
    ItemAt(group)->expanded = value;
}

QModelIndexList AllSignalsTreeModel::ExpandedGroups() const
{
    QModelIndexList groups;
    AddExpandedTo(groups, *root);
    return groups;
}

void AllSignalsTreeModel::AddExpandedTo(QModelIndexList &groups, const Item &around) const
{
    for (Item *item : around.shown) {
        if (item->expanded)
            groups.append(createIndex(item->row, 0, item));
        AddExpandedTo(groups, *item);
    }
}

AllSignalsTreeModel::Item *AllSignalsTreeModel::ItemAt(const QModelIndex &index) const
{
    return index.isValid() ? static_cast<Item *>(index.internalPointer()) : root.get();
}

QModelIndex AllSignalsTreeModel::index(int row, int column, const QModelIndex &parent) const
{
    return hasIndex(row, column, parent) ? createIndex(row, column, ItemAt(parent)->shown[size_t(row)])
                                         : QModelIndex();
}

QModelIndex AllSignalsTreeModel::parent(const QModelIndex &index) const
{
    Item *around = index.isValid() ? ItemAt(index)->around : nullptr;
    return around && around != root.get() ? createIndex(around->row, 0, around) : QModelIndex();
}

int AllSignalsTreeModel::rowCount(const QModelIndex &parent) const
{
    return parent.column() > 0 ? 0 : int(ItemAt(parent)->shown.size());
}

QVariant AllSignalsTreeModel::data(const QModelIndex &index, int role) const
{
    return index.isValid() && role == Qt::DisplayRole ? VisibleName(ItemAt(index)->name, shortNames)
                                                      : QVariant();
}

Qt::ItemFlags AllSignalsTreeModel::flags(const QModelIndex &index) const
{
    return QAbstractItemModel::flags(index) | (index.isValid() ? Qt::ItemIsDragEnabled : Qt::NoItemFlags);
}

QStringList AllSignalsTreeModel::mimeTypes() const { return {draggedSignalNames}; }

QMimeData *AllSignalsTreeModel::mimeData(const QModelIndexList &indexes) const
{
    QStringList names;
    QSet<QString> known;
    for (const QModelIndex &index : indexes)
        ItemAt(index)->AddSignalsTo(names, known);
    auto *data = new QMimeData;
    data->setData(draggedSignalNames, names.join('\n').toUtf8());
    return data;
}
