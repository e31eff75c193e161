#pragma once

#include "config/captureunits/cfg_db_probes_dictionary.h"

#include <functional>
#include <QDialog>

class QListWidget;

/// Offers probes for new conditions. Those that have been added leave the list.
class AllTriggerSignals : public QDialog
{
    Q_OBJECT

public:
    /// Tells whether the probes have been added.
    using Add = std::function<bool(const QList<RuvirPtr> &probes)>;

    AllTriggerSignals(const QList<RuvirPtr> &offered, const Add &add, QWidget *parent);

private:
    void AddSelected();

    const QList<RuvirPtr> probes;
    const Add add;
    QListWidget *list;
};
