#pragma once

#include "foundation/widgets/self_scaling_table.h"

/// A table view whose columns fill its width. Set the model before the column properties.
class ZemTableView : public SelfScalingTable<QTableView>
{
    Q_OBJECT

public:
    explicit ZemTableView(QWidget *parent = nullptr) : SelfScalingTable(parent) {}
};
