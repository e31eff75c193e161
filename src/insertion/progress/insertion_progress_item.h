#pragma once

#include <QWidget>

#include <optional>

class QGridLayout;
class QLabel;
class QProgressBar;

/// The row of one step: its title, its status and its bar.
class InsertionProgressItem : public QWidget
{
    Q_OBJECT

public:
    explicit InsertionProgressItem(const QString &title, QWidget *parent = nullptr);

    QString Title() const;
    QString Status() const;
    void Reset();

    /// The mode is an IpInsertBase::Progress.
    void ProgressUpdate(int mode, std::optional<quint32> first = {}, std::optional<quint32> second = {});
    /// A row that shows how its step has ended keeps that until it is reset.
    void StatusUpdate(const QString &status);

protected:
    QGridLayout *grid; // columns 0, 2 and 3 are free for options
    QLabel *titleLabel;
    QLabel *statusLabel;
    QProgressBar *progressBar;

private:
    int maximum = 100; // the bar has none while it runs freely
};
