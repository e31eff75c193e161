#pragma once

#include <QDialog>

class MainAppCfgDB;
class QComboBox;

/// Changes the target platform of the open project.
class SelectTargetPlatformDialog : public QDialog
{
    Q_OBJECT

public:
    SelectTargetPlatformDialog(MainAppCfgDB *cfg, QWidget *parent);

    /// Whether Apply was pressed.
    bool getUpdated() const { return result() == Accepted; }

protected:
    void accept() override;

private:
    MainAppCfgDB *cfg;
    QComboBox *targetPlatform;
};
