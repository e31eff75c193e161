#pragma once

#include <QWidget>

class QLabel;
class QPushButton;

/// A table cell that names the project file of a logical unit, and may let the user choose another.
class ProjectFileWidget : public QWidget
{
    Q_OBJECT

public:
    explicit ProjectFileWidget(QWidget *parent = nullptr);

    void setSelectable(bool selectable);
    void setFileName(const QString &name);
    void setUuid(quint32 value) { uuid = value; }

signals:
    void ProjectFileChanged(quint32 uuid, const QString &fileName);

protected:
    void resizeEvent(QResizeEvent *event) override;

private:
    void SelectClicked();

    QString fileName;
    quint32 uuid = 0;
    QLabel *label;
    QPushButton *select;
};
