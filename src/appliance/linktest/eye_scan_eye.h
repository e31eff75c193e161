#pragma once

#include <QImage>
#include <QWidget>

/// The picture of one channel's eye scan: cells while the values come, a smooth eye when all are there.
class EyeScanEye : public QWidget
{
    Q_OBJECT

public:
    explicit EyeScanEye(QWidget *parent = nullptr);

    /// The numbers of grid points. Forgets the values.
    void SetSize(int horizontalValues, int verticalValues);
    /// A point outside the grid is dropped.
    void SetValue(QPoint point, double value);
    /// The values stay until SetSize: the start may still be refused.
    void setRunning(bool value);

    /// It takes effect while no scan runs and no value is missing.
    void setBicubicInterpolation(bool value);
    bool ShowsInterpolation() const;

protected:
    void paintEvent(QPaintEvent *event) override;

private:
    void Redraw();
    double ValueAt(int x, int y) const { return values[size_t(y) * size_t(grid.width()) + size_t(x)]; }
    /// Into the picture, when its four corners are known. Its top left corner is that grid point.
    void DrawCell(int x, int y);
    void DrawRawCells();
    void DrawBicubicInterpolation();

    QSize grid{0, 0};
    std::vector<double> values; // row after row
    size_t missing = 0;
    bool running = false;
    bool interpolation = false;
    QImage picture; // made by the first painting that needs it
};
