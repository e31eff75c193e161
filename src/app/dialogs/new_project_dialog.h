#pragma once

#include <QDialog>

class MainAppCfgDB;
class QComboBox;
class QLineEdit;

/// Asks for the name and folder of a new project and what it is for. Its caller writes the file.
class NewProjectDialog : public QDialog
{
    Q_OBJECT

public:
    /// Create stores vendor, platform and flow in the configuration.
    NewProjectDialog(MainAppCfgDB *cfg, QWidget *parent);

    /// Folder and name as typed, without an extension.
    QString GetProjectFile() const;

protected:
    void accept() override;

private:
    void Browse();

    MainAppCfgDB *cfg;
    QComboBox *targetPlatform;
    QComboBox *projectType;
    QLineEdit *projectName;
    QLineEdit *createIn;
};
