#pragma once

#include "applianceclient/files/vt_progress.h"

#include <QDialog>

class QLabel;
class QPlainTextEdit;
class QProgressBar;

/// Asks before a copy, a move or a deletion, and shows what it concerns.
class RemoteFileSelectionDialog : public QDialog
{
    Q_OBJECT

public:
    explicit RemoteFileSelectionDialog(QWidget *parent = nullptr);

    void setTitle(const QString &title) { setWindowTitle(title); }
    void setDescription(const QString &text);
    void setFileList(const QStringList &paths);
    bool getConfirm() const { return result() == Accepted; }

private:
    QLabel *description_label;
    QPlainTextEdit *fileList_textEdit;
};

/// It stays until its owner takes it away: closing it is a cancel.
class RemoteFileDownloadProgressDialog : public QDialog
{
    Q_OBJECT

public:
    explicit RemoteFileDownloadProgressDialog(QWidget *parent = nullptr);

    void setStatus(const QString &text);
    /// The row shows for more than one file.
    void setOverallProgressRange(int minimum, int maximum);
    void setOverallProgress(int files);
    void setFileProgress(int percent);
    void FileProgress(VtProgress progress) { setFileProgress(progress.getProgress()); }

    void reject() override { emit CancelDownload(); }

signals:
    void CancelDownload();

private:
    QLabel *overall_label;
    QProgressBar *overall_progressBar;
    QProgressBar *file_progressBar;
    QLabel *status_label;
};

class RemoteFileDeleteProgressDialog : public QDialog
{
    Q_OBJECT

public:
    explicit RemoteFileDeleteProgressDialog(QWidget *parent = nullptr);

    void setStatus(const QString &text);
    void setProgressRange(int minimum, int maximum);
    void setProgress(int paths);

private:
    QProgressBar *progressBar;
    QLabel *status_label;
};
