#pragma once

#include "config/storage/copy_rules.h"

#include <algorithm>
#include <experimental/propagate_const>
#include <memory>
#include <QList>
#include <QString>
#include <vector>

/// A list that owns its items: who may not change the list may not change them either. An item's address
/// stays as long as it is in the list; a copy makes new ones.
template <class T>
class OwnedList
{
public:
    OwnedList() = default;
    OwnedList(const OwnedList &other)
    {
        for (const auto &item : other.items)
            items.push_back(std::make_unique<T>(*item));
    }
    OwnedList(OwnedList &&other) = default;
    OwnedList &operator=(OwnedList other)
    {
        items.swap(other.items);
        return *this;
    }

    bool operator==(const OwnedList &other) const
    {
        return std::ranges::equal(items, other.items,
                                  [](auto &mine, auto &theirs) { return *mine == *theirs; });
    }

    int Count() const { return int(items.size()); }
    auto begin() { return items.begin(); }
    auto end() { return items.end(); }
    auto begin() const { return items.begin(); }
    auto end() const { return items.end(); }

    QList<T *> All() { return Pointers<T>(items); }
    QList<const T *> All() const { return Pointers<const T>(items); }

    /// Null for a place outside the list.
    T *At(int index) { return index >= 0 && index < Count() ? items[index].get() : nullptr; }
    const T *At(int index) const { return index >= 0 && index < Count() ? items[index].get() : nullptr; }
    /// The place of the first item that fits, or -1.
    int IndexOf(auto fits) const
    {
        const auto found = std::ranges::find_if(items, [&](auto &item) { return fits(*item); });
        return found == items.end() ? -1 : int(found - items.begin());
    }

    T *Add(std::unique_ptr<T> item = std::make_unique<T>()) { return Insert(Count(), std::move(item)); }
    T *Insert(int index, std::unique_ptr<T> item)
    {
        return items.insert(items.begin() + index, std::move(item))->get();
    }
    std::unique_ptr<T> TakeAt(int index)
    {
        std::unique_ptr<T> item = std::move(get_underlying(items.at(index)));
        items.erase(items.begin() + index);
        return item;
    }
    void RemoveIf(auto fits)
    {
        std::erase_if(items, [&](auto &item) { return fits(*item); });
    }
    void Clear() { items.clear(); }

private:
    template <class Item>
    static QList<Item *> Pointers(auto &items)
    {
        QList<Item *> all;
        for (auto &item : items)
            all += item.get();
        return all;
    }

    std::vector<std::experimental::propagate_const<std::unique_ptr<T>>> items;
};

/// Gives its items the ids 1, 2, 3, ... No id comes back before the list has been empty.
template <class T>
class NumberedList : public OwnedList<T>
{
public:
    T *AddNumbered()
    {
        if (this->Count() == 0)
            nextId = 1;
        T *const item = this->Add();
        item->SetId(nextId);
        nextId = nextId + 1;
        return item;
    }

    T *ById(int id) { return this->At(IndexOfId(id)); }
    const T *ById(int id) const { return this->At(IndexOfId(id)); }
    int IndexOfName(const QString &name) const
    {
        return this->IndexOf([&](const T &item) { return item.Name() == name; });
    }

private:
    int IndexOfId(int id) const
    {
        return this->IndexOf([&](const T &item) { return item.Id() == id; });
    }

    NotCompared<int> nextId = 1;
};
