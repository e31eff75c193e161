#pragma once

#include <QWidget>

class CircularProgressIndicator;
class EyeScanEye;
class QGridLayout;

/// One channel's eye with its legend, the choice of the picture, and the sign that its scan runs.
class EyeScanWidget : public QWidget
{
    Q_OBJECT

public:
    explicit EyeScanWidget(QWidget *parent = nullptr);

    EyeScanEye *getEyeScanEye() const { return eye_widget; }
    void setRunning(bool running);

private:
    EyeScanEye *eye_widget;
    CircularProgressIndicator *progress_widget;
};

/// The eyes of all channels side by side.
class EyeScanOverviewWidget : public QWidget
{
    Q_OBJECT

public:
    explicit EyeScanOverviewWidget(const QList<quint8> &channels, QWidget *parent = nullptr);

    /// By the place of its channel in the list.
    EyeScanWidget *getEyeScanWidget(int index) const { return views[index]; }

private:
    void UpdateGrid(int columns);

    QList<EyeScanWidget *> views; // each in a box with its caption
    QGridLayout *grid;
};
