#pragma once

#include "applianceclient/commands/vt_cmd.h"

#include <QDialog>

/// Asks for the address of an appliance that the client doesn't know yet.
class VantelAddDialog : public QDialog
{
    Q_OBJECT

public:
    explicit VantelAddDialog(const VtCmdEmit &send, QWidget *parent = nullptr);
};
