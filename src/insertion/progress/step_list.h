#pragma once

#include <QListWidget>

#include <map>
#include <optional>

class InsertionProgressItem;

/// The rows of a job's steps, by their numbers. A report for a step that isn't shown is ignored.
class StepList : public QListWidget
{
    Q_OBJECT

public:
    explicit StepList(QWidget *parent = nullptr);

    /// Those that are shown, in their order.
    QList<quint32> Steps() const;
    /// Null for a step that isn't shown.
    InsertionProgressItem *Row(quint32 step) const;
    /// The title of the step that reported last, or "Idle".
    QString GetStatus() const;
    void Reset();

public slots:
    // See IpInsertBase.
    void ProgressUpdate(quint32 step, qint32 mode, std::optional<quint32> first,
                        std::optional<quint32> second);
    void StatusUpdate(quint32 step, const QString &status);
    /// Stands before each later status of the step.
    void SetStatusMessage(quint32 step, const QString &message);

protected:
    /// In the order of the numbers. The list owns the row.
    void AddRow(quint32 step, InsertionProgressItem *row);
    void ShowStep(quint32 step, bool shown) { items.at(step)->setHidden(!shown); }

private:
    std::map<quint32, QListWidgetItem *> items;
    QHash<quint32, QString> messages;
    quint32 currentStep = 0;
};
