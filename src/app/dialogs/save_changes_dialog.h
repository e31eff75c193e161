#pragma once

#include <QDialog>

class QCheckBox;

/// Asks what to do with a changed project before it is closed, unless the user has answered for good.
class SaveChangesDialog : public QDialog
{
    Q_OBJECT

public:
    explicit SaveChangesDialog(QWidget *parent);

    /// Whether exec shows the dialog. Else the stored choice decides.
    bool Asks() const;

    /// Accepted to go on, Rejected to keep the project open.
    int exec() override;

    /// Whether to save the project before going on.
    bool SaveProjectFile() const;

protected:
    void accept() override;

private:
    QCheckBox *saveProjectFile;
    QCheckBox *dontAskAgain;
};
