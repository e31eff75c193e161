#include "appliance/memory/memory_cfg_file.h"

#include "capturetypes/zem_err_codes.h"
#include "foundation/text/xml_element.h"

#include <QSaveFile>

static const QString formatId = QStringLiteral("54d86e18-1201-11ec-82a8-0242ac130003");

ZemRes WriteMemoryCfg(const QString &path, int memorySize, const QList<MemoryAllocationItem> &items)
{
    QStringList sizes;
    for (const MemoryAllocationItem &item : items)
        sizes += QString::number(item.getSizeInMBytes());
    const QByteArray text = QString("<!DOCTYPE HwUnits>\n"
                                    "<Root id=\"%1\">\n"
                                    " <Memory memorySize=\"%2\" segments=\"%3\"/>\n"
                                    "</Root>\n")
                                .arg(formatId, QString::number(memorySize), sizes.join(','))
                                .toUtf8();
    QSaveFile file(path);
    if (!file.open(QIODevice::WriteOnly | QIODevice::Unbuffered))
        return ZemErrCodes::PlainFailure(
            ZemErrCodes::MemoryCfgOpenForWrite,
            QString("Failed to open memory configuration file %1 for write.").arg(path));
    if (file.write(text) != text.size() || !file.commit())
        return ZemErrCodes::PlainFailure(
            ZemErrCodes::MemoryCfgWrite,
            QString("Failed to write to memory configuration file %1.").arg(path));
    return {};
}

/// False when the element doesn't fit.
static bool TakeSizes(const XmlElement &memory, int memorySize, QList<MemoryAllocationItem> &items)
{
    const QStringList sizes = memory.Attribute("segments").split(',', Qt::SkipEmptyParts);
    if (memory.Attribute("memorySize").toInt() != memorySize || sizes.size() != items.size())
        return false;
    for (int i = 0; i < items.size(); ++i) {
        const int size = sizes[i].toInt();
        if (size < 1 || size > memorySize)
            return false;
        items[i].setSizeInMBytes(quint32(size));
    }
    return true;
}

ZemRes ReadMemoryCfg(const QString &path, int memorySize, QList<MemoryAllocationItem> &items)
{
    const ZemRes unreadable =
        ZemErrCodes::PlainFailure(ZemErrCodes::MemoryCfgOpenForRead,
                                  QString("Failed to open memory configuration file %1 for read.").arg(path));
    QFile file(path);
    if (!file.open(QIODevice::ReadOnly))
        return unreadable;

    QString problem;
    const XmlElement root = XmlElement::Root(file.readAll(), &problem);
    ZemRes result = problem.isEmpty() ? ZemRes() : unreadable;
    if (root.Attribute("id") != formatId)
        result.AddErr(ZemErrCodes::MemoryCfgInvalid);
    if (result.HasError())
        return result;

    QList<MemoryAllocationItem> loaded = items;
    for (const XmlElement &child : root.Children()) {
        if (child.Name() == "Memory" && !TakeSizes(child, memorySize, loaded))
            return ZemErrCodes::PlainFailure(ZemErrCodes::MemoryCfgMismatch,
                                             "Memory configuration file mismatch.\n\n"
                                             "The total memory size doesn't match,\n"
                                             "or the number of capture units doesn't match,\n"
                                             "or the defined sizes are out of range.");
    }
    items = loaded;
    return {};
}
