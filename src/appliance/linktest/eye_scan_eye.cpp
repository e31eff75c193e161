#include "appliance/linktest/eye_scan_eye.h"

#include "appliance/linktest/eye_scan_scale.h"

#include <QPainter>

namespace
{

constexpr double notMeasured = -1;
constexpr int mostPoints = 2049; // in one direction; the number comes from the appliance

/// Where a pixel lies between two grid points.
struct Blend {
    int first;
    double weight; // of the second
};

std::vector<Blend> Blends(int pixels, int points)
{
    std::vector<Blend> blends;
    for (int pixel = 0; pixel < pixels; ++pixel) {
        const double position = double(pixel) * (points - 1) / pixels;
        const double part = position - int(position);
        blends.push_back({int(position), part * part * (3 - 2 * part)});
    }
    return blends;
}

} // namespace

EyeScanEye::EyeScanEye(QWidget *parent) : QWidget(parent)
{
    setAttribute(Qt::WA_OpaquePaintEvent);
    setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Expanding);
}

void EyeScanEye::SetSize(int horizontalValues, int verticalValues)
{
    const auto usable = [](int points) { return points >= 2 && points <= mostPoints; };
    grid = usable(horizontalValues) && usable(verticalValues) ? QSize(horizontalValues, verticalValues)
                                                              : QSize(0, 0);
    missing = size_t(grid.width()) * size_t(grid.height());
    values.assign(missing, notMeasured);
    Redraw();
}

void EyeScanEye::SetValue(QPoint point, double value)
{
    if (point.x() < 0 || point.y() < 0 || point.x() >= grid.width() || point.y() >= grid.height() ||
        !std::isfinite(value) || value < 0)
        return;
    double &stored = values[size_t(point.y()) * size_t(grid.width()) + size_t(point.x())];
    missing -= std::exchange(stored, value) == notMeasured;
    if (ShowsInterpolation() || picture.isNull())
        return Redraw();
    for (int y = qMax(0, point.y() - 1); y <= qMin(point.y(), grid.height() - 2); ++y)
        for (int x = qMax(0, point.x() - 1); x <= qMin(point.x(), grid.width() - 2); ++x)
            DrawCell(x, y);
    update();
}

void EyeScanEye::setRunning(bool value)
{
    running = value;
    Redraw();
}

void EyeScanEye::setBicubicInterpolation(bool value)
{
    interpolation = value;
    Redraw();
}

bool EyeScanEye::ShowsInterpolation() const
{
    return interpolation && !running && missing == 0 && !grid.isEmpty() && grid.width() <= width() + 1 &&
           grid.height() <= height() + 1;
}

void EyeScanEye::Redraw()
{
    picture = {};
    update();
}

void EyeScanEye::paintEvent(QPaintEvent *)
{
    if (picture.size() != size()) {
        picture = QImage(size(), QImage::Format_RGB32);
        if (ShowsInterpolation())
            DrawBicubicInterpolation();
        else
            DrawRawCells();
    }
    QPainter(this).drawImage(0, 0, picture);
}

void EyeScanEye::DrawCell(int x, int y)
{
    const double corners[2][2] = {{ValueAt(x, y), ValueAt(x + 1, y)},
                                  {ValueAt(x, y + 1), ValueAt(x + 1, y + 1)}};
    if (std::min({corners[0][0], corners[0][1], corners[1][0], corners[1][1]}) < 0)
        return;
    // Each corner colours the quarter next to it. The edges are counted in half cells.
    const auto left = [&](int half) { return (2 * x + half) * picture.width() / (2 * grid.width() - 2); };
    const auto top = [&](int half) { return (2 * y + half) * picture.height() / (2 * grid.height() - 2); };
    for (const int down : {0, 1}) {
        for (const int across : {0, 1}) {
            const QRgb colour = EyeScanScale::ColorForValue(corners[down][across]);
            const int from = left(across), to = left(across + 1);
            for (int line = top(down), end = top(down + 1); line < end; ++line)
                std::fill_n(reinterpret_cast<QRgb *>(picture.scanLine(line)) + from, to - from, colour);
        }
    }
}

void EyeScanEye::DrawRawCells()
{
    picture.fill(Qt::black);
    for (int y = 0; y + 1 < grid.height(); ++y)
        for (int x = 0; x + 1 < grid.width(); ++x)
            DrawCell(x, y);
}

/// The weight of a grid point is a product of one for each direction: so a line is blended between two rows
/// of the grid first, and a pixel costs one blend.
void EyeScanEye::DrawBicubicInterpolation()
{
    const int pixels = picture.width();
    const std::vector<Blend> across = Blends(pixels + 1, grid.width());
    const std::vector<Blend> down = Blends(picture.height() + 1, grid.height());
    std::vector<double> pointStore(size_t(grid.width()), 0), pixelStore(size_t(pixels), 0);
    double *const atPoints = pointStore.data();
    double *const atPixels = pixelStore.data();
    for (int line = 0; line < picture.height(); ++line) {
        const auto [y, weight] = down[size_t(line)];
        for (int x = 0; x < grid.width(); ++x)
            atPoints[x] = ValueAt(x, y) + weight * (ValueAt(x, y + 1) - ValueAt(x, y));
        const Blend *blend = across.data();
        for (int pixel = 0; pixel < pixels; ++pixel, ++blend) {
            const double *pair = atPoints + blend->first;
            atPixels[pixel] = pair[0] + blend->weight * (pair[1] - pair[0]);
        }
        EyeScanScale::ColorRow(atPixels, reinterpret_cast<QRgb *>(picture.scanLine(line)), pixels);
    }
}
