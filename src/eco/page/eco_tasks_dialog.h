#pragma once

#include "eco/state/eco_tasks.h"

#include <QDialog>

/// Lists what an ECO is about to disconnect and connect. Accepted when the engineer applies it.
class EcoTasksDialog : public QDialog
{
    Q_OBJECT

public:
    EcoTasksDialog(const EcoTasks &tasks, const EcoItems &items, QWidget *parent = nullptr);
};
