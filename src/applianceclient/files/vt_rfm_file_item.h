#pragma once

#include <QDateTime>
#include <QList>

class VtRfmAttributes
{
public:
    VtRfmAttributes() = default;
    VtRfmAttributes(qint64 size, bool readOnly, const QDateTime &modified)
        : size(size), readOnly(readOnly), modified(modified)
    {
    }

    qint64 getSize() const { return size; }
    bool getReadOnly() const { return readOnly; }
    QDateTime getModified() const { return modified; }

private:
    qint64 size = 0;
    bool readOnly = true;
    QDateTime modified;
};

/// A file or folder of the appliance, as a node of a tree. It owns its children.
class VtRfmFileItem
{
public:
    enum FileType { Folder = 0, File = 1 };

    VtRfmFileItem(FileType fileType, const QString &fileName, const VtRfmAttributes &attributes = {},
                  Qt::CheckState checkState = Qt::Unchecked)
        : fileType(fileType), attributes(attributes), fileName(fileName), checkState(checkState)
    {
    }
    ~VtRfmFileItem() { Clear(); }
    Q_DISABLE_COPY_MOVE(VtRfmFileItem)

    FileType getFileType() const { return fileType; }
    const VtRfmAttributes &getAttributes() const { return attributes; }
    QString getFileName() const { return fileName; }
    void setFileName(const QString &value) { fileName = value; }
    Qt::CheckState getCheckState() const { return checkState; }
    void setCheckState(Qt::CheckState value) { checkState = value; }
    /// The names from below the root down to this one; empty for the root.
    QString getFilePath() const;

    VtRfmFileItem *getParent() const { return parent; }
    /// Its place among the children of its parent.
    int row() const { return parent ? int(parent->children.indexOf(this)) : 0; }
    int childCount() const { return int(children.size()); }
    /// Null for a row outside the list.
    VtRfmFileItem *child(int row) const { return children.value(row); }
    /// Takes the item over.
    void addChild(VtRfmFileItem *item);
    /// Gives the item to the caller. False when it is no child.
    bool takeChild(VtRfmFileItem *item);
    void Clear();

    /// Appends what is checked below this item. With filesOnly, a checked folder counts as its files.
    void getSelectedFilePaths(QList<QString> &paths, bool filesOnly) const;

    static bool SortByName(const VtRfmFileItem *a, const VtRfmFileItem *b)
    {
        return a->fileName < b->fileName;
    }

private:
    FileType fileType;
    VtRfmAttributes attributes;
    QString fileName;
    Qt::CheckState checkState;
    VtRfmFileItem *parent = nullptr;
    QList<VtRfmFileItem *> children;
};
