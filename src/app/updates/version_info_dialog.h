#pragma once

#include <QDialog>

class QLabel;

/// Shows the installed and the newest release and lets the user choose when to hear of it again.
/// Set the texts, then run it.
class VersionInfoDialog : public QDialog
{
    Q_OBJECT

public:
    explicit VersionInfoDialog(QWidget *parent = nullptr);
    /// The time until the next reminder starts here.
    ~VersionInfoDialog() override;

    void setUpToDate(bool value) { upToDate = value; }
    void setCurrentRelease(const QString &text) { currentRelease = text; }
    void setCurrentBuild(const QString &text) { currentBuild = text; }
    /// Empty when it could not be found out.
    void setNewRelease(const QString &text) { newRelease = text; }
    void setNewBuild(const QString &text) { newBuild = text; }

    int exec() override;

private:
    QLabel *currentVersionValue;
    QLabel *newVersionValue;
    QLabel *statusValue;
    bool upToDate = false;
    QString currentRelease;
    QString currentBuild;
    QString newRelease;
    QString newBuild;
};
