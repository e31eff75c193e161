#pragma once

#include "foundation/results/zem_res.h"

#include <QStringList>

class VivadoIntf;

/// What lies directly in a cell: names relative to it, in natural order.
struct EcoCellContents {
    QStringList cells;
    QStringList nets;
};

/// Asks the vendor tool for the hierarchy of the open design. For any thread.
class EcoNetlistExplorer
{
public:
    explicit EcoNetlistExplorer(VivadoIntf &link, const QString &separator = {})
        : link(link), separator(separator)
    {
    }

    /// Reads the separator too. The name stays empty when no design is open.
    ZemRes GetTop(QString &top);
    const QString &Separator() const { return separator; }
    /// One entry for each path, in two exchanges however many they are. The top has the empty path.
    ZemRes GetContents(const QStringList &paths, QList<EcoCellContents> &contents);

private:
    ZemRes GetNames(const QString &query, int errorCode, const QStringList &paths, QList<QStringList> &names);

    VivadoIntf &link;
    QString separator;
};
