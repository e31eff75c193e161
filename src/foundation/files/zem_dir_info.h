#pragma once

#include <memory>
#include <QString>
#include <vector>

/// One entry of a directory listing of the appliance, with what a directory holds below it.
class ZemDirInfoItem
{
public:
    enum Type { Unknown = 0, File = 1, Directory = 2 };

    Type getType() const { return type; }
    void setType(Type value) { type = value; }
    QString getAttributes() const { return attributes; }
    void setAttributes(const QString &value) { attributes = value; }
    qint64 getSize() const { return size; }
    void setSize(qint64 value) { size = value; }
    /// As the appliance writes it.
    QString getDateTime() const { return dateTime; }
    void setDateTime(const QString &value) { dateTime = value; }
    QString getName() const { return name; }
    void setName(const QString &value) { name = value; }

    void AddDirInfoItem(std::unique_ptr<ZemDirInfoItem> child) { children.push_back(std::move(child)); }
    int DirInfoItemCount() const { return int(children.size()); }
    /// Null for an index outside the list.
    ZemDirInfoItem *DirInfoItemAt(int index) const
    {
        return index >= 0 && index < DirInfoItemCount() ? children[size_t(index)].get() : nullptr;
    }

private:
    Type type = Unknown;
    QString attributes;
    qint64 size = 0;
    QString dateTime;
    QString name;
    std::vector<std::unique_ptr<ZemDirInfoItem>> children;
};

/// A directory listing of the appliance.
class ZemDirInfo
{
public:
    /// Null until the listing has been filled.
    ZemDirInfoItem *getDirInfoItem() const { return root.get(); }
    void setDirInfoItem(std::unique_ptr<ZemDirInfoItem> item) { root = std::move(item); }

private:
    std::unique_ptr<ZemDirInfoItem> root;
};
