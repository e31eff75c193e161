#include "applianceclient/files/vt_rfm_file_item.h"

QString VtRfmFileItem::getFilePath() const
{
    if (!parent)
        return {};
    const QString folder = parent->getFilePath();
    return folder.isEmpty() ? fileName : folder + '/' + fileName;
}

void VtRfmFileItem::addChild(VtRfmFileItem *item)
{
    item->parent = this;
    children.append(item);
}

bool VtRfmFileItem::takeChild(VtRfmFileItem *item)
{
    if (!children.removeOne(item))
        return false;
    item->parent = nullptr;
    return true;
}

void VtRfmFileItem::Clear() { qDeleteAll(std::exchange(children, {})); }

void VtRfmFileItem::getSelectedFilePaths(QList<QString> &paths, bool filesOnly) const
{
    for (const VtRfmFileItem *item : children) {
        const bool chosen = item->fileType == File ? item->checkState != Qt::Unchecked
                                                   : item->checkState == Qt::Checked && !filesOnly;
        if (chosen)
            paths.append(item->getFilePath());
        else
            item->getSelectedFilePaths(paths, filesOnly);
    }
}
