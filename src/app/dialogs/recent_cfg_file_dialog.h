#pragma once

#include <QDialog>

class QListWidget;

/// Lets the user choose one of the projects used last.
class RecentCfgFileDialog : public QDialog
{
    Q_OBJECT

public:
    explicit RecentCfgFileDialog(QWidget *parent);

    void SetFiles(const QStringList &paths);
    /// Empty when none was chosen.
    QString SelectedFile() const { return selectedFile; }

protected:
    void accept() override;

private:
    QListWidget *recentFiles;
    QString selectedFile;
};
