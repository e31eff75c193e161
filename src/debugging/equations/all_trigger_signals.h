#pragma once

#include "config/captureunits/cfg_db_probes_dictionary.h"

#include <QDialog>

class QListWidget;

/// Offers probes for new conditions, under a hint if there is one. Those that have been added leave the list.
class AllTriggerSignals : public QDialog
{
    Q_OBJECT

public:
    AllTriggerSignals(const QList<RuvirPtr> &offered, const QString &hint, QWidget *parent);

signals:
    void AddSignals(const QList<RuvirPtr> &probes);

private:
    void AddSelected();

    const QList<RuvirPtr> probes;
    QListWidget *list;
};
